//! shader "Engine/Particle"
//! color   _Color 1 1 1 1
//! texture _MainTex white soft
//! float   _DitherLevel 0
//! keyword _ADD
//! pass Surface cull=off blend=alpha

//! fragment
// Particles fade with the thing from which they come, whose dots count up to 16.
void main()
{
    vec4 color = _Color * tint * Sample_MainTex(uv);
    color.a *= 1.0 - _DitherLevel / 16.0;
    Finish(color);
#ifdef _ADD
    _result.a = 0.0; // light is added and hides nothing
#endif
}
