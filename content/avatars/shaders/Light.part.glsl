// Shared by all avatar shaders: where the light comes from, and what a surface looks like in two tones of shadow.

// A plain picture that is drawn through a shader has no bones and no colours. Meshes of avatars have colours, none quite opaque.
#ifdef SKINNED
#define PLAIN_PICTURE false
#else
#define PLAIN_PICTURE (tint.a > 0.998)
#endif

#ifdef FRAGMENT

// A third of the light stands in the world, the rest goes along with the camera: no side is ever lost in shadow.
float Lightness(vec3 facing, float shadow)
{
    vec3 withCamera = transpose(mat3(_View)) * vec3(-0.40, 0.46, -0.80);
    vec3 light = normalize(normalize(_LightDirection.xyz) * 0.5 + normalize(withCamera));
    return dot(facing, light) * 0.5 + 0.5 - shadow * 0.55;
}

vec3 Tones(vec3 lit, vec3 shaded, vec3 deep, float lightness, float softness)
{
    vec3 color = mix(shaded, lit, smoothstep(0.46 - softness, 0.46 + softness, lightness));
    return mix(deep, color, smoothstep(0.23 - softness, 0.23 + softness, lightness));
}

// A thin light from behind, stronger above and on one side.
float Rim(vec3 facing)
{
    float edge = pow(1.0 - max(dot(facing, ToEye()), 0.0), 3.2);
    vec3 seen = mat3(_View) * facing;
    return smoothstep(0.28, 0.5, edge * smoothstep(-0.15, 0.5, seen.y * 0.5 + seen.x * 0.6 + 0.25));
}

vec3 Facing()
{
    return normalize(gl_FrontFacing ? normal : -normal);
}

#endif
