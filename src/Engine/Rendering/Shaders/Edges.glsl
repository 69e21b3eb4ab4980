//! shader "Engine/Edges"
//! texture _MainTex clear
//! pass Surface cull=off depth=off

//! fragment

// Draws a picture that has one sample for each pixel, and lets the stairs in its edges melt into slopes.
// A software renderer works on all paths of a branch, so everything that only edges need is short.

const int Farthest = 6; // so many pixels to each side a step is followed

// Blue adds so little to what the eye takes for bright that reading it is not worth the time.
float Light(vec4 color)
{
    return dot(color.rg, vec2(0.34, 0.66));
}

float LightAt(ivec2 at)
{
    return Light(texelFetch(_MainTex, at, 0));
}

void main()
{
    ivec2 last = ivec2(_Picture.xy) - 2;
    // The outermost pixels look like their neighbours, which spares a question to all others.
    ivec2 at = clamp(ivec2(gl_FragCoord.xy), ivec2(1), last);
    _result = texelFetch(_MainTex, at, 0);
    float here = Light(_result);
    float up = LightAt(at + ivec2(0, 1)), down = LightAt(at - ivec2(0, 1));
    float right = LightAt(at + ivec2(1, 0)), left = LightAt(at - ivec2(1, 0));
    float range = max(here, max(max(up, down), max(left, right))) - min(here, min(min(up, down), min(left, right)));
    if (range < 0.04)
        return;

    // The edge lies between this pixel and the neighbour that is most unlike it.
    bool level = abs(up + down - 2.0 * here) >= abs(left + right - 2.0 * here);
    float before = (level ? down : left) - here, after = (level ? up : right) - here;
    bool isAfter = abs(after) >= abs(before);
    float change = isAfter ? after : before;
    ivec2 across = (level ? ivec2(0, 1) : ivec2(1, 0)) * (isAfter ? 1 : -1);
    ivec2 along = level ? ivec2(1, 0) : ivec2(0, 1);

    // Follows it both ways to where it steps aside; there the mean of its two sides leaps.
    ivec2 steps = ivec2(0);
    vec2 leaps = vec2(0.0);
    bvec2 open = bvec2(true);
    while (any(open) && max(steps.x, steps.y) < Farthest)
    {
        steps += ivec2(open);
        ivec2 ahead = clamp(at + along * steps.x, ivec2(1), last), behind = clamp(at - along * steps.y, ivec2(1), last);
        leaps = vec2(LightAt(ahead) + LightAt(ahead + across), LightAt(behind) + LightAt(behind + across)) * 0.5 - here - change * 0.5;
        open = lessThan(abs(leaps), vec2(abs(change) * 0.25));
    }

    // Near a step that leads over this pixel, the other side covers up to half of it.
    float leap = steps.x < steps.y ? leaps.x : leaps.y;
    float covered = leap * change > 0.0 ? 0.5 - float(min(steps.x, steps.y)) / float(steps.x + steps.y) : 0.0;
    // A thin line has no steps to speak of, but more than one neighbour unlike it.
    float alone = clamp(abs(up + down + left + right - 4.0 * here) / range - 1.0, 0.0, 3.0) / 6.0;
    _result = mix(_result, texelFetch(_MainTex, at + across, 0), max(covered, alone));
}
