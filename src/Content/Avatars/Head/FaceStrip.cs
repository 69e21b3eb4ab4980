namespace Tesmira.Content;

/// <summary>The two drawn points between which a strip lies, at a position along it from 0 to 1.</summary>
internal delegate (Vector2 Low, Vector2 High) StripEdges(float along);

/// <summary>
/// A feature as a strip between two curves, laid on the face. A blend shape is simply another pair of curves on the same
/// height map.
/// </summary>
internal sealed class FaceStrip(Face face)
{
    /// <summary>
    /// Makes the strip on one side of the face (1 left, -1 right, as the character sees it). The tint is computed for each
    /// position along and across it.
    /// </summary>
    public Mesh Make(
        Surface surface,
        int side,
        StripEdges edges,
        int columns,
        int rows,
        float lift,
        Func<float, float, Vector3> tint,
        Dictionary<string, StripEdges>? shapes = null
    )
    {
        var mesh = new Mesh(surface);
        for (var y = 0; y <= rows; y++)
        for (var x = 0; x <= columns; x++)
        {
            var along = (float)x / columns;
            var across = (float)y / rows;
            mesh.Vertices.Add(
                new Vertex(Place(edges, along, across, 0))
                {
                    Uv = new(along, 1 - across),
                    Tint = tint(along, across),
                    Outline = 0,
                }
            );
        }
        mesh.AddGrid(0, rows, columns, side > 0);
        foreach (var (name, shapeEdges) in shapes ?? [])
        {
            var jaw = name == FaceShapes.JawOpen ? 1 : 0;
            mesh.BlendShapes[name] =
            [
                .. mesh.Vertices.Select(
                    (vertex, i) => Place(shapeEdges, (float)(i % (columns + 1)) / columns, (float)(i / (columns + 1)) / rows, jaw) - vertex.Position
                ),
            ];
        }
        return mesh;

        Vector3 Place(StripEdges at, float along, float across, float jaw)
        {
            var (low, high) = at(along);
            return OnFace(Vector2.Lerp(low, high, across), side, lift, jaw);
        }
    }

    /// <summary>A drawn point on the face. An opening jaw carries the skin down, and the point with it.</summary>
    public Vector3 OnFace(Vector2 drawn, int side, float lift, float jaw = 0)
    {
        var drop = jaw * FaceShapes.JawDrop * JawShare(drawn.Y + jaw * .004f);
        var p = face.PointAt(drawn.X * side, drawn.Y + drop, lift + jaw * .0009f);
        return p with { Y = p.Y - drop };
    }

    /// <summary>How far the skin at this height follows the jaw, from 0 to 1.</summary>
    public static float JawShare(float y) => SmoothStep(.050f, .012f, y);
}
