/*
 * Builds an engine mesh from the primitives of one mesh in the file. Read first collects the
 * distinct sets of points with PointsOf, which gives each set its range in the joined arrays. Only
 * then can Make join the attributes and blend shapes, as their arrays need the final _count.
 * ReadTriangles shifts the indices of each part into its range, for the full mesh and for the
 * coarser levels, and Apply comes last. A reader keeps the state of a single mesh, so Read makes a
 * new one each time.
 */
namespace Engine;

/// <summary>
/// Makes one mesh of all parts of a model's mesh. Parts that share their points in the file share them here too.
/// </summary>
internal sealed class ModelMeshReader
{
    private const int Triangles = 4;
    private const int Strip = 5;
    private const int Fan = 6;

    private readonly ModelBuffers _buffers;
    private readonly List<Points> _points = [];
    /// <summary>
    /// The sum of the counts in _points, and so also the start of the next set.
    /// </summary>
    private int _count;

    private ModelMeshReader(ModelBuffers buffers) => _buffers = buffers;

    /// <summary>Points of the file, and where they begin in the mesh.</summary>
    private sealed record Points(ModelPrimitive Source, string Key, int Start, int Count);

    public static Mesh Read(Model model, int index)
    {
        var source = model.Json.Meshes[index];
        var reader = new ModelMeshReader(model.Buffers);
        var points = source.Primitives.ConvertAll(reader.PointsOf);
        var mesh = reader.Make(source);
        mesh.Name = source.Name ?? $"Mesh{index}";
        mesh.Parts.AddRange(source.Primitives.Zip(points, (part, filePoints) => reader.ReadTriangles(part, filePoints, part.Indices)));
        // The part with the most levels decides; DefaultIfEmpty gives 0 for a mesh without parts,
        // where Max alone would throw.
        var levels = source.Primitives.Select(part => part.Extras?.CoarseLevels.Length ?? 0).DefaultIfEmpty().Max();
        for (var level = 0; level < levels; level++)
            mesh.CoarseLevels.Add([
                .. source.Primitives.Zip(points, (part, filePoints) => reader.ReadTriangles(part, filePoints, CoarseIndicesOf(part, level))),
            ]);
        // The first node that shows this mesh with a skin decides the bind poses.
        if (model.Json.Nodes.Find(node => node.Mesh == index && node.Skin != null) is { Skin: { } skin })
            mesh.BindPoses = model.BindPosesOf(skin);
        mesh.Apply();
        return mesh;
    }

    private Points PointsOf(ModelPrimitive part)
    {
        // Sorting makes the key independent of the order in the JSON. The targets belong to it
        // because parts with equal attributes but different blend shapes need points of their own.
        var key = string.Join(" | ", (part.Targets ?? []).Prepend(part.Attributes).Select(Sorted));
        if (_points.Find(points => points.Key == key) is { } known)
            return known;
        // A part without positions asks for accessor -1, which is refused as an error in the file.
        // Sets of 24 and 8 points start at 0 and 24 and make 32 together.
        var points = new Points(part, key, _count, _buffers.CountOf(part.Attributes.GetValueOrDefault("POSITION", -1)));
        _points.Add(points);
        _count = checked(_count + points.Count);
        return points;

        static string Sorted(Dictionary<string, int> accessors) => string.Join(' ', accessors.OrderBy(pair => pair.Key, StringComparer.Ordinal));
    }

    /// <summary>A part with fewer levels than others keeps its last one.</summary>
    private static int? CoarseIndicesOf(ModelPrimitive part, int level) =>
        part.Extras is { CoarseLevels: { Length: > 0 } levels } ? levels[Math.Min(level, levels.Length - 1)] : part.Indices;

