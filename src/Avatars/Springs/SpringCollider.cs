namespace Tesmira.Avatars;

/// <summary>A ball, or a capsule along its bone, that keeps swinging bones from entering the body.</summary>
public sealed class SpringCollider(SceneObject bone, Vector3 position, float radius, float length)
{
    public SceneObject Bone => bone;
    public float Radius { get; set; } = radius;

    /// <summary>Where the collider begins, in the bone's space. A capsule extends along -X.</summary>
    internal Vector3 Position => position;
    internal float Length => length;

    /// <summary>Pushes a point out if it is closer to the surface than the distance.</summary>
    public Vector3 PushOut(Vector3 point, float distance)
    {
        if (!bone.Alive)
            return point;
        var toWorld = bone.LocalToWorld;
        var from = Vector3.Transform(position, toWorld);
        var to = Vector3.Transform(position - new Vector3(length, 0, 0), toWorld);
        var along = to - from;
        var part = length == 0 ? 0 : Math.Clamp(Vector3.Dot(point - from, along) / along.LengthSquared(), 0, 1);
        var away = point - (from + along * part);
        var room = (Radius * bone.Scale.X) + distance;
        var currentDistance = away.Length();
        return currentDistance >= room || currentDistance < 1e-6f ? point : point + away * (room / currentDistance - 1);
    }
}
