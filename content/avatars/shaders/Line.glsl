//! shader "BRELM/Toon/Avatar/AvatarToon Line"
//! figure 3
//! texture _MainTex white
//! color   _BaseHairColor 1 1 1 1
//! color   _ShadowHairColor 1 1 1 1
//! color   _HighlightHairColor 0 0 0 1
//! queue 2200
//! pass Surface
//! pass Through blend=multiply depth=test

//! vertex
void main()
{
    Point point = MeshPoint();
    Put(point);
#ifdef PASS_THROUGH
    // Lies in front of a fringe, but not of a hand.
    vec3 toEye = normalize(_Eye.xyz - point.position * _Eye.w);
    vec4 nearer = _ViewProjection * vec4(point.position + toEye * 0.035, 1.0);
    gl_Position.z = nearer.z / nearer.w * gl_Position.w;
#endif
}

//! fragment
void main()
{
#ifdef PASS_THROUGH
    // Brows and lashes can be read through any fringe, as a shadow in its own hue.
    Finish(vec4(0.80, 0.70, 0.80, 1.0));
#else
    Finish(vec4(tint.rgb * mix(_BaseHairColor.rgb, _ShadowHairColor.rgb, 0.45) * _LightColor0.rgb, 1.0));
#endif
}
