//! shader "Tesmira/Collage"
//! texture _MainTex clear soft
//! texture _MaskTex white
//! vector _Part 1 1 0 0
//! pass Surface cull=off depth=off blend=alpha

//! fragment
// _Part is how much of the texture shows, around its middle; a negative side is mirrored.
void main()
{
    vec2 at = (uv - 0.5) * _Part.xy + 0.5;
    _result = SampleMultiplied_MainTex(at) * Sample_MaskTex(at).a;
}
