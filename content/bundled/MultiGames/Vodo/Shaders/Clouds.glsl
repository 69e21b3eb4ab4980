//! shader "Vodo/Clouds"
//! color _Color 0.42 0.36 0.62 1
//! color _Underside 0.3 0.25 0.48 1
//! color _HazeColor 1 1 1 0
//! float _cloudsPosition 0
//! float _cloudsHeight 500
//! pass Surface cull=off

//! fragment
// A sine to the eye, for a fraction of its price.
float Wave(float turns)
{
    float at = 2.0 * fract(turns) - 1.0;
    return 4.0 * at * (abs(at) - 1.0);
}

// One slice of a bank of cloud, of which the puffs are widest in the middle.
void main()
{
    vec2 at = place.xz * 0.0033 + _Clock.x * vec2(0.008, -0.005);
    float puffs = Wave(at.x + 0.16 * Wave(at.y * 1.3)) * Wave(at.y * 0.9 + 0.16 * Wave(at.x * 0.7)) + 0.35 * Wave(at.x * 3.1 + at.y) * Wave(at.y * 2.7 - at.x);
    float height = (place.y - _cloudsPosition) / (_cloudsHeight * 0.25);
    if (puffs < height * height * 1.1 - 0.25)
        discard;
    vec3 color = mix(_Underside.rgb, _Color.rgb, smoothstep(-0.9, 0.5, height));
    Finish(vec4(mix(color, _HazeColor.rgb, _HazeColor.a * smoothstep(90.0, 290.0, distance(place, _Eye.xyz))), 1.0));
}
