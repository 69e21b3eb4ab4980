//! shader "Room/Wall"
//! color  _Paper 1 1 1 1
//! color  _Print 1 1 1 1
//! color  _Panel 1 1 1 1
//! float  _Pattern 0
//! vector _Opening 0 0 0 0
//! float  _Beyond 1
//! queue 2400
//! pass Surface

//! vertex
void main()
{
    Point point = MeshPoint();
    // Beside a camera that looks in where a wall has opened, the others go on. From above, they end at the corners.
    if (_Beyond < 0.5)
        point.position.xz = clamp(point.position.xz, -vec2(2.62, 4.12), vec2(2.62, 4.12));
    Put(point);
}

//! fragment
// Stripes, dots or stars.
float Printed(vec2 at)
{
    if (_Pattern < 0.5)
        return smoothstep(0.24, 0.26, abs(fract(at.x * 2.4) - 0.5));
    vec2 grid = at * 2.4;
    vec2 cell = abs(fract(grid + vec2(0.5 * floor(grid.y), 0.0)) - 0.5);
    return _Pattern < 1.5 ? smoothstep(0.15, 0.135, length(cell)) : smoothstep(0.4, 0.37, sqrt(cell.x) + sqrt(cell.y));
}

void main()
{
    bool isSide = abs(normal.x) > 0.5;
    vec2 at = vec2(isSide ? place.z : place.x, place.y);

    // The window is a box with round corners, around the middle of the wall at a height of two metres.
    float corner = at.y > 2.0 ? _Opening.z : _Opening.w;
    vec2 beyond = abs(at - vec2(0.0, 2.0)) - _Opening.xy * 0.5 + corner;
    if (length(max(beyond, 0.0)) + min(max(beyond.x, beyond.y), 0.0) < corner)
        discard;

    vec3 color = mix(_Paper.rgb, vec3(1.0), 0.5);
    if (dot(normal.xz, place.xz) < -1.0)
    {
        color = at.y > 0.95 ? mix(_Paper.rgb, _Print.rgb, Printed(at)) : _Panel.rgb * (1.0 - 0.06 * step(0.46, abs(fract(at.x * 4.0) - 0.5)));
        color *= 1.0 - 0.1 * step(abs(at.y - 0.9), 0.02);
        if (at.y < 0.12 || abs(at.y - 0.95) < 0.035 || at.y > 4.8)
            color = vec3(1.0, 0.99, 0.97);
        // A side wall goes on behind the back wall, which opens for a camera there.
        float open = smoothstep(0.0, 0.7, isSide ? 4.0 + at.x : 2.5 - abs(at.x));
        color *= mix(vec3(0.9, 0.85, 0.89), vec3(1.0), open * (isSide ? 0.6 : 1.0));
    }
    Finish(vec4(color * _LightColor0.rgb, 1.0));
}
