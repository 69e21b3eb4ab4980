namespace Tesmira.Content;

/// <summary>Ribbing, belts and cuffs: a small profile swept around whatever surface is there.</summary>
internal static class Bands
{
    /// <summary>
    /// Rays from the axis find the surface in the plane of the center; the profile says how far each row goes along the
    /// axis and out. "Zero" is the direction in which the band's texture begins.
    /// </summary>
    /// <param name="isSnug">Whether each row lies on the surface beside it, and not as far out as the center's.</param>
    public static Mesh Around(
        Solid solid,
        Vector3 center,
        Vector3 axis,
        Vector3 zero,
        ReadOnlySpan<(float Along, float Out)> profile,
        int columns,
        float reach = .25f,
        bool isSnug = false
    )
    {
        var mesh = new Mesh();
        var side = Vector3.Cross(axis, zero);
        Vector3 Direction(int column) => zero * MathF.Cos(column * MathF.Tau / columns) + side * MathF.Sin(column * MathF.Tau / columns);
        float[] RadiusAt(Vector3 middle) => [.. Enumerable.Range(0, columns + 1).Select(column => Reach(solid, middle, Direction(column), reach))];
        var radius = RadiusAt(center);
        var length = 0f;
        for (var row = 1; row < profile.Length; row++)
            length += MathF.Abs(profile[row].Along - profile[row - 1].Along);
        var run = 0f;
        for (var row = 0; row < profile.Length; row++)
        {
            if (row > 0)
                run += MathF.Abs(profile[row].Along - profile[row - 1].Along);
            if (isSnug)
                radius = RadiusAt(center + axis * profile[row].Along);
            for (var column = 0; column <= columns; column++)
                mesh.Vertices.Add(
                    new Vertex(center + Direction(column) * (radius[column] + profile[row].Out) + axis * profile[row].Along)
                    {
                        Uv = new((float)column / columns, run / length),
                        // Before the center, a band rises out of the surface by less than a line is thick: there a line would break into dots.
                        Outline = profile[row].Along < 0 ? 0 : 1,
                    }
                );
        }
        mesh.AddGrid(0, profile.Length - 1, columns);
        mesh.SmoothNormals();
        var sample = mesh.Vertices[columns / 4 + (profile.Length - 1) / 2 * (columns + 1)];
        if (Vector3.Dot(sample.Normal, sample.Position - center) < 0)
        {
            mesh.FlipWinding();
            mesh.Each(vertex => vertex with { Normal = -vertex.Normal });
        }
        return mesh;
    }

    private static float Reach(Solid solid, Vector3 center, Vector3 direction, float from)
    {
        for (var step = 0; step < 60; step++)
        {
            var distance = solid(center + direction * from);
            if (distance < .0002f)
                break;
            // Many solids only estimate their distance, and a whole step could miss the surface.
            from = MathF.Max(0, from - distance * .75f);
        }
        return from;
    }
}
