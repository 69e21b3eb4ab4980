//! color   _BaseHairColor 0.55 0.36 0.30 1
//! color   _ShadowHairColor 0.10 0.05 0.05 1
//! color   _HighlightHairColor 0.64 0.50 0.42 1
//! color   _ColorEffectMultiplyColor1 1 1 1 1
//! color   _ColorEffectOverlayColor1 1 1 1 1
//! float   _ColorEffectMultiplyIntensity1 0
//! float   _ColorEffectOverlayIntensity1 0
//! float   _HairTone 0
//! color   _BaseHairToneColor 1 1 1 1
//! color   _ShadowHairToneColor 1 1 1 1
//! color   _HighlightHairToneColor 1 1 1 1
//! vector  _Tips 0.12 -0.20 0.09 0
//! texture _MainTex white
//! color   _OutlineColor 0.46 0.34 0.46 1
//! float   _OutlineWidth 1
//! color   _RimColor 0.32 0.3 0.36 0.5
#include "Light.part.glsl"


BETWEEN vec3 hair; // colour before any light
flat BETWEEN vec3 lock; // what is its own: number, darkness, place of its shine

// 1 for blond and white, 0 for medium and dark hair.
float HowLight(vec3 color)
{
    return smoothstep(0.6, 0.9, dot(color, vec3(0.30, 0.59, 0.11)));
}

// Light hair gets darker in its own hue: the violet of other shadows would turn blond into brown.
vec3 Shadowed(vec3 base, vec3 tint, float depth)
{
    float light = HowLight(base);
    vec3 own = sqrt(base) * mix(tint, vec3(1.0), 0.45);
    return mix(base * mix(tint, own, light), _ShadowHairColor.rgb, depth * (1.0 - 0.8 * light));
}

//! vertex

// Turns a colour around the grey axis, in parts of a full turn.
vec3 Turned(vec3 color, float turn)
{
    float angle = turn * 6.2832;
    vec3 axis = vec3(0.57735);
    return clamp(color * cos(angle) + cross(axis, color) * sin(angle) + axis * dot(axis, color) * (1.0 - cos(angle)), 0.0, 1.0);
}

vec3 HairAt(float height)
{
    // Tips have a hue of their own: plain hair looks designed. Blond and brown turn towards red, never to green, and blond only a little.
    float yellow = smoothstep(-0.01, 0.04, min(_BaseHairColor.r, _BaseHairColor.g) - _BaseHairColor.b);
    vec3 turned = Turned(_BaseHairColor.rgb, _Tips.z * mix(1.0, mix(-0.6, -0.2, HowLight(_BaseHairColor.rgb)), yellow));
    vec3 tone = _HairTone > 0.5 ? _BaseHairToneColor.rgb : mix(turned, vec3(1.0), 0.12);
    vec3 color = mix(_BaseHairColor.rgb, tone, smoothstep(_Tips.x, _Tips.y, height));
    // Skin shows through the ends of a fringe, but not through what hangs beside the face. Only its hue does: dark skin would turn light hair grey.
    float thin = smoothstep(0.135, 0.095, height) * smoothstep(0.075, 0.050, abs(_meshPosition.x));
    vec3 skin = _ColorEffectMultiplyColor1.rgb;
    skin += 1.0 - max(skin.r, max(skin.g, skin.b));
    color *= mix(vec3(1.0), skin, _ColorEffectMultiplyIntensity1 * thin);
    return mix(color, _ColorEffectOverlayColor1.rgb, _ColorEffectOverlayIntensity1 * thin * 0.5);
}

