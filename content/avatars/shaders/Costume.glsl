//! shader "BRELM/Toon/Avatar/AvatarToon Costume 1"
//! figure 3
//! texture _MainTex white
//! texture _CostumeLayerTex1 clear
//! vector  _CostumeLayerTexUV1 1 1 0 0
//! texture _CostumeLayerColorMask1 black
//! texture _CostumeLayerColorMask2 black
//! color   _CostumeLayerColor1 1 1 1 1
//! color   _CostumeLayerColor2 1 1 1 1
//! color   _CostumeLayerColor3 1 1 1 1
//! color   _CostumeLayerColor4 1 1 1 1
//! color   _CostumeLayerColor5 1 1 1 1
//! color   _CostumeLayerColor6 1 1 1 1
//! color   _CostumeLayerColor7 1 1 1 1
//! color   _CostumeShadowLayerColor 0 0 0 0
//! color   _OutlineColor 0.42 0.3 0.4 1
//! float   _OutlineWidth 1
//! color   _RimColor 0.32 0.3 0.36 0.35
//! pass Surface mark=limb
//! pass Outline cull=front mark=over
#include "Light.part.glsl"

BETWEEN vec3 cloth; // colour without prints
#ifdef PASS_OUTLINE
BETWEEN vec3 dimmed; // the factor by which this pass darkens the cloth
BETWEEN float turnedOver; // above 0 where the line's shell faces the eye too much
#endif

//! vertex

// Black, red, green and blue of a mask stand for colours 1 to 4, of a second one for 5 to 7. A piece without a print has the
// same in its vertex colours; uv2.y is 0 there for the second group.
vec3 ClothAt(vec3 mask, bool isSecond)
{
    vec3 color = _CostumeLayerColor1.rgb * max(0.0, 1.0 - mask.r - mask.g - mask.b);
    return color + (isSecond
        ? _CostumeLayerColor5.rgb * mask.r + _CostumeLayerColor6.rgb * mask.g + _CostumeLayerColor7.rgb * mask.b
        : _CostumeLayerColor2.rgb * mask.r + _CostumeLayerColor3.rgb * mask.g + _CostumeLayerColor4.rgb * mask.b);
}

void main()
{
    Point point = MeshPoint();
#ifdef PASS_OUTLINE
    // This pass shows the line around the piece and, through openings, its inner side.
    float inside = smoothstep(0.4, 0.6, -dot(point.normal, normalize(_Eye.xyz - point.position * _Eye.w)));
    dimmed = Lined(mix(_OutlineColor.rgb, vec3(0.50, 0.40, 0.56), inside)) * LightOnClothAndHair();
    // From far away the shell is thicker than folds are wide. It turns over in them, and would show as dark scratches.
    float steepest = PixelAt((_View * vec4(point.position, 1.0)).z) > 0.002 ? 0.5 : 1.1;
    point = Shell(point, _OutlineWidth * _meshColor.a);
    turnedOver = dot(point.normal, normalize(_Eye.xyz - point.position * _Eye.w)) - steepest;
#endif
    PutLit(point);
    cloth = PLAIN_PICTURE ? _CostumeLayerColor1.rgb : ClothAt(tint.rgb, uv2.y < 0.5);
#ifdef PASS_OUTLINE
    cloth *= dimmed;
#endif
}

//! fragment
// The colour that comes from the vertices holds the light of the pass already.
vec3 Cloth(vec3 light)
{
    vec3 first = Sample_CostumeLayerColorMask1(uv).rgb, second = Sample_CostumeLayerColorMask2(uv).rgb, plain = _CostumeLayerColor1.rgb;
    vec3 color = cloth;
    color += light * ((_CostumeLayerColor2.rgb - plain) * first.r + (_CostumeLayerColor3.rgb - plain) * first.g + (_CostumeLayerColor4.rgb - plain) * first.b);
    color += light * ((_CostumeLayerColor5.rgb - plain) * second.r + (_CostumeLayerColor6.rgb - plain) * second.g + (_CostumeLayerColor7.rgb - plain) * second.b);
    vec4 picture = Sample_CostumeLayerTex1((uv - 0.5 + _CostumeLayerTexUV1.zw) * _CostumeLayerTexUV1.xy + 0.5);
    return mix(color, light * picture.rgb, picture.a);
}

void main()
{
#ifdef PASS_OUTLINE
    vec3 line = Cloth(dimmed);
    if (gl_FrontFacing ? beyondShoulder < 0.5 : turnedOver > 0.0)
        discard;
    Finish(vec4(line, 1.0));
#else
    vec3 base = Cloth(vec3(1.0));
    if (PLAIN_PICTURE)
    {
        Finish(vec4(base * mix(vec3(0.84, 0.76, 0.86), vec3(1.0), Sample_MainTex(uv).r), 1.0));
        return;
    }
    // White turns to pale lavender in shadow, colours to a deeper violet. Never to grey.
    float white = smoothstep(0.78, 0.95, min(base.r, min(base.g, base.b)));
    vec3 shaded = base * mix(vec3(0.80, 0.70, 0.82), vec3(0.875, 0.845, 0.935), white);
    shaded = mix(shaded, _CostumeShadowLayerColor.rgb, _CostumeShadowLayerColor.a);
    vec3 deep = base * mix(vec3(0.62, 0.50, 0.68), vec3(0.74, 0.69, 0.83), white);
    vec3 facing = Facing();
    float creases = 1.0 - Sample_MainTex(uv).r;
    vec3 color = Tones(base, shaded, deep, min(Lightness(facing, uv2.x * 1.3) - 0.06, 1.0 - min(creases * 1.08, 0.64)), 0.03);
    color += Rim(facing) * _RimColor.rgb * _RimColor.a * (1.0 - uv2.x);
    Finish(vec4(color * LightOnClothAndHair(), 1.0));
#endif
}
