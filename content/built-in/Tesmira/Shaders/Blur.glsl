//! shader "Tesmira/Blur"
//! texture _MainTex clear
//! vector _Step 0 0 0 0
//! float _Falloff 0.2
//! pass Surface cull=off depth=off

//! fragment
// Nineteen points in a row, weighted like a bell. Drawn once along each side, the row becomes a spot. Each point but the first lies between
// two pixels and takes in both: if some were left out, fine lines would stay as stripes.
void main()
{
    vec4 sum = texture(_MainTex, uv);
    float weights = 1.0;
    for (int i = 1; i < 10; i++)
    {
        float weight = exp(-_Falloff * float(i * i));
        vec2 away = _Step.xy * (float(2 * i) - 0.5);
        sum += weight * (texture(_MainTex, uv + away) + texture(_MainTex, uv - away));
        weights += 2.0 * weight;
    }
    _result = sum / weights;
}
