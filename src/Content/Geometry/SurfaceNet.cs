namespace Tesmira.Content;

/// <summary>
/// Turns a solid into an even net of quads. Its grid may be finer in places. Every vertex is pulled onto the surface and
/// takes the surface's true normal, which keeps toon light clean.
/// </summary>
internal static class SurfaceNet
{
    private const int Block = 8;

    /// <summary>The twelve edges of a cell, as pairs of corners; a corner's bits say which sides it is on.</summary>
    private static ReadOnlySpan<byte> Edges => [0, 1, 2, 3, 4, 5, 6, 7, 0, 2, 1, 3, 4, 6, 5, 7, 0, 4, 1, 5, 2, 6, 3, 7];

    /// <summary>The positions of grid lines, a step apart, and closer inside the fine ranges.</summary>
    public static float[] Lines(float low, float high, float step, params ReadOnlySpan<(float From, float To, float Step)> fine)
    {
        var lines = new List<float>();
        for (var at = low; at < high + step; )
        {
            lines.Add(at);
            var next = step;
            foreach (var window in fine)
                if (at > window.From - window.Step && at < window.To)
                    next = MathF.Min(next, window.Step);
            at += next;
        }
        return [.. lines];
    }

    public static Mesh Make(Solid solid, Vector3 low, Vector3 high, float cell) =>
        Make(solid, Lines(low.X, high.X, cell), Lines(low.Y, high.Y, cell), Lines(low.Z, high.Z, cell));

    public static Mesh Make(Solid solid, float[] xs, float[] ys, float[] zs)
    {
        var grid = Sample(solid, xs, ys, zs);
        var ids = new int[grid.Length];
        var mesh = new Mesh();
        mesh.Vertices.AddRange(Settle(solid, Crossings(grid, ids, xs, ys, zs)));
        Connect(mesh, grid, ids, xs.Length, ys.Length, zs.Length);
        return mesh;
    }

    /// <summary>The distance at every grid point; blocks far from the surface keep the value of their middle.</summary>
    private static float[] Sample(Solid solid, float[] xs, float[] ys, float[] zs)
    {
        var nx = xs.Length;
        var ny = ys.Length;
        var nz = zs.Length;
        var bx = (nx + Block - 1) / Block;
        var by = (ny + Block - 1) / Block;
        var bz = (nz + Block - 1) / Block;
        var grid = new float[nx * ny * nz];
        Parallel.For(
            0,
            bx * by * bz,
            block =>
            {
                var x0 = block % bx * Block;
                var y0 = block / bx % by * Block;
                var z0 = block / bx / by * Block;
                var low = new Vector3(xs[x0], ys[y0], zs[z0]);
                var high = new Vector3(xs[Math.Min(x0 + Block, nx - 1)], ys[Math.Min(y0 + Block, ny - 1)], zs[Math.Min(z0 + Block, nz - 1)]);
                var middle = solid((low + high) / 2);
                // Half the diagonal would do if every solid knew its exact distance; many estimate it.
                var far = MathF.Abs(middle) > (high - low).Length() * .85f;
                for (var z = z0; z < Math.Min(z0 + Block, nz); z++)
                for (var y = y0; y < Math.Min(y0 + Block, ny); y++)
                for (var x = x0; x < Math.Min(x0 + Block, nx); x++)
                    grid[(z * ny + y) * nx + x] = far ? middle : solid(new(xs[x], ys[y], zs[z]));
            }
        );
        return grid;
    }

    /// <summary>One point in each cell that the surface passes: the mean of where it cuts the cell's edges.</summary>
    private static List<(Vector3 Point, float Cell)> Crossings(float[] grid, int[] ids, float[] xs, float[] ys, float[] zs)
    {
        var nx = xs.Length;
        var ny = ys.Length;
        var nz = zs.Length;
        ReadOnlySpan<int> corner = [0, 1, nx, nx + 1, nx * ny, nx * ny + 1, nx * ny + nx, nx * ny + nx + 1];
        var points = new List<(Vector3, float)>();
        for (var z = 0; z < nz - 1; z++)
        for (var y = 0; y < ny - 1; y++)
        for (var x = 0; x < nx - 1; x++)
        {
            var cell = (z * ny + y) * nx + x;
            var inside = 0;
            foreach (var offset in corner)
                if (grid[cell + offset] < 0)
                    inside++;
            if (inside is 0 or 8)
                continue;
            var sum = Vector3.Zero;
            var count = 0;
            for (var edge = 0; edge < Edges.Length; edge += 2)
            {
                var a = Edges[edge];
                var b = Edges[edge + 1];
                var from = grid[cell + corner[a]];
                var to = grid[cell + corner[b]];
                if (from < 0 == to < 0)
                    continue;
                sum += Vector3.Lerp(new(a & 1, (a >> 1) & 1, a >> 2), new(b & 1, (b >> 1) & 1, b >> 2), from / (from - to));
                count++;
            }
            var size = new Vector3(xs[x + 1] - xs[x], ys[y + 1] - ys[y], zs[z + 1] - zs[z]);
            ids[cell] = points.Count;
            points.Add((new Vector3(xs[x], ys[y], zs[z]) + sum / count * size, MathF.Min(size.X, MathF.Min(size.Y, size.Z))));
        }
        return points;
    }

    private static Vertex[] Settle(Solid solid, List<(Vector3 Point, float Cell)> points)
    {
        var vertices = new Vertex[points.Count];
        Parallel.For(
            0,
            vertices.Length,
            i =>
            {
                var (point, cell) = points[i];
                // Many solids only estimate their distance, so it takes some short steps to the surface.
                for (var round = 0; round < 3; round++)
                    point -= solid.Normal(point, .0012f) * Math.Clamp(solid(point), -cell * .5f, cell * .5f) * .8f;
                vertices[i] = new Vertex(point) { Normal = solid.Normal(point) };
            }
        );
        return vertices;
    }

    private static void Connect(Mesh mesh, float[] grid, int[] ids, int nx, int ny, int nz)
    {
        var row = nx;
        var layer = nx * ny;
        for (var z = 1; z < nz - 1; z++)
        for (var y = 1; y < ny - 1; y++)
        for (var x = 1; x < nx - 1; x++)
        {
            var at = (z * ny + y) * nx + x;
            var inside = grid[at] < 0;
            if (inside != grid[at + 1] < 0)
                AddQuad(at - row - layer, at - layer, at, at - row, !inside);
            if (inside != grid[at + row] < 0)
                AddQuad(at - 1 - layer, at - 1, at, at - layer, !inside);
            if (inside != grid[at + layer] < 0)
                AddQuad(at - 1 - row, at - row, at, at - 1, !inside);
        }

        void AddQuad(int a, int b, int c, int d, bool flipped) =>
            mesh.Indices.AddRange(flipped ? [ids[a], ids[c], ids[b], ids[a], ids[d], ids[c]] : [ids[a], ids[b], ids[c], ids[a], ids[c], ids[d]]);
    }
}
