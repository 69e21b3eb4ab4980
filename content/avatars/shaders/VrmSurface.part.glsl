//! color   _Color 1 1 1 1
//! texture _MainTex white
//! color   _ShadeColor 0.82 0.72 0.80 1
//! float   _Cutoff 0
//! float   _OutlineWidth 0
#include "Light.part.glsl"

//! vertex
void main()
{
#ifdef PASS_OUTLINE
    PutLit(Outlined(MeshPoint(), _OutlineWidth));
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
    if (_OutlineWidth <= 0.0)
        discard;
    Finish(vec4(base.rgb * vec3(0.42, 0.30, 0.40) * _LightColor0.rgb, 1.0));
#else
    vec3 shaded = base.rgb * _ShadeColor.rgb;
    vec3 color = Tones(base.rgb, shaded, shaded, Lightness(Facing(), 0.0), 0.035);
#ifdef SOLID
    base.a = 1.0;
#endif
    Finish(vec4(color * _LightColor0.rgb, base.a));
#endif
}
