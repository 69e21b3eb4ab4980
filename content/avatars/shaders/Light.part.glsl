// Shared by all avatar shaders: where the light comes from, and what a surface looks like in two tones of shadow. What is the
// same for a whole figure or changes slowly is computed for each vertex: there are far fewer of them than pixels.

// Whether a texture is being baked through the shader: then there are no bones and the vertex colour is opaque, which it never is in avatars.
#ifdef SKINNED
#define PLAIN_PICTURE false
#else
#define PLAIN_PICTURE (tint.a > 0.998)
#endif

flat BETWEEN vec3 mainLight; // direction to it, of length 1
flat BETWEEN vec3 rimLight;

#ifdef PASS_OUTLINE
BETWEEN float beyondShoulder; // an arm's part begins in the middle of its sleeve: that seam is no edge, and has no line
#endif

// The eye takes white for white in any light: coloured light tints cloth and hair less than skin, or both look like bare skin at dusk.
vec3 LightOnClothAndHair()
{
    float brightest = max(_LightColor0.r, max(_LightColor0.g, _LightColor0.b));
    return mix(vec3(brightest), _LightColor0.rgb, 0.3);
}

#ifdef VERTEX

#ifdef PASS_OUTLINE
// The shell for the line around a piece. Where two limbs sink into each other, each one's shell shows a part of the line on the other. Together they are as
// wide as at an edge, however flat the angle is, because the shell is that wide also where it faces the camera.
Point Shell(Point point, float width)
{
    float lean = dot(point.normal, normalize(_Eye.xyz - point.position * _Eye.w));
    float slant = sqrt(max(1.0 - lean * lean, 0.0));
    beyondShoulder = max(smoothstep(0.15, 0.18, abs(_meshPosition.x)), smoothstep(1.18, 1.14, _meshPosition.y));
    return Outlined(point, width * mix(1.0, 0.6 / clamp(slant, 0.15, 0.6), smoothstep(0.0, 0.3, lean)));
}
#endif

void PutLit(Point point)
{
    Put(point);
    // A third of the light stands in the world, the rest turns with the camera, but does not tilt with it: no side is ever lost in shadow. None comes from
    // behind the figure, or from steeply above where the camera looks down: a bust would lay hard patches on the dress below it.
    mat3 fromCamera = transpose(mat3(_View));
    vec3 right = fromCamera[0];
    mat3 heading = mat3(right, vec3(0.0, 1.0, 0.0), vec3(-right.z, 0.0, right.x));
    vec3 fromWorld = normalize(_LightDirection.xyz) * heading;
    fromWorld.z = -abs(fromWorld.z);
    mainLight = normalize(heading * (fromWorld * 0.5 + normalize(vec3(-0.40, 0.46, -0.80))));
    rimLight = fromCamera * vec3(0.6, 0.5, 0.0);
}

#else

float Lightness(vec3 facing, float shadow)
{
    return dot(facing, mainLight) * 0.5 + 0.5 - shadow * 0.55;
}

vec3 Tones(vec3 lit, vec3 shaded, vec3 deep, float lightness, float softness)
{
    vec3 color = mix(shaded, lit, smoothstep(0.46 - softness, 0.46 + softness, lightness));
    return mix(deep, color, smoothstep(0.23 - softness, 0.23 + softness, lightness));
}

// A thin light from behind, stronger above and on one side.
float Rim(vec3 facing)
{
    float edge = 1.0 - max(dot(facing, ToEye()), 0.0);
    return smoothstep(0.28, 0.5, edge * edge * edge * 0.94 * smoothstep(-0.15, 0.5, dot(facing, rimLight) + 0.25));
}

vec3 Facing()
{
    return normalize(gl_FrontFacing ? normal : -normal);
}

// 1 in the middle, falling softly to 0 on both sides: at twice the width nothing is left.
float Bump(float from, float width)
{
    float left = max(1.0 - from * from / (width * width * 4.0), 0.0);
    left *= left;
    return left * left;
}

#endif
