namespace Tesmira.Avatars;

/// <summary>How far a part can be resized, moved and turned by the user.</summary>
public sealed class AdjustTransformParameter : DataAsset
{
    private SceneObject? _pivot;
    private Vector3 _initialLocalPosition;
    private Vector3 _initialLocalAngles;

    [Authored]
    public float ScaleMin { get; private set; } = 0.1f;

    [Authored]
    public float ScaleMax { get; private set; } = 2;

    [Authored]
    public Vector3 PositionMin { get; private set; } = new(-1);

    [Authored]
    public Vector3 PositionMax { get; private set; } = new(1);

    [Authored]
    public Vector3 RotationMin { get; private set; } = new(-180);

    [Authored]
    public Vector3 RotationMax { get; private set; } = new(180);

    /// <summary>Finds what it moves: the pivot of the part, named after it.</summary>
    public void Init(SceneObject view)
    {
        // An M001 part may share the model of F001, in which the pivot is named after that.
        _pivot = view.Find(view.Name + "_Pivot") ?? view.Find(view.Name.Replace("_M001_", "_F001_") + "_Pivot");
        if (_pivot != null)
        {
            _initialLocalPosition = _pivot.LocalPosition;
            _initialLocalAngles = _pivot.LocalAngles;
        }
    }

    public void Apply(Part targetPart)
    {
        if (_pivot == null || targetPart.AdjustedTransform is not { } adjusted)
            return;
        _pivot.LocalScale = new Vector3(ClosetAdjusterUtil.TransformRemap(adjusted.Scale, ScaleMin, 1, ScaleMax));
        _pivot.LocalPosition =
            _initialLocalPosition + Remap(new(adjusted.PositionX, adjusted.PositionY, adjusted.PositionZ), PositionMin, PositionMax);
        _pivot.LocalAngles = _initialLocalAngles + Remap(new(adjusted.RotationX, adjusted.RotationY, adjusted.RotationZ), RotationMin, RotationMax);
    }

    private static Vector3 Remap(Vector3 value, Vector3 min, Vector3 max) =>
        new(
            ClosetAdjusterUtil.TransformRemap(value.X, min.X, 0, max.X),
            ClosetAdjusterUtil.TransformRemap(value.Y, min.Y, 0, max.Y),
            ClosetAdjusterUtil.TransformRemap(value.Z, min.Z, 0, max.Z)
        );
}
