namespace Tesmira.Content;

/// <summary>
/// The skin of a head on a fixed grid, and a height map of its front. Rear head, eye part and mouth part are cut along
/// grid lines, so they always fit; features are drawn flat and laid on the height map, so none can sink in or float.
/// </summary>
internal sealed class Face
{
    private const float Chin = BodyShape.Chin;
    private const float Cell = .001f;
    private const int MapWidth = 240;
    private const int MapHeight = 320;

    // Grid lines: close together at nose and mouth, far apart on the skull.
    private static readonly float[] Rows =
    [
        .. (ReadOnlySpan<float>)[0, .55f, 1.1f, 1.7f, 2.3f, 3, 3.6f, 4.2f, 4.8f, 5.4f, 6, 6.5f, 6.9f, 7.25f, 7.55f, 7.8f, 8, 8.2f, 8.4f],
        .. (ReadOnlySpan<float>)[8.65f, 9, 9.4f, 9.8f, 10.2f, 10.6f, 11, 11.4f, 11.8f, 12.2f, 12.7f, 13.3f, 14, 15],
    ];
    private static readonly float[] Angles =
    [
        .. (ReadOnlySpan<float>)[0, .026f, .053f, .085f, .125f, .175f, .235f, .31f, .40f, .50f, .61f, .74f, .88f, 1.03f, 1.20f],
        .. (ReadOnlySpan<float>)[1.45f, 1.75f, 2.1f, 2.45f, 2.8f, MathF.PI],
    ];

    // The loops between the three parts, as grid lines.
    private const int TopLoop = 5;
    private const int MiddleLoop = 19;
    private const int SideLoop = 15;

    private readonly Vertex[,] _grid;
    private readonly float[,] _heights = new float[MapWidth + 1, MapHeight + 1];

    public Face(BodyShape body)
    {
        var shape = new HeadShape(body.Bust ? 1 : 1.03f);
        _grid = Grid(shape);
        MeasureHeights(shape);
    }

    /// <summary>The texture coordinates of a point of the face. The texture shows 24 cm from the chin up.</summary>
    public static Vector2 UvAt(float x, float y) => new(x / .24f + .5f, 1 - y / .24f);

    /// <summary>A point on the face, lifted off towards the viewer; y counts from the chin.</summary>
    public Vector3 PointAt(float x, float y, float lift)
    {
        var across = Math.Clamp((x + .12f) / Cell, 0, MapWidth - 1);
        var up = Math.Clamp((y + .03f) / Cell, 0, MapHeight - 1);
        var i = (int)across;
        var j = (int)up;
        var low = Lerp(_heights[i, j], _heights[i + 1, j], across - i);
        var high = Lerp(_heights[i, j + 1], _heights[i + 1, j + 1], across - i);
        return new(x, y + Chin, Lerp(low, high, up - j) + lift);
    }

    /// <summary>Skull and throat, behind and above the face.</summary>
    public Mesh Rearhead() => Piece(Surface.Skin, (row, column) => row < TopLoop || column >= SideLoop, _ => false);

    /// <summary>The upper face, without the triangles that touch the hole.</summary>
    public Mesh Upper(Func<Vector2, bool> hole) =>
        Piece(Surface.Face, (row, column) => row is >= TopLoop and < MiddleLoop && column < SideLoop, hole);

    public Mesh Lower() => Piece(Surface.Face, (row, column) => row >= MiddleLoop && column < SideLoop, _ => false);

    private static Vertex[,] Grid(HeadShape shape)
    {
        var half = Angles.Length - 1;
        var mesh = new Mesh();
        foreach (var row in Rows)
            for (var column = -half; column <= half; column++)
            {
                var p = shape.At(row, MathF.Sign(column) * Angles[Math.Abs(column)]);
                mesh.Vertices.Add(new Vertex(p) { Uv = p.Z > 0 ? UvAt(p.X, p.Y) : new(.001f) });
            }
        mesh.AddGrid(0, Rows.Length - 1, 2 * half);
        mesh.SmoothNormals();
        var grid = new Vertex[Rows.Length, 2 * half + 1];
        for (var i = 0; i < mesh.Vertices.Count; i++)
        {
            var row = i / (2 * half + 1);
            var vertex = mesh.Vertices[i];
            vertex.Normal = HeadShape.SoftNormal(vertex.Position, vertex.Normal);
            vertex.Shadow = SmoothStep(11, 12.4f, Rows[row]) * .9f; // below the jaw, also where that rises to the ears
            vertex.Position.Y += Chin;
            grid[row, i % (2 * half + 1)] = vertex;
        }
        return grid;
    }

