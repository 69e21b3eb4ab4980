namespace Tesmira.Content;

/// <summary>Wires and cords: a round section swept along a path.</summary>
internal static class Tubes
{
    /// <summary>Path and radius are functions of the position along the tube, from 0 to 1. Where the radius is 0 the tube is closed.</summary>
    public static void AddTube(this Mesh mesh, Func<float, Vector3> path, Func<float, float> radius, int steps, int around)
    {
        var first = mesh.Vertices.Count;
        for (var step = 0; step <= steps; step++)
        {
            var along = (float)step / steps;
            var direction = Vector3.Normalize(path(along + .004f) - path(along - .004f));
            var up = Vector3.Normalize(Vector3.Cross(direction, MathF.Abs(direction.Y) > .9f ? Vector3.UnitZ : Vector3.UnitY));
            var aside = Vector3.Cross(direction, up);
            for (var corner = 0; corner <= around; corner++)
            {
                var (sin, cos) = MathF.SinCos(corner * MathF.Tau / around);
                var outward = up * cos + aside * sin;
                mesh.Vertices.Add(new Vertex(path(along) + outward * radius(along)) { Normal = outward });
            }
        }
        mesh.AddGrid(first, steps, around, flipped: true);
    }
}
