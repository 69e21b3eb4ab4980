//! shader "Things/Glass"
//! color   _HazeColor 1 1 1 0
//! vector  _HazeRange 20 100 0 0
//! pass Surface blend=alpha depth=test
#include "Thing.part.glsl"

//! vertex
void main()
{
    PutThing(Swayed());
}

//! fragment
void main()
{
    vec3 facing = normalize(normal);
    float edge = 1.0 - abs(dot(facing, ToEye()));
    // Slanted streaks, as glass is drawn by hand.
    float slant = fract(dot(place, vec3(1.1, 1.3, 0.9)));
    float shine = max(Highlight(facing), 0.4 * step(abs(slant - 0.3), 0.07) + 0.4 * step(abs(slant - 0.45), 0.02));
    vec3 color = mix(tint.rgb * mix(1.0, 0.75, smoothstep(0.7, 0.9, edge)), vec3(1.0), shine);
    Finish(vec4(Hazy(color * _LightColor0.rgb), min(0.38 + 0.55 * edge * edge + 0.5 * shine, 1.0)));
}