    private Mesh Piece(Surface surface, Func<int, int, bool> includes, Func<Vector2, bool> hole)
    {
        var mesh = new Mesh(surface);
        var indices = new Dictionary<(int, int), int>();
        var half = Angles.Length - 1;
        for (var row = 0; row < Rows.Length - 1; row++)
        for (var column = 0; column < 2 * half; column++)
            if (includes(row, Math.Min(Math.Abs(column - half), Math.Abs(column - half + 1))))
            {
                Add((row, column), (row + 1, column), (row, column + 1));
                Add((row, column + 1), (row + 1, column), (row + 1, column + 1));
            }
        return mesh;

        void Add((int, int) a, (int, int) b, (int, int) c)
        {
            if (!Touches(PositionOf(a), PositionOf(b), PositionOf(c)))
                mesh.Indices.AddRange([IndexOf(a), IndexOf(b), IndexOf(c)]);
        }

        bool Touches(Vector3 a, Vector3 b, Vector3 c)
        {
            const int steps = 6;
            for (var i = 0; i <= steps; i++)
            for (var j = 0; j <= steps - i; j++)
            {
                var p = a + (b - a) * i / steps + (c - a) * j / steps;
                if (hole(new(MathF.Abs(p.X), p.Y - Chin)))
                    return true;
            }
            return false;
        }

        Vector3 PositionOf((int Row, int Column) at) => _grid[at.Row, at.Column].Position;

        int IndexOf((int Row, int Column) at)
        {
            if (indices.TryGetValue(at, out var index))
                return index;
            mesh.Vertices.Add(_grid[at.Row, at.Column]);
            return indices[at] = mesh.Vertices.Count - 1;
        }
    }

    /// <summary>Makes the height map from a finer grid than that of the drawn mesh.</summary>
    private void MeasureHeights(HeadShape shape)
    {
        const int rows = 150;
        const int columns = 130;
        for (var y = 0; y < rows; y++)
        for (var x = 0; x < columns; x++)
        {
            var a = At(y, x);
            var b = At(y, x + 1);
            var c = At(y + 1, x);
            var d = At(y + 1, x + 1);
            RasteriseTriangle(a, c, b);
            RasteriseTriangle(b, c, d);
        }

        Vector3 At(int y, int x) => shape.At(2 + 11f * y / rows, (x / (float)columns * 2 - 1) * 1.5f);
    }

    private void RasteriseTriangle(Vector3 p, Vector3 q, Vector3 r)
    {
        var a = InMap(p);
        var b = InMap(q);
        var c = InMap(r);
        var area = (b.Y - c.Y) * (a.X - c.X) + (c.X - b.X) * (a.Y - c.Y);
        if (MathF.Abs(area) < 1e-9f)
            return;
        var low = Vector2.Max(Vector2.Zero, Vector2.Min(a, Vector2.Min(b, c)));
        var high = Vector2.Min(new(MapWidth, MapHeight), Vector2.Max(a, Vector2.Max(b, c)) + Vector2.One);
        for (var y = (int)low.Y; y <= high.Y; y++)
        for (var x = (int)low.X; x <= high.X; x++)
        {
            var u = ((b.Y - c.Y) * (x - c.X) + (c.X - b.X) * (y - c.Y)) / area;
            var v = ((c.Y - a.Y) * (x - c.X) + (a.X - c.X) * (y - c.Y)) / area;
            if (u >= -.02f && v >= -.02f && u + v <= 1.02f)
                _heights[x, y] = MathF.Max(_heights[x, y], u * p.Z + v * q.Z + (1 - u - v) * r.Z);
        }

        static Vector2 InMap(Vector3 p) => new Vector2(p.X + .12f, p.Y + .03f) / Cell;
    }
}
