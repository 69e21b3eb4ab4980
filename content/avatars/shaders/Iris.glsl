//! shader "BRELM/Toon/Avatar/AvatarToon Iris"
//! figure 3
//! texture _IrisTex black
//! texture _IrisLayerTex1 clear
//! texture _MainTex white
//! color   _BaseIrisColor 0.44 0.36 0.82 1
//! color   _ShadowIrisColor 0 0 0 1
//! color   _HighlightIrisColor 0.75 0.88 1 1
//! color   _ReflectIrisColor 0.63 0.81 0.8 1
//! pass Surface mark=mark

//! fragment
void main()
{
    // Black is rim and pupil, red the eye's colour, green its light, blue the white highlights.
    vec3 mask = Sample_IrisTex(uv).rgb;
    vec3 rim = mix(_ShadowIrisColor.rgb, _BaseIrisColor.rgb * 0.55, 0.55);
    vec3 middle = _BaseIrisColor.rgb * 0.92;
    vec3 light = clamp(mix(_BaseIrisColor.rgb, vec3(1.0), 0.38) + _HighlightIrisColor.rgb * 0.16 + _ReflectIrisColor.rgb * 0.12, 0.0, 1.0);
    vec3 color = rim * max(0.0, 1.0 - mask.r - mask.g - mask.b) + middle * mask.r + light * mask.g + mask.b;
    vec4 lens = Sample_IrisLayerTex1(uv);
    color = mix(color, lens.rgb, lens.a * (1.0 - mask.b));
    Finish(vec4(color * _LightColor0.rgb, 1.0));
}
