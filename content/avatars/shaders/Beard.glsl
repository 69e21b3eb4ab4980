//! shader "BRELM/Toon/Avatar/Beard"
//! texture _MainTex clear
//! color   _BaseHairColor 0.55 0.36 0.30 1
//! color   _ShadowHairColor 0.10 0.05 0.05 1
//! color   _HighlightHairColor 0.64 0.50 0.42 1
//! pass Surface cull=off depth=off

//! fragment
void main()
{
    // A beard is drawn in greys, from shadow to light.
    vec4 drawn = Sample_MainTex(uv);
    vec3 color = mix(_ShadowHairColor.rgb, _BaseHairColor.rgb, smoothstep(0.0, 0.6, drawn.r));
    Finish(vec4(color + _HighlightHairColor.rgb * smoothstep(0.7, 1.0, drawn.r) * 0.4, drawn.a));
}
