namespace Tesmira.Avatars;

/// <summary>A position and a rotation in the world.</summary>
public sealed record TransformData(Vector3 Position, Quaternion Rotation)
{
    public TransformData(SceneObject sceneObject)
        : this(sceneObject.Position, sceneObject.Rotation) { }
}
