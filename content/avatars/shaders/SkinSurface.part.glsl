#include "Light.part.glsl"

flat BETWEEN vec3 litSkin;
flat BETWEEN vec3 shadedSkin;
flat BETWEEN vec3 deepSkin;

//! vertex
void main()
{
#ifdef PASS_OUTLINE
    Point point = MeshPoint();
    point = Shell(point, _OutlineWidth * _meshColor.a);
    // Lids have no line, but fold as they shut: the folds must not show through the skin.
    point.position -= normalize(_Eye.xyz - point.position * _Eye.w) * (_meshColor.a == 0.0 ? 0.004 : 0.0);
    PutLit(point);
#else
    PutLit(MeshPoint());
#endif
    // The ramp runs from deep shadow to light.
    deepSkin = Sample_GradationMap1(vec2(0.01, 0.5)).rgb;
    shadedSkin = Sample_GradationMap1(vec2(0.5, 0.5)).rgb;
    litSkin = Sample_GradationMap1(vec2(0.99, 0.5)).rgb;
#ifdef FACE
    // From above, or below a fringe, nearly all of a face lies in shadow: it stays a soft rose there.
    shadedSkin = mix(shadedSkin, litSkin, 0.35);
    deepSkin = shadedSkin;
#else
    deepSkin = shadedSkin;
#endif
}

//! fragment
void main()
{
    vec3 base = Sample_MainTex(uv).rgb;
    if (PLAIN_PICTURE)
    {
        Finish(vec4(base, 1.0));
        return;
    }
#ifdef FACE
    vec4 decals = Sample_DecalTex(uv); // holds the face itself too
    base = mix(base, decals.rgb, decals.a);
#endif
#ifdef PASS_OUTLINE
    if (gl_FrontFacing && beyondShoulder < 0.5)
        discard;
    Finish(vec4(base * litSkin * Lined(_OutlineColor.rgb) * _LightColor0.rgb, 1.0));
#else
    vec3 facing = Facing();
    float lightness = Lightness(facing, uv2.x * 1.3);
    vec3 color = base * Tones(litSkin, shadedSkin, deepSkin, lightness, 0.035 + 0.25 * uv2.x);
    color += vec3(0.055, 0.003, -0.005) * Bump(lightness - 0.455, 0.035); // blood shines through where light ends
    color += Rim(facing) * _RimColor.rgb * _RimColor.a * (1.0 - uv2.x);
    Finish(vec4(color * _LightColor0.rgb, 1.0));
#endif
}
