namespace Engine;

/// <summary>For each bone of a mesh, the bounding box of the vertices that it moves, at rest.</summary>
internal sealed class BoneBoxes
{
    private readonly (Vector3 Center, Vector3 Reach, bool Used)[] _boxes;

    public BoneBoxes(Mesh mesh)
    {
        var boxes = new Bounds?[mesh.BindPoses.Length];
        for (var i = 0; i < mesh.Weights.Length; i++)
        {
            var weight = mesh.Weights[i];
            Reach(weight.Bone0, weight.Weights.X, mesh.Positions[i]);
            Reach(weight.Bone1, weight.Weights.Y, mesh.Positions[i]);
            Reach(weight.Bone2, weight.Weights.Z, mesh.Positions[i]);
            Reach(weight.Bone3, weight.Weights.W, mesh.Positions[i]);
        }
        _boxes = [.. boxes.Select(box => box is { } used ? (used.Center, used.Size / 2, true) : default)];

        void Reach(int bone, float weight, Vector3 position)
        {
            if (weight <= 0 || bone >= boxes.Length)
                return;
            var box = new Bounds(position, position);
            boxes[bone] = boxes[bone]?.With(box) ?? box;
        }
    }

    /// <summary>The box around the whole mesh, given each bone's matrix from the mesh at rest to the world.</summary>
    public Bounds Around(ReadOnlySpan<Matrix4x4> bones)
    {
        var min = new Vector3(float.MaxValue);
        var max = new Vector3(float.MinValue);
        for (var i = 0; i < _boxes.Length; i++)
        {
            if (!_boxes[i].Used)
                continue;
            var (center, reach) = Boxes.Transform(_boxes[i].Center, _boxes[i].Reach, bones[i]);
            min = Vector3.Min(min, center - reach);
            max = Vector3.Max(max, center + reach);
        }
        return min.X <= max.X ? new Bounds(min, max) : default;
    }
}
