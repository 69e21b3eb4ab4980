//! shader "Room/Floor"
//! color _LightTone 1 1 1 1
//! color _DarkTone 1 1 1 1
//! float _Pattern 0
//! queue 2400
//! pass Surface

//! fragment
// Boards, tiles or a dotted carpet.
float Darkness(vec2 at)
{
    if (_Pattern > 1.5)
        return smoothstep(0.32, 0.29, length(fract(at * 2.0) - 0.5));
    if (_Pattern > 0.5)
        return mod(floor(at.x * 2.0) + floor(at.y * 2.0), 2.0);
    float row = floor(at.x * 4.0);
    float along = at.y * 0.6 + row * 0.37;
    float joint = max(smoothstep(0.46, 0.49, abs(fract(at.x * 4.0) - 0.5)), smoothstep(0.492, 0.498, abs(fract(along) - 0.5)));
    return 0.7 * fract(row * 0.618 + floor(along) * 0.414) + joint;
}

void main()
{
    // The floor goes on behind a side wall that opens for the camera. Through the window of a closed one, the garden is seen.
    if (abs(place.x) > 2.5 && abs(place.z) < 4.0 && sign(place.x) * _Eye.x < 2.3)
        discard;

    // The room goes on behind the back wall, which opens for a camera there.
    vec2 toWall = vec2(2.5 - abs(place.x), 4.0 + place.z);
    vec3 shade = mix(vec3(0.86, 0.79, 0.84), vec3(1.0), smoothstep(0.0, 0.6, min(toWall.x, toWall.y)));
    Finish(vec4(mix(_LightTone.rgb, _DarkTone.rgb, Darkness(place.xz)) * shade * _LightColor0.rgb, 1.0));
}
