//! shader "Things/Sky"
//! color _TopColor 0.36 0.66 0.96 1
//! color _HorizonColor 0.86 0.95 1 1
//! color _CloudColor 1 1 1 1
//! float _Stars 0
//! color _Tint 0.5 0.5 0.5 0.5
//! queue 2450
//! pass Surface cull=off depth=test

//! fragment
void main()
{
    vec3 way = normalize(place - _Eye.xyz);
    vec3 color = mix(_HorizonColor.rgb, _TopColor.rgb, smoothstep(0.0, 0.45, abs(way.y)));

    vec3 grid = way * 46.0;
    float chance = fract(dot(floor(grid), vec3(0.7548, 0.5698, 0.3247)) * fract(dot(floor(grid), vec3(0.131, 0.377, 0.719))) * 37.0);
    color += _Stars * step(0.9, chance) * smoothstep(0.17, 0.05, length(fract(grid) - 0.5)) * smoothstep(0.08, 0.3, way.y);

    // Two banks of round clouds around the horizon, which drift past each other.
    float turn = atan(way.x, way.z);
    float far = 0.035 + 0.04 * abs(sin(turn * 9.0 + _Clock.x * 0.02)) + 0.035 * sin(turn * 5.0);
    float near = -0.02 + 0.035 * abs(sin(turn * 13.0 - _Clock.x * 0.03)) + 0.02 * sin(turn * 4.0 + 2.0);
    color = mix(color, _CloudColor.rgb, 0.55 * smoothstep(far, far - 0.004, way.y));
    color = mix(color, mix(_CloudColor.rgb, _HorizonColor.rgb, smoothstep(0.0, 0.25, near - way.y)), smoothstep(near, near - 0.004, way.y));
    // A tint of a half leaves it as it is, and a quarter makes it dusk: plainly darkened, white clouds would be a dirty grey.
    Finish(vec4(color * mix(vec3(0.6, 0.58, 0.85), vec3(1.0), _Tint.rgb * 4.0 - 1.0), 1.0));
}