    private Mesh Make(ModelMesh source)
    {
        // Joined joints and weights are either empty or cover all points, so the zip pairs them
        // point by point, and gives nothing if one of them is missing.
        var mesh = new Mesh
        {
            Positions = Join("POSITION", _buffers.Vectors3, Mirror.Point),
            Normals = Join("NORMAL", _buffers.Vectors3, Mirror.Point),
            Tangents = Join("TANGENT", _buffers.Vectors4, Mirror.Tangent),
            Uvs = Join("TEXCOORD_0", _buffers.Vectors2, Mirror.Uv),
            Uvs2 = Join("TEXCOORD_1", _buffers.Vectors2, Mirror.Uv),
            Colors = Join("COLOR_0", _buffers.Colors, color => color),
            Weights = [.. Join("JOINTS_0", _buffers.Vectors4, bones => bones).Zip(Join("WEIGHTS_0", _buffers.Vectors4, weights => weights), Weight)],
        };
        // Parts may have different numbers of shapes; JoinShape leaves zeros for those with fewer.
        // A shape without a name is called by its index.
        var shapes = _points.Select(points => points.Source.Targets?.Count ?? 0).DefaultIfEmpty().Max();
        for (var i = 0; i < shapes; i++)
            mesh.BlendShapes.Add(
                new Mesh.BlendShape(source.Extras?.TargetNames?.ElementAtOrDefault(i) ?? $"{i}", JoinShape(i, "POSITION"), JoinShape(i, "NORMAL"))
            );
        return mesh;
    }

    private T[] Join<T>(string attribute, Func<int, T[]> read, Func<T, T> mirror) => Join(part => part.Attributes, attribute, read, mirror);

    private Vector3[] JoinShape(int shape, string attribute) =>
        Join(part => part.Targets?.ElementAtOrDefault(shape), attribute, _buffers.Vectors3, Mirror.Point);

    /// <summary>The values of all points. Where only some have any, the others have zeros; where none has, there is no list.</summary>
    private T[] Join<T>(Func<ModelPrimitive, Dictionary<string, int>?> accessorsOf, string attribute, Func<int, T[]> read, Func<T, T> mirror)
    {
        T[] all = [];
        foreach (var points in _points)
        {
            if (accessorsOf(points.Source)?.TryGetValue(attribute, out var accessor) != true)
                continue;
            var values = read(accessor);
            // Every attribute must cover exactly the points of its set, or the ranges in the
            // joined array would not line up.
            if (values.Length != points.Count)
                throw new InvalidDataException($"A mesh has {points.Count} points, but {attribute} for {values.Length}.");
            // Reading made this array anew, so it can be changed in place.
            for (var i = 0; i < values.Length; i++)
                values[i] = mirror(values[i]);
            // Most meshes have all their points in one place.
            if (values.Length == _count)
                return values;
            // Made at the first set that has the attribute, so that an attribute found nowhere
            // gives an empty array.
            if (all.Length == 0)
                all = new T[_count];
            values.CopyTo(all, points.Start);
        }
        return all;
    }

    /// <summary>Where a weight is 0, files may name any bone.</summary>
    private static BoneWeight Weight(Vector4 bones, Vector4 weights)
    {
        return new BoneWeight(Bone(0), Bone(1), Bone(2), Bone(3), weights);

        int Bone(int i) => weights[i] == 0 ? 0 : (int)bones[i];
    }

    /// <summary>Reads a part's triangles, none for lines and points. Their fronts are counter-clockwise in files, clockwise in the engine.</summary>
    private int[] ReadTriangles(ModelPrimitive part, Points filePoints, int? indices)
    {
        // Without indices, the points are taken in order.
        var points = indices is { } accessor ? _buffers.Integers(accessor) : [.. Enumerable.Range(0, filePoints.Count)];
        // The cast turns a negative index into a huge one, so one comparison covers both ends.
        if (points.Any(point => (uint)point >= filePoints.Count))
            throw new InvalidDataException("A triangle names a point that its mesh does not have.");
        // Comes after the check, which is about the part's own range.
        for (var i = 0; i < points.Length; i++)
            points[i] += filePoints.Start;
        // Five points in a strip or fan make 3 triangles; fewer than three make none.
        var trianglesInRow = Math.Max(0, points.Length - 2);
        // Left-over indices of plain triangles are dropped, so 7 become 6. In a strip, triangle 0
        // takes points 0, 1, 2 and triangle 1 takes 1, 3, 2, which keeps both facing the same way.
        return Mirror.Triangles(
            (part.Mode ?? Triangles) switch
            {
                Triangles => points[..(points.Length / 3 * 3)],
                // Every second triangle of a strip goes round the other way.
                Strip => [.. Enumerable.Range(0, trianglesInRow).SelectMany(i => new[] { points[i], points[i + 1 + i % 2], points[i + 2 - i % 2] })],
                Fan => [.. Enumerable.Range(1, trianglesInRow).SelectMany(i => new[] { points[0], points[i], points[i + 1] })],
                _ => [],
            }
        );
    }
}
