//! shader "Engine/Toon"
//! color   _Color 1 1 1 1
//! texture _MainTex white
//! color   _ShadowColor 0.8 0.7 0.82 1
//! float   _ShadowStep 0.46
//! float   _ShadowSoftness 0.035
//! color   _RimColor 0.32 0.3 0.36 0.25
//! color   _OutlineColor 0.42 0.3 0.4 1
//! float   _OutlineWidth 1
//! pass Surface
//! pass Outline cull=front

//! vertex
void main()
{
#ifdef PASS_OUTLINE
    Put(Outlined(MeshPoint(), _OutlineWidth));
#else
    Put(MeshPoint());
#endif
}

//! fragment
void main()
{
    vec4 base = _Color * tint * Sample_MainTex(uv);
#ifdef PASS_OUTLINE
    Finish(vec4(base.rgb * Lined(_OutlineColor.rgb), base.a));
#else
    vec3 facing = normalize(normal);
    float lightness = dot(facing, _LightDirection.xyz) * 0.5 + 0.5;
    float lit = smoothstep(_ShadowStep - _ShadowSoftness, _ShadowStep + _ShadowSoftness, lightness);
    vec3 light = mix(_ShadowColor.rgb * _AmbientColor.rgb, _LightColor0.rgb, lit);
    float edge = 1.0 - dot(facing, ToEye());
    vec3 rim = _RimColor.rgb * _RimColor.a * smoothstep(0.67, 0.8, edge) * lit;
    Finish(vec4(base.rgb * light + rim, base.a));
#endif
}
