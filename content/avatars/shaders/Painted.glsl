//! shader "BRELM/Toon/Avatar/AvatarToon Painted"
//! figure 3
//! texture _MainTex white
//! pass Surface mark=mark

//! fragment
void main()
{
    // White of the eye, lips and mouth: they have vertex colours, which no light changes.
    Finish(vec4(tint.rgb * Sample_MainTex(uv).rgb * _LightColor0.rgb, 1.0));
}
