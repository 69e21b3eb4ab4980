//! shader "Vodo/Seascape"
//! color _Deep 0.1 0.5 0.8 1
//! color _Shallow 0.4 0.85 0.9 1
//! color _Horizon 0.85 0.95 1 1
//! color _Zenith 0.35 0.7 0.95 1
//! color _Disc 1 1 1 0
//! float _Stars 0
//! float _Aurora 0
//! float _Swell 1
//! keyword _NIGHT_ON
//! queue 2450
//! pass Sea cull=off
//! pass Sky cull=off

//! vertex
// Drawn from inside a box: what lies below the eye is the sea, and the rest the sky. Each pass folds the other part away at the
// horizon, since a software renderer works on both paths of a branch.
void main()
{
    Point point = MeshPoint();
#ifdef PASS_SEA
    point.position.y = min(point.position.y, _Eye.y);
    bool isFlat = point.normal.y > 0.5;
#else
    point.position.y = max(point.position.y, _Eye.y);
    bool isFlat = point.normal.y < -0.5;
#endif
    // The folded lid would lie at the height of the eye, and a level camera would see its edge as a line across all faces.
    if (isFlat)
        point.position = vec3(0.0);
    Put(point);
}

//! fragment
const vec3 DiscDirection = vec3(0.129, 0.06, 0.99);

// A smooth wave from -1 to 1 with a period of 1, much cheaper than a sine.
vec4 Waves(vec4 at)
{
    vec4 saw = abs(fract(at) * 2.0 - 1.0);
    return saw * saw * (6.0 - 4.0 * saw) - 1.0;
}

#ifdef PASS_SEA

vec3 Color(vec3 way)
{
    float far = distance(place, _Eye.xyz);
    float time = _Clock.x * _Swell;
    vec4 swell = Waves(place.x * vec4(0.13, -0.09, 0.21, 0.05) + place.z * vec4(0.07, 0.17, -0.11, 0.27) + time * vec4(0.07, 0.05, -0.09, 0.11));
    vec4 ripple = Waves(place.x * vec4(0.57, -0.49, 0.91, 0.17) + place.z * vec4(0.93, 1.07, -0.53, 1.57) + swell * 0.3 + time * vec4(0.17, -0.13, 0.19, 0.23));
    float crest = dot(ripple, vec4(0.25));
    float soft = 0.012 + far * 0.003;
    float near = 1.0 - smoothstep(12.0, 50.0, far);
    vec3 color = mix(_Deep.rgb, _Shallow.rgb, smoothstep(0.8, 0.05, -way.y) * 0.85 + swell.y * 0.05 * near);
    color = mix(color, _Shallow.rgb + 0.08, 0.2 * near * smoothstep(-soft, soft, crest + swell.x * 0.2 - 0.15));

    // Under the sun or the moon more crests catch the light.
    float path = _Disc.a * smoothstep(0.13, 0.0, abs(way.x - DiscDirection.x)) * smoothstep(5.0, 14.0, far);
    float sparkle = smoothstep(0.0, soft * 2.0, crest - 0.72 + path * 0.5);
    color = mix(color, mix(vec3(1.0), _Disc.rgb, _Disc.a), max(sparkle * near * 0.7, path * (1.0 - near) * 0.5));
    return mix(color, _Horizon.rgb, smoothstep(14.0, 130.0, far) * 0.85);
}

#else

vec3 Color(vec3 way)
{
    vec3 color = mix(_Horizon.rgb, _Zenith.rgb, smoothstep(0.0, 0.26, way.y));
#ifdef _NIGHT_ON
    vec2 cell = way.xy * 46.0;
    vec2 chance = fract(sin(vec2(dot(floor(cell), vec2(12.99, 78.23)), dot(floor(cell), vec2(39.35, 11.14)))) * 437.585);
    color += _Stars * step(0.6, chance.x) * smoothstep(0.11, 0.03, length(fract(cell) - 0.2 - chance * 0.6)) * (0.7 + 0.3 * sin(_Clock.x * 2.0 + chance.y * 40.0));
    vec4 folds = Waves(way.x * vec4(1.9, 4.3, 17.0, 31.0) + _Clock.x * vec4(0.03, -0.04, 0.1, -0.13));
    float height = way.y - 0.06 - folds.x * 0.022 - folds.y * 0.01;
    color += _Aurora * smoothstep(0.0, 0.012, height) * smoothstep(0.17, 0.0, height) * (0.6 + 0.08 * (folds.z + folds.w)) * mix(vec3(0.1, 0.9, 0.5), vec3(0.8, 0.2, 0.8), smoothstep(0.0, 0.13, height));
#endif
    float off = distance(way, DiscDirection);
    return mix(color, _Disc.rgb, _Disc.a * max(smoothstep(0.038, 0.036, off), smoothstep(0.16, 0.0, off) * 0.4));
}

#endif

void main()
{
    Finish(vec4(Color(-ToEye()), 1.0));
}
