//! shader "BRELM/Toon/Avatar/AvatarToon Costume 1"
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
//! pass Surface
//! pass Outline cull=front
//! pass Inside cull=front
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

// Black, red, green and blue of the first mask stand for colours 1 to 4, of the second for 5 to 7. A piece without a print
// has the same in its points; uv2.y is 0 there for the second group.
vec3 Cloth()
{
    vec3 first = Sample_CostumeLayerColorMask1(uv).rgb;
    vec3 second = Sample_CostumeLayerColorMask2(uv).rgb;
    if (!PLAIN_PICTURE)
    {
        float isSecond = 1.0 - step(0.5, uv2.y);
        first += tint.rgb * (1.0 - isSecond);
        second += tint.rgb * isSecond;
    }
    vec3 color = _CostumeLayerColor1.rgb * max(0.0, 1.0 - first.r - first.g - first.b - second.r - second.g - second.b);
    color += _CostumeLayerColor2.rgb * first.r + _CostumeLayerColor3.rgb * first.g + _CostumeLayerColor4.rgb * first.b;
    color += _CostumeLayerColor5.rgb * second.r + _CostumeLayerColor6.rgb * second.g + _CostumeLayerColor7.rgb * second.b;
    vec4 picture = Sample_CostumeLayerTex1((uv - 0.5) * _CostumeLayerTexUV1.xy + 0.5 + _CostumeLayerTexUV1.zw);
    return mix(color, picture.rgb, picture.a);
}

void main()
{
    vec3 base = Cloth();
    if (PLAIN_PICTURE)
    {
        Finish(vec4(base * mix(vec3(0.84, 0.76, 0.86), vec3(1.0), Sample_MainTex(uv).r), 1.0));
        return;
    }
#ifdef PASS_OUTLINE
    Finish(vec4(base * _OutlineColor.rgb * _LightColor0.rgb, 1.0));
#else
    // White turns to pale lavender in shadow, colours to a deeper violet. Never to grey.
    float white = smoothstep(0.78, 0.95, min(base.r, min(base.g, base.b)));
    vec3 shaded = base * mix(vec3(0.80, 0.70, 0.82), vec3(0.875, 0.845, 0.935), white);
    shaded = mix(shaded, _CostumeShadowLayerColor.rgb, _CostumeShadowLayerColor.a);
#ifdef PASS_INSIDE
    // Shows in openings only, and is hidden nearly everywhere: too much work would be lost here.
    Finish(vec4(shaded * vec3(0.62, 0.56, 0.66) * _LightColor0.rgb, 1.0));
#else
    vec3 facing = Facing();
    vec3 deep = base * mix(vec3(0.62, 0.50, 0.68), vec3(0.74, 0.69, 0.83), white);
    float creases = 1.0 - Sample_MainTex(uv).r;
    vec3 color = Tones(base, shaded, deep, min(Lightness(facing, uv2.x * 1.3) - 0.06, 1.0 - creases * 0.64), 0.03);
    color += Rim(facing) * _RimColor.rgb * _RimColor.a * (1.0 - uv2.x);
    Finish(vec4(color * _LightColor0.rgb, 1.0));
#endif
#endif
}
