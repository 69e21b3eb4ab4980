//! shader "Tesmira/Backdrop"
//! texture _MainTex black
//! pass Surface cull=off

//! fragment
// A photo behind everything, in its own colours.
void main()
{
    Finish(vec4(Sample_MainTex(uv).rgb, 1.0));
}
