namespace Tesmira.Content;

/// <summary>A shape as a signed distance function: how far a point is from the surface in metres, negative inside.</summary>
internal delegate float Solid(Vector3 point);

/// <summary>The simple solids that bodies and clothes are built from.</summary>
internal static class Solids
{
    /// <summary>An upright column with an elliptic section that changes with the height; its ends are flat.</summary>
    public static float ColumnY(Vector3 p, float low, float high, Profile width, Profile depth, Profile? x = null, Profile? z = null, float power = 2)
    {
        var y = Math.Clamp(p.Y, low, high);
        return Capped(Ellipse(p.X - (x?[y] ?? 0), p.Z - (z?[y] ?? 0), width[y], depth[y], power), p.Y - y);
    }

    /// <summary>A column that lies along the x axis, for arms and sleeves of the T-pose.</summary>
    public static float ColumnX(Vector3 p, float from, float to, Profile height, Profile depth)
    {
        var x = Math.Clamp(p.X, from, to);
        return Capped(Ellipse(p.Y, p.Z, height[x], depth[x], 2), p.X - x);
    }

    public static float Ellipsoid(Vector3 p, Vector3 center, Vector3 radius)
    {
        p -= center;
        var scaled = (p / radius).Length();
        var slope = (p / (radius * radius)).Length();
        return scaled < 1e-4f ? -MathF.Min(radius.X, MathF.Min(radius.Y, radius.Z)) : scaled * (scaled - 1) / slope;
    }

    public static float Capsule(Vector3 p, Vector3 from, Vector3 to, float fromRadius, float toRadius)
    {
        var axis = to - from;
        var along = Clamp01(Vector3.Dot(p - from, axis) / axis.LengthSquared());
        return (p - from - axis * along).Length() - Lerp(fromRadius, toRadius, along);
    }

    public static float Box(Vector3 p, Vector3 center, Vector3 half, float rounding)
    {
        var out3 = Vector3.Abs(p - center) - half + new Vector3(rounding);
        return Vector3.Max(out3, Vector3.Zero).Length() + MathF.Min(MathF.Max(out3.X, MathF.Max(out3.Y, out3.Z)), 0) - rounding;
    }

    /// <summary>Distance to a rounded rectangle, the section of a disc or tube, from how far the point lies outside it in each direction.</summary>
    public static float Plate(float outward, float along, float rounding)
    {
        var out2 = new Vector2(outward + rounding, along + rounding);
        return Vector2.Max(out2, Vector2.Zero).Length() + MathF.Min(MathF.Max(out2.X, out2.Y), 0) - rounding;
    }

    /// <summary>Distance to a drawn outline, negative inside.</summary>
    public static float Polygon(Vector2 p, ReadOnlySpan<Vector2> corners)
    {
        var distance = (p - corners[0]).LengthSquared();
        var outside = true;
        var before = corners[^1];
        foreach (var corner in corners)
        {
            var edge = before - corner;
            var to = p - corner;
            distance = MathF.Min(distance, (to - edge * Clamp01(Vector2.Dot(to, edge) / edge.LengthSquared())).LengthSquared());
            var above = p.Y >= corner.Y;
            var below = p.Y < before.Y;
            var left = edge.X * to.Y > edge.Y * to.X;
            if ((above && below && left) || (!above && !below && !left))
                outside = !outside;
            before = corner;
        }
        return outside ? MathF.Sqrt(distance) : -MathF.Sqrt(distance);
    }

    /// <summary>The direction in which the distance grows: the surface's normal.</summary>
    public static Vector3 Normal(this Solid solid, Vector3 p, float step = .0025f)
    {
        var x = new Vector3(step, 0, 0);
        var y = new Vector3(0, step, 0);
        var z = new Vector3(0, 0, step);
        var slope = new Vector3(solid(p + x) - solid(p - x), solid(p + y) - solid(p - y), solid(p + z) - solid(p - z));
        return slope.LengthSquared() > 1e-14f ? Vector3.Normalize(slope) : Vector3.UnitY;
    }

    private static float Ellipse(float x, float z, float width, float depth, float power)
    {
        var u = MathF.Abs(x) / width;
        var v = MathF.Abs(z) / depth;
        if (power != 2)
            return (MathF.Pow(MathF.Pow(u, power) + MathF.Pow(v, power), 1 / power) - 1) * MathF.Min(width, depth);
        var scaled = MathF.Sqrt(u * u + v * v);
        var slope = MathF.Sqrt(u * u / (width * width) + v * v / (depth * depth));
        return scaled < 1e-4f ? -MathF.Min(width, depth) : scaled * (scaled - 1) / slope;
    }

    private static float Capped(float side, float beyond)
    {
        beyond = MathF.Abs(beyond);
        if (beyond == 0)
            return side;
        return side > 0 ? MathF.Sqrt(side * side + beyond * beyond) : MathF.Max(side, beyond);
    }
}