void main()
{
    Point point = MeshPoint();
#ifdef PASS_OUTLINE
    // This pass shows the line around locks and, below their ends, their inner side: hair in shadow, not a hole.
    float inside = smoothstep(0.3, 0.6, -dot(point.normal, normalize(_Eye.xyz - point.position * _Eye.w)));
    vec3 dimmed = mix(_OutlineColor.rgb, vec3(0.74, 0.62, 0.78), inside);
    point = Outlined(point, _OutlineWidth * _meshColor.a);
#endif
#ifdef PASS_SHADE
    // The fringe once more, moved away from the light: where it then covers the face, the face lies in shadow.
    point.position += transpose(mat3(_View)) * vec3(0.0045, -0.0105, -0.0040);
#endif
    PutLit(point);
    hair = HairAt(1.0 - uv.y);
#ifdef PASS_OUTLINE
    hair = mix(hair, Shadowed(hair, dimmed, 0.0), _line) * LightOnClothAndHair();
#endif
    float number = 1.0 - uv2.y;
    lock = vec3(number, 0.16 * fract(number * 29.0), 0.203 + 0.004 * sin(number * 53.0));
}

//! fragment

// Much like a sine, for numbers that count whole turns.
float Wave(float turns)
{
    float at = fract(turns) * 2.0 - 1.0;
    return at * (abs(at) - 1.0) * 4.0;
}

// Soft hills and valleys between 0 and 1, never the same twice.
float Uneven(float at)
{
    vec2 ends = fract((floor(at) + vec2(0.0, 1.0)) * 0.7316);
    ends = fract(ends * (ends * 91.7 + 57.3));
    return mix(ends.x, ends.y, smoothstep(0.0, 1.0, fract(at)));
}

void main()
{
#if defined(PASS_SHADE)
    Finish(vec4(0.93, 0.80, 0.84, 1.0));
#elif defined(PASS_OUTLINE)
    Finish(vec4(hair * Sample_MainTex(uv).rgb, 1.0));
#else
    if (PLAIN_PICTURE)
    {
        Finish(_BaseHairColor * Sample_MainTex(uv));
        return;
    }
    // uv: across the lock (-1 to 1; on the cap, all the way around), and height above the chin. uv2: shadow, and the lock's number.
    float across = uv.x, height = 1.0 - uv.y, isLock = step(0.02, lock.x);
    vec3 base = hair * Sample_MainTex(uv).rgb;
    vec3 facing = Facing();
    float lightness = Lightness(facing, uv2.x) + 0.024 * Wave(across * 1.114 + lock.x * 5.89) + 0.016 * Wave(across * 2.387 + lock.x * 11.3);
    lightness -= 0.16 * smoothstep(0.35, 1.0, abs(across)) * smoothstep(0.25, 0.14, height) * isLock; // between two locks
    vec3 shaded = Shadowed(base, vec3(0.84, 0.74, 0.88), 0.16);
    vec3 deep = Shadowed(base, vec3(0.66, 0.54, 0.74), 0.30);
    float line = smoothstep(0.035, 0.0, abs(fract(across * 1.35 + lock.x * 3.0) - 0.5) * 0.5) * smoothstep(0.22, 0.12, height) * isLock;
    float under = 0.9 * uv2.x + lock.y; // lower layers are darker, and no lock quite equals the next
    vec3 color = Tones(mix(base, shaded, max(line * 0.55, under)), shaded, deep, lightness, 0.05);

    // A ring of light around the head. Every strand catches it at a height of its own, so it frays out above and below.
    vec3 shine = clamp(base * 0.62 + _HighlightHairColor.rgb * 0.70 + 0.14, 0.0, 1.0);
    shine = max(shine, mix(base, vec3(1.0), 0.42)); // light hair needs a white one
    float strand = across * 3.0 + lock.x * 97.0;
    float from = height - lock.z - 0.006 * min(across * across, 1.0);
    float above = mix(0.005, 0.014, Uneven(strand * 2.3));
    float below = Uneven(strand * 1.7 + 31.0);
    below = mix(0.007, 0.034, below * mix(below, 1.0, 0.4));
    float ring = 1.0 - smoothstep(0.25, 1.0, from > 0.0 ? from / above : -from / below);
    float seen = smoothstep(0.35, 0.95, dot(facing, ToEye())) * smoothstep(0.26, 0.56, lightness);
    color = mix(color, shine, seen * (ring * 0.58 + Bump(from, 0.033) * 0.20));
    color += Rim(facing) * _RimColor.rgb * _RimColor.a * (1.0 - uv2.x);
    Finish(vec4(color * LightOnClothAndHair(), 1.0));
#endif
}
