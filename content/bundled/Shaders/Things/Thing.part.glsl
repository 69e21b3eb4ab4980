// Shared by the shaders of things. They stand in the light of the avatars. A vertex brings its colour, the width of its outline as the
// alpha, its baked shade as uv2.x, and as uv2.y its finish plus the metres that it sways.
//! sways
//! float WindPower 3
//! float WindSpeed 1
//! float WindBurstsPower 0
//! float WindBurstsSpeed 5
//! float WindBurstsScale 10
//! float MicroPower 0
//! float MicroSpeed 1
//! float MicroFrequency 3
//! float GrassRenderDist 1e9
#include "../../../avatars/shaders/Light.part.glsl"

BETWEEN float haze;
flat BETWEEN float finish; // 0 matte, 1 gloss, 2 glow

#ifdef VERTEX

// A breeze, gusts that travel through it, and a flutter.
vec3 Wind(vec3 at)
{
    float time = _Clock.x * WindSpeed;
    float breeze = time * 2.2 + dot(at, vec3(1.9, 0.7, 1.3));
    float gust = WindPower / 3.0 + WindBurstsPower * sin(time * WindBurstsSpeed * 0.3 + (at.x + at.z) * 6.283 / WindBurstsScale);
    return gust * vec3(sin(breeze), 0.25 * sin(breeze * 1.7), sin(breeze * 1.3 + 1.0)) + MicroPower * sin(_Clock.x * MicroSpeed * 9.0 + at.yzx * MicroFrequency);
}

Point Swayed()
{
    Point point = MeshPoint();
    float reach = fract(_meshUv2.y + 0.0001);
    // Most things stand still.
    if (reach > 0.001 && distance(point.position, _Eye.xyz) < GrassRenderDist)
        point.position += reach * Wind(point.position);
    return point;
}

void PutThing(Point point)
{
    PutLit(point);
    finish = floor(_meshUv2.y + 0.0001);
    haze = _HazeColor.a * smoothstep(_HazeRange.x, _HazeRange.y, gl_Position.w);
}

#else

vec3 Hazy(vec3 color)
{
    return mix(color, _HazeColor.rgb, haze);
}

// The two tones of the avatars' clothes, and soft shade where things meet: violet, never grey.
vec3 Toon(vec3 base, vec3 facing)
{
    float white = smoothstep(0.8, 0.97, min(base.r, min(base.g, base.b)));
    vec3 shaded = mix(vec3(0.85, 0.75, 0.82), vec3(0.875, 0.845, 0.935), white);
    vec3 deep = mix(vec3(0.70, 0.55, 0.67), vec3(0.76, 0.70, 0.84), white);
    float lightness = Lightness(facing, 0.0);
    // Flat faces need more than two tones to stand apart: tops are brightest.
    float lit = smoothstep(0.57, 0.62, lightness) * (0.72 + 0.25 * lightness + 0.2 * facing.y);
    return base * mix(mix(shaded, vec3(1.0), lit), deep, uv2.x * 0.85);
}

// The last pixel before a surface turns away from the eye is dark on things that are too small for an outline.
vec3 Inked(vec3 color, vec3 facing)
{
    float turn = dot(facing, ToEye());
    float ink = clamp(1.5 - abs(turn) / (fwidth(turn) + 0.0001) * 0.5, 0.0, 1.0) * clamp(2.0 - 4.0 * turn, 0.0, 1.0);
    return color * mix(vec3(1.0), vec3(0.46, 0.34, 0.45), ink * (1.0 - _line));
}

// A window's reflection, with a crisp edge.
float Highlight(vec3 facing)
{
    return smoothstep(0.968, 0.976, dot(facing, normalize(mainLight + ToEye() * 0.6)));
}

#endif
