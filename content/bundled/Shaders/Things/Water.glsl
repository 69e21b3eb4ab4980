//! shader "Things/Water"
//! color   _ShallowColor 0.47 0.89 0.88 1
//! float   _Opacity 0.86
//! color   _HazeColor 1 1 1 0
//! vector  _HazeRange 20 100 0 0
//! queue   2900
//! pass Surface blend=alpha depth=test
#include "Thing.part.glsl"

//! vertex
void main()
{
    PutThing(MeshPoint());
}

//! fragment
// A smooth wave from -1 to 1 with a period of 1, much cheaper than a sine.
vec4 Waves(vec4 at)
{
    vec4 saw = abs(fract(at) * 2.0 - 1.0);
    return saw * saw * (6.0 - 4.0 * saw) - 1.0;
}

void main()
{
    // Four long waves bend four short ones; where their crests meet, the water sparkles.
    vec4 swell = Waves(place.x * vec4(0.13, -0.09, 0.21, 0.05) + place.z * vec4(0.07, 0.17, -0.11, 0.27) + _Clock.x * vec4(0.07, 0.05, -0.09, 0.11));
    vec4 ripple = Waves(place.x * vec4(0.37, -0.29, 0.71, 0.11) + place.z * vec4(0.83, 0.97, -0.43, 1.37) + swell * 0.3 + _Clock.x * vec4(0.17, -0.13, 0.19, 0.23));
    float crest = dot(ripple, vec4(0.25));
    float depth = 1.0 / gl_FragCoord.w;
    float far = smoothstep(10.0, 45.0, depth);
    float soft = 0.015 + depth * 0.002;

    // The baked shade of water is 1 at the shore and 0 from two metres on.
    float shore = (1.0 - uv2.x) * 2.0 + ripple.x * 0.025 + swell.z * 0.04;
    vec3 color = mix(tint.rgb, _ShallowColor.rgb, uv2.x * uv2.x * 0.8);
    color = mix(color, _ShallowColor.rgb, 0.2 * smoothstep(-soft, soft, crest + swell.x * 0.2 - 0.15) * (1.0 - far) + 0.3 * far);
    float lap = fract(shore * 1.6 + _Clock.x * 0.16);
    float foam = max(1.0 - smoothstep(0.13, 0.13 + soft, shore), smoothstep(0.82, 0.86, lap) * smoothstep(1.0, 0.96, lap) * smoothstep(0.85, 0.2, shore) * 0.8);
    foam = max(foam, smoothstep(0.66, 0.66 + soft * 2.0, crest) * 0.85 * (1.0 - far));
    color = mix(color, vec3(1.0), foam) * _LightColor0.rgb;
    float hazy = _HazeColor.a * smoothstep(_HazeRange.x, _HazeRange.y, depth);
    Finish(vec4(mix(color, _HazeColor.rgb, hazy), mix(_Opacity - 0.14 * uv2.x, 1.0, max(foam, far))));
}
