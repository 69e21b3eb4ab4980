using System.Runtime.InteropServices;

namespace Tesmira.Avatars;

/// <summary>
/// Lays out the triangles of one material in a baked texture. Textured ones keep their arrangement. The others have
/// their colours in their vertices, which VRM programs ignore: each gets a small cell above the textured ones, shared by all that look alike.
/// </summary>
internal sealed class UvLayout
{
    private const int Cell = 8;
    private const int Margin = 4;
    private const int MaxTextureSize = 2048;

    /// <summary>Where the corners of a triangle lie in its cell.</summary>
    private static readonly Vector2[] InCell = [new(1, 1), new(Cell - 1, 1), new(1, Cell - 1)];

    private readonly Mesh _mesh;
    private readonly List<(int Vertex, Vector2 Texel)> _flatCorners = [];

    /// <param name="textureSize">Texels for each unit of the texture coordinates; null when the material has no texture.</param>
    public UvLayout(Mesh mesh, int[] corners, Vector2? textureSize)
    {
        _mesh = mesh;
        Texels = new Vector2[corners.Length];
        var triangles = Enumerable
            .Range(0, corners.Length / 3)
            .Select(triangle => triangle * 3)
            .ToLookup(first => textureSize != null && HasArea(corners, first));
        var texturedSize = triangles[true].Any() ? PlaceTexturedTriangles(corners, triangles[true], textureSize!.Value) : default;
        PlaceCells(corners, triangles[false], texturedSize, textureSize != null);
    }

    public int Width { get; private set; }
    public int Height { get; private set; }

    /// <summary>The position of each corner in the baked texture.</summary>
    public Vector2[] Texels { get; }

    /// <summary>The triangles laid flat over a render target, with all that a shader reads of their vertices.</summary>
    public Mesh Flatten()
    {
        var corners = Enumerable.Range(0, _flatCorners.Count).ToArray();
        for (var i = 0; i < corners.Length; i += 3)
        {
            var along = _flatCorners[i + 1].Texel - _flatCorners[i].Texel;
            var across = _flatCorners[i + 2].Texel - _flatCorners[i].Texel;
            if (along.X * across.Y > along.Y * across.X)
            {
                corners[i + 1] = i + 2;
                corners[i + 2] = i + 1;
            }
        }
        var size = new Vector2(Width, Height);
        var flat = new Mesh
        {
            Positions = [.. _flatCorners.Select(corner => new Vector3(corner.Texel / size * 2 - Vector2.One, 0))],
            Normals = [.. _flatCorners.Select(_ => -Vector3.UnitZ)],
            Uvs = [.. _flatCorners.Select(corner => _mesh.Uvs.ElementAtOrDefault(corner.Vertex))],
            Uvs2 = [.. _flatCorners.Select(corner => _mesh.Uvs2.ElementAtOrDefault(corner.Vertex))],
            Colors = [.. _flatCorners.Select(corner => ColorOf(corner.Vertex))],
        };
        flat.Parts.Add(corners);
        return flat;
    }

    private bool HasArea(int[] corners, int first) =>
        _mesh.Uvs.Length > 0
        && (_mesh.Uvs[corners[first]] != _mesh.Uvs[corners[first + 1]] || _mesh.Uvs[corners[first]] != _mesh.Uvs[corners[first + 2]]);

    private Color ColorOf(int vertex) => _mesh.Colors.Length > 0 ? _mesh.Colors[vertex] : Color.White;

    /// <summary>Takes only the part of the texture that is used, and returns its size.</summary>
    private Vector2 PlaceTexturedTriangles(int[] corners, IEnumerable<int> triangles, Vector2 scale)
    {
        var used = triangles.SelectMany(first => Enumerable.Range(first, 3)).ToArray();
        var uvs = Array.ConvertAll(used, corner => _mesh.Uvs[corners[corner]]);
        var low = uvs.Aggregate(Vector2.Min);
        var high = uvs.Aggregate(Vector2.Max);
        scale = Vector2.Min(scale, new Vector2(MaxTextureSize - 2 * Margin) / (high - low));
        foreach (var (corner, uv) in used.Zip(uvs))
            Texels[corner] = (uv - low) * scale + new Vector2(Margin);
        foreach (var first in triangles)
            DrawIfThin(corners, first);
        _flatCorners.AddRange(used.Select(corner => (corners[corner], Texels[corner])));
        return (high - low) * scale + new Vector2(2 * Margin);
    }

    /// <summary>Stripes are mapped along a mere line, and such a triangle covers no texel. Its edges are drawn as bands, below all else.</summary>
    private void DrawIfThin(int[] corners, int first)
    {
        var along = Texels[first + 1] - Texels[first];
        var across = Texels[first + 2] - Texels[first];
        if (Math.Abs(along.X * across.Y - along.Y * across.X) > 0.01f)
            return;
        for (var k = 0; k < 3; k++)
        {
            var from = first + k;
            var to = first + (k + 1) % 3;
            if (Texels[from] == Texels[to])
                continue;
            var direction = Vector2.Normalize(Texels[to] - Texels[from]);
            var aside = new Vector2(-direction.Y, direction.X);
            foreach (var (corner, side) in (ReadOnlySpan<(int, int)>)[(from, -1), (from, 1), (to, 1), (from, -1), (to, 1), (to, -1)])
                _flatCorners.Add((corners[corner], Texels[corner] + aside * side));
        }
    }

    private void PlaceCells(int[] corners, IEnumerable<int> triangles, Vector2 texturedSize, bool hasTexture)
    {
        var cells = new Dictionary<(Look, Look, Look), List<int>>();
        foreach (var first in triangles)
        {
            ref var alike = ref CollectionsMarshal.GetValueRefOrAddDefault(cells, (LookOf(first), LookOf(first + 1), LookOf(first + 2)), out _);
            alike ??= [];
            alike.Add(first);
        }
        var columns = Math.Max(WholeCells(texturedSize.X), (int)Math.Ceiling(Math.Sqrt(cells.Count)));
        var firstRow = WholeCells(texturedSize.Y);
        Width = columns * Cell;
        Height = (firstRow + (cells.Count + columns - 1) / columns) * Cell;
        foreach (var (index, ((a, b, c), members)) in cells.Index())
        {
            var origin = new Vector2(index % columns, firstRow + index / columns) * Cell;
            for (var k = 0; k < 3; k++)
            {
                _flatCorners.Add((corners[members[0] + k], origin + InCell[k]));
                // Triangles of one colour share a point, and so go on sharing their vertices.
                foreach (var first in members)
                    Texels[first + k] = origin + (a == b && b == c ? new Vector2(3) : InCell[k]);
            }
        }

        Look LookOf(int corner)
        {
            var vertex = corners[corner];
            var color = ColorOf(corners[corner]);
            return new Look(
                Vector3.Round(new Vector3(color.R, color.G, color.B) * 64),
                Vector3.Round(new Vector3(_mesh.Uvs2.ElementAtOrDefault(vertex) * 16, color.A * 4)),
                hasTexture ? _mesh.Uvs.ElementAtOrDefault(vertex) : default
            );
        }

        static int WholeCells(float texels) => (int)MathF.Ceiling(texels / Cell);
    }

    /// <summary>What decides the colour of a vertex, in steps that the eye does not tell apart.</summary>
    private readonly record struct Look(Vector3 Tint, Vector3 ShadowAndOutline, Vector2 Uv);
}
