//! shader "Engine/Line"
//! color   _Color 1 1 1 1
//! texture _MainTex white soft
//! pass Surface cull=off blend=alpha

//! fragment
void main()
{
    // The edges of a ribbon are soft by one pixel.
    float side = abs(uv.y * 2.0 - 1.0);
    vec4 color = _Color * tint * Sample_MainTex(uv);
    Finish(vec4(color.rgb, color.a * clamp((1.0 - side) / fwidth(side), 0.0, 1.0)));
}
