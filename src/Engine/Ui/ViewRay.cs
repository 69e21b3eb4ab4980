namespace Engine;

/// <summary>A line from the eye through a point of the picture, in the world.</summary>
internal readonly record struct ViewRay(Vector3 Origin, Vector3 Direction)
{
    /// <summary>Where it meets the plane of the element, seen from the pivot.</summary>
    public Vector2 IntersectPlaneOf(SceneObject element)
    {
        var matrix = element.WorldToLocal;
        var start = Vector3.Transform(Origin, matrix);
        var direction = Vector3.TransformNormal(Direction, matrix);
        var distance = direction.Z == 0 ? 0 : -start.Z / direction.Z;
        return new(start.X + direction.X * distance, start.Y + direction.Y * distance);
    }
}
