namespace Engine;

/// <summary>Draws a mesh that bones move. The bones may be any scene objects and may be given at any time.</summary>
public sealed class SkinnedRenderer : Renderer
{
    private Matrix4x4[] _matrices = [];

    [Authored]
    private float[] _shapeWeights = [];

    /// <summary>The last answer of <see cref="MovesWith"/>, and for what: to search all bones in each frame would take long.</summary>
    private (SceneObject? Bone, IReadOnlyList<SceneObject?> Bones, int TreeVersion, bool Moves) _movesWith = (null, [], 0, false);

    [Authored]
    public Mesh? Mesh { get; set; }

    /// <summary>The bones in the mesh's own order. A missing one leaves its vertices to <see cref="RootBone"/>.</summary>
    [Authored]
    public IReadOnlyList<SceneObject?> Bones { get; set; } = [];

    [Authored]
    public SceneObject? RootBone { get; set; }

    /// <summary>Weight of a blend shape, 0 to 100; an unknown name has weight 0, and setting it does nothing.</summary>
    public float GetBlendShape(string name) => ShapeOf(name) is var shape && shape >= 0 && shape < _shapeWeights.Length ? _shapeWeights[shape] : 0;

    public void SetBlendShape(string name, float weight)
    {
        var shape = ShapeOf(name);
        if (shape < 0)
            return;
        if (shape >= _shapeWeights.Length)
            Array.Resize(ref _shapeWeights, Mesh!.BlendShapes.Count);
        _shapeWeights[shape] = weight;
    }

    internal override bool MovesWith(SceneObject bone)
    {
        var treeVersion = App.Scene.TreeVersion;
        if (_movesWith.Bone != bone || _movesWith.Bones != Bones || _movesWith.TreeVersion != treeVersion)
            _movesWith = (bone, Bones, treeVersion, base.MovesWith(bone) || Bones.Any(own => own != null && own.IsBelow(bone)));
        return _movesWith.Moves;
    }

    internal override void Collect(DrawList list, Camera camera, Vector3 center)
    {
        if (Mesh == null)
            return;
        AddParts(
            list,
            new DrawItem(Mesh, Owner.LocalToWorld, center)
            {
                Bones = _matrices.Length > 0 ? _matrices : null,
                BlendWeights = _shapeWeights,
                Overrides = Overrides,
                Order = Order,
            }
        );
    }

    private protected override Bounds Measure()
    {
        if (Mesh == null)
            return new Bounds(Owner.Position, Owner.Position);
        Pose(Mesh);
        // A mesh with blend shapes but no skin stands where its object is.
        return _matrices.Length > 0 ? Mesh.BoneBoxes.Around(_matrices) : Boxes.Transform(Mesh.Bounds, Owner.LocalToWorld);
    }

    private int ShapeOf(string name) => Mesh == null ? -1 : Mesh.ShapeIndex(name);

    /// <summary>Updates the matrices from where the bones are now.</summary>
    private void Pose(Mesh mesh)
    {
        if (_matrices.Length != mesh.BindPoses.Length)
            _matrices = new Matrix4x4[mesh.BindPoses.Length];
        for (var i = 0; i < _matrices.Length; i++)
            if (i < Bones.Count && Bones[i] is { Alive: true } bone)
                _matrices[i] = mesh.BindPoses[i] * bone.LocalToWorld;
            else
                _matrices[i] = MatrixWithoutBone(mesh);
    }

    /// <summary>The matrix for vertices whose bone is missing.</summary>
    private Matrix4x4 MatrixWithoutBone(Mesh mesh)
    {
        if (RootBone != null)
            for (var i = 0; i < Bones.Count && i < mesh.BindPoses.Length; i++)
                if (Bones[i] == RootBone)
                    return mesh.BindPoses[i] * RootBone.LocalToWorld;
        return Owner.LocalToWorld;
    }
}
