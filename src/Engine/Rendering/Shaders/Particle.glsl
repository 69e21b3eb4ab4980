//! shader "Engine/Particle"
//! color   _Color 1 1 1 1
//! texture _MainTex white soft
//! keyword _ADD
//! pass Surface cull=off blend=alpha

//! fragment
void main()
{
    Finish(_Color * tint * Sample_MainTex(uv));
#ifdef _ADD
    _result.a = 0.0; // light is added and hides nothing
#endif
}
