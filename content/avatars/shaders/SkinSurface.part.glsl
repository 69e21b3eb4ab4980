#include "Light.part.glsl"

//! vertex
void main()
{
#ifdef PASS_OUTLINE
    Put(Outlined(MeshPoint(), _OutlineWidth * _meshColor.a));
#else
    Put(MeshPoint());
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
    // The ramp runs from deep shadow to light.
    vec3 deep = Sample_GradationMap1(vec2(0.01, 0.5)).rgb * base;
    vec3 shaded = Sample_GradationMap1(vec2(0.5, 0.5)).rgb * base;
    vec3 lit = Sample_GradationMap1(vec2(0.99, 0.5)).rgb * base;
#ifdef PASS_OUTLINE
    Finish(vec4(lit * _OutlineColor.rgb * _LightColor0.rgb, 1.0));
#else
    vec3 facing = Facing();
    float lightness = Lightness(facing, uv2.x * 1.3);
    vec3 color = Tones(lit, shaded, deep, lightness, 0.035);
    color += vec3(0.055, 0.003, -0.005) * exp(-pow((lightness - 0.455) / 0.035, 2.0)); // blood shines through where light ends
    color += Rim(facing) * _RimColor.rgb * _RimColor.a * (1.0 - uv2.x);
    Finish(vec4(color * _LightColor0.rgb, 1.0));
#endif
}
