namespace Engine;

/// <summary>The line of sight through a point on the screen, in world space.</summary>
internal readonly record struct ViewRay(Vector3 Origin, Vector3 Direction)
{
    /// <summary>
    /// Whether the element's plane lies ahead. In the world, it may also be behind the camera, or hidden by a scale of zero: then every point would be in it.
    /// </summary>
    public bool Reaches(SceneObject element)
    {
        if (element.WorldToLocal == default)
            return false;
        var normal = element.Forward;
        return Vector3.Dot(normal, element.Position - Origin) * Vector3.Dot(normal, Direction) >= 0;
    }

    /// <summary>The point where the ray meets the element's plane, relative to the element's pivot.</summary>
    public Vector2 IntersectPlaneOf(SceneObject element)
    {
        var matrix = element.WorldToLocal;
        var start = Vector3.Transform(Origin, matrix);
        var direction = Vector3.TransformNormal(Direction, matrix);
        var distance = direction.Z == 0 ? 0 : -start.Z / direction.Z;
        return new(start.X + direction.X * distance, start.Y + direction.Y * distance);
    }
}
