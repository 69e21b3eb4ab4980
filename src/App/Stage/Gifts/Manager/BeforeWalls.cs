namespace Tesmira.Features;

/// <summary>
/// Hangs gifts behind the owner in a room. The camera may look down on an owner who sits, and there is a wall or a shelf behind them. What hangs there is
/// seen above them all the same: it comes nearer to the camera, and is so much smaller that it looks as large.
/// </summary>
public static class BeforeWalls
{
    /// <summary>Above the feet of an owner who stands.</summary>
    private const float ChestHeight = 1.04f;

    /// <summary>This and the next: how far behind the owner's chest their hair ends, and a scroll hangs.</summary>
    private const float BodyDepth = 0.15f;
    private const float NearestBehind = 2.05f;

    /// <summary>Which part of the way from the owner to a wall it goes.</summary>
    private const float PartOfWay = 0.9f;

    private const uint Obstacles = 1u << LayerValue.MultiGameLayer | 1u << LayerValue.WorldStageLayer;

    public static void Hang(SceneObject anchor, Vector3 eye, Vector3 chest)
    {
        var rotation = Rotations.Look(eye - chest, Vector3.UnitY);
        var feet = chest - Vector3.Transform(ChestHeight * Vector3.UnitY, rotation);
        var distance = Vector3.Distance(eye, chest);
        var pastOwner = (distance + BodyDepth) / (distance + NearestBehind);
        var scale = GiftAnchor.Behind.Min(point => FreeWay(eye, feet + Vector3.Transform(point, rotation), pastOwner));
        anchor.Position = Vector3.Lerp(eye, feet, scale);
        anchor.Rotation = rotation;
        anchor.LocalScale = new(scale);
    }

    /// <summary>Which part of the way from the eye to the goal is free, beyond the part that leads past the owner: the camera may look in through a wall.</summary>
    private static float FreeWay(Vector3 eye, Vector3 goal, float pastOwner)
    {
        var start = Vector3.Lerp(eye, goal, pastOwner);
        var way = goal - start;
        var isFree = !App.Physics.Cast(new(start, Vector3.Normalize(way)), out var hit, way.Length(), Obstacles);
        return isFree ? 1 : pastOwner + (1 - pastOwner) * PartOfWay * hit.Distance / way.Length();
    }
}
