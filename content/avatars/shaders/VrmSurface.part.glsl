//! color   _Color 1 1 1 1
//! texture _MainTex white
//! color   _ShadeColor 0.82 0.72 0.80 1
//! float   _Cutoff 0
//! texture _SphereAdd black
//! color   _EmissionColor 0 0 0 1
//! texture _EmissionMap white
//! float   _Unlit 0
//! float   _OutlineWidthMode 0
//! float   _OutlineWidth 0
//! texture _OutlineWidthTexture white
//! float   _OutlineColorMode 0
//! color   _OutlineColor 0 0 0 1
#include "Light.part.glsl"

//! vertex
void main()
{
#ifdef PASS_OUTLINE
    // Widths are centimetres in mode 1, and hundredths of half the picture's height in mode 2. Thinner than a pixel, lines break up.
    Point point = MeshPoint();
    float halfHeight = mix(1.0, (_View * vec4(point.position, 1.0)).z, _Eye.w) / _Projection[1][1];
    float width = max(0.01 * _OutlineWidth * (_OutlineWidthMode > 1.5 ? halfHeight : 1.0), 2.0 * _Picture.w * halfHeight);
    vec3 toEye = normalize(_Eye.xyz - point.position * _Eye.w);
    point.position += (point.normal - toEye * 0.6) * width * Sample_OutlineWidthTexture(_meshUv).r;
    PutLit(point);
#else
    PutLit(MeshPoint());
#endif
}

//! fragment
void main()
{
    vec4 base = _Color * Sample_MainTex(uv);
    if (base.a < _Cutoff)
        discard;
#ifdef PASS_OUTLINE
    if (_OutlineWidthMode * _OutlineWidth <= 0.0 || Sample_OutlineWidthTexture(uv).r < 0.02)
        discard;
    Finish(vec4(_OutlineColor.rgb * mix(vec3(1.0), base.rgb * _LightColor0.rgb, _OutlineColorMode), 1.0));
#else
    vec3 shaded = base.rgb * _ShadeColor.rgb;
    vec3 color = Tones(base.rgb, shaded, shaded, Lightness(Facing(), 0.0), 0.035) * _LightColor0.rgb;
    color += Sample_SphereAdd((mat3(_View) * Facing()).xy * 0.5 + 0.5).rgb;
    color = mix(color, base.rgb, _Unlit) + _EmissionColor.rgb * Sample_EmissionMap(uv).rgb;
#ifdef SOLID
    base.a = 1.0;
#endif
    Finish(vec4(min(color, 1.0), base.a));
#endif
}
