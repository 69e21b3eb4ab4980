namespace Tesmira.Avatars;

/// <summary>A place in the world.</summary>
public sealed record TransformData(Vector3 Position, Quaternion Rotation)
{
    public TransformData(SceneObject source)
        : this(source.Position, source.Rotation) { }
}
