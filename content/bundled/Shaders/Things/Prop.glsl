//! shader "Things/Prop"
//! color   _Color 1 1 1 1
//! float   _OutlineWidth 1
//! keyword _WINDDEBUGVIEW_ON
//! color   _HazeColor 1 1 1 0
//! vector  _HazeRange 20 100 0 0
//! vector  _BareArea 0 0 0 0
//! pass Surface
//! pass Outline cull=front
#include "Thing.part.glsl"

//! vertex
void main()
{
#ifdef PASS_OUTLINE
    PutThing(Outlined(Swayed(), _OutlineWidth * _meshColor.a));
#else
    PutThing(Swayed());
    // What stood there has faded, and so does its shade, up to half a metre around it.
    vec2 middle = (_BareArea.xy + _BareArea.zw) * 0.5;
    if (_BareArea != vec4(0.0) && all(lessThan(abs(place.xz - middle), _BareArea.zw - middle + 0.5)))
        uv2.x = 0.0;
#endif
}

//! fragment
void main()
{
    vec3 base = tint.rgb * _Color.rgb;
#ifdef PASS_OUTLINE
    vec3 color = finish > 1.5 ? base * vec3(1.0, 0.75, 0.55) : base * Lined(vec3(0.46, 0.34, 0.45)) * _LightColor0.rgb;
#else
    vec3 facing = normalize(normal);
    vec3 color = Toon(base, facing) + Rim(facing) * vec3(0.08, 0.075, 0.09) * (1.0 - uv2.x);
    color = mix(color, vec3(1.0), Highlight(facing) * 0.6 * finish) * _LightColor0.rgb;
    color = finish > 1.5 ? base : Inked(color, facing);
#endif
#ifdef _WINDDEBUGVIEW_ON
    color = mix(color, vec3(1.0, 0.0, 0.4), min(fract(uv2.y + 0.0001) * 10.0, 1.0));
#endif
    Finish(vec4(Hazy(color), 1.0));
}
