//! shader "Vodo/FishShadow"
//! texture _MainTex white soft
//! float   _Stroke 0
//! float   _Wag 0.05
//! float   _Left 0
//! float   _Right 0
//! float   _Rainbow 0
//! queue   2950
//! pass Surface blend=alpha depth=test cull=off

//! vertex
void main()
{
    // The sea is opaque, so what swims in it is drawn on its surface, where the eye would see it.
    Point point = MeshPoint();
    if (point.position.y < 0.01 && _Eye.y > 0.02)
        point.position = mix(_Eye.xyz, point.position, (_Eye.y - 0.01) / (_Eye.y - point.position.y));
    Put(point);
}

//! fragment
void main()
{
    // A wave runs from the head to the tail; in a turn the tail trails.
    float along = uv.y;
    float aside = _Wag * (0.25 + along * along * 1.5) * sin(6.2832 * (along * 0.9 - _Stroke)) + (_Left - _Right) * along * along * 0.5;
    vec2 at = vec2(uv.x + aside, uv.y);
    vec3 hues = 0.68 + 0.32 * cos(6.2832 * (along * 1.2 - _Clock.x * 0.7 + vec3(0.0, 0.33, 0.67)));
    Finish(vec4(mix(tint.rgb, hues, _Rainbow), Sample_MainTex(at).a * tint.a * step(abs(at.x - 0.5), 0.5)));
}
