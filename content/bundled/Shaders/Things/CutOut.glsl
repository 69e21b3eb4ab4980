//! shader "Things/CutOut"
//! texture _MainTex white
//! color   _HazeColor 1 1 1 0
//! vector  _HazeRange 20 100 0 0
//! pass Surface cull=off
#include "Thing.part.glsl"

//! vertex
void main()
{
    PutThing(Swayed());
}

//! fragment
void main()
{
    vec4 base = Sample_MainTex(uv) * vec4(tint.rgb, 1.0);
    if (base.a < 0.5)
        discard;
    Finish(vec4(Hazy(finish > 1.5 ? base.rgb : Toon(base.rgb, Facing()) * _LightColor0.rgb), 1.0));
}
