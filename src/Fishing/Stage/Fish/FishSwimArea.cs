namespace Tesmira.Fishing;

/// <summary>A part of the water in which fish swim.</summary>
public sealed record FishSwimArea(Vector3 Position, float Radius)
{
    public enum DirectionType
    {
        None,
        Left,
        Right,
        Down,
    }

    /// <summary>The minimum x and z, then the maximum x and z, of a box on the water.</summary>
    public static Vector4 GetFishSwimAreaRect(SceneObject target)
    {
        var min = target.Position - target.LocalScale / 2;
        var max = target.Position + target.LocalScale / 2;
        return new(min.X, min.Z, max.X, max.Z);
    }

    /// <summary>A random position on that edge of the outer rectangle.</summary>
    public static Vector3 GetEdgePosition(DirectionType directionType, FishSwimAreaRect areaRect, float fishDepth)
    {
        var area = areaRect.OutArea;
        return directionType is DirectionType.Left or DirectionType.Right
            ? new(directionType == DirectionType.Left ? area.X : area.Z, fishDepth, App.Random.Range(area.Y, area.W))
            : new(App.Random.Range(area.X, area.Z), fishDepth, area.Y);
    }

    public sealed record FishSwimAreaRect(Vector4 InArea, Vector4 OutArea);
}
