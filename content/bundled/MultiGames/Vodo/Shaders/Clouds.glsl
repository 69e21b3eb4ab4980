//! shader "Vodo/Clouds"
//! color _Color 0.42 0.36 0.62 1
//! color _Underside 0.3 0.25 0.48 1
//! color _HazeColor 1 1 1 0
//! float _cloudsPosition 0
//! float _cloudsHeight 500
//! pass Surface cull=off

//! fragment
// One slice of a bank of cloud, of which the puffs are widest in the middle.
void main()
{
    vec2 at = place.xz * 0.021 + _Clock.x * vec2(0.05, -0.03);
    float puffs = sin(at.x + sin(at.y * 1.3)) * sin(at.y * 0.9 + sin(at.x * 0.7)) + 0.35 * sin(at.x * 3.1 + at.y) * sin(at.y * 2.7 - at.x);
    float height = (place.y - _cloudsPosition) / (_cloudsHeight * 0.25);
    if (puffs < height * height * 1.1 - 0.25)
        discard;
    vec3 color = mix(_Underside.rgb, _Color.rgb, smoothstep(-0.9, 0.5, height));
    Finish(vec4(mix(color, _HazeColor.rgb, _HazeColor.a * smoothstep(90.0, 290.0, distance(place, _Eye.xyz))), 1.0));
}
