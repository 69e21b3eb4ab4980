namespace Tesmira.Features;

/// <summary>
/// The slots for stands are behind the avatar, in mid-air. This gift moves its pieces in front, where they can be seen: on a small cloud of their own, at
/// the height of the gift table. In a room it stands on the floor, as large as such a thing is.
/// </summary>
public sealed class StandAsideGift : GiftBehaviour
{
    /// <summary>In front of the avatars, and still in the camera's view.</summary>
    private static readonly Vector3 CloudPlace = new(0.38f, 0, 0.15f);
    private const float SizeOnCloud = 0.7f;

    /// <summary>The first place on the floor: beside the avatar, and in front of the furniture along the wall.</summary>
    private static readonly Vector3 FloorPlace = new(0.62f, 0, -1);
    private const float FloorDistanceFactor = 1.2f;
    private const float FloorDepthFactor = 0.5f;
    private const float SizeOnFloor = 1.8f;

    /// <summary>Of the gift's origin above the stage.</summary>
    [Authored]
    private readonly float _height;

    /// <summary>One of the pieces. A room has a floor instead.</summary>
    [Authored]
    private readonly SceneObject _cloud;

    [Authored]
    private readonly List<SceneObject> _pieces = [];

    private Vector3[] _restPositions = [];

    protected override bool SetUp()
    {
        _restPositions = [.. _pieces.Select(static piece => piece.LocalPosition)];
        Place();
        return true;
    }

    protected override void OnUpdate()
    {
        if (_restPositions.Length > 0)
            Place();
    }

    private void Place()
    {
        var slot = Owner.LocalPosition;
        var side = slot.X > 0 ? 1 : -1;
        var (goal, size) = Gift.IsInRoom ? (OnFloor(slot), SizeOnFloor) : (OnCloud(slot), SizeOnCloud);
        _cloud.Active = !Gift.IsInRoom;
        Owner.LocalScale = new Vector3(size);
        foreach (var (index, piece) in _pieces.Index())
            piece.LocalPosition = _restPositions[index] + (goal with { X = side * goal.X } - slot) / size;
    }

    /// <summary>The position on the cloud, to which the gift sinks as to its slot. Several stand close together, with more rows behind.</summary>
    private Vector3 OnCloud(Vector3 slot)
    {
        var rest = GiftGroupStandUtil.GetEndPosition(Gift.SpawnPositionStatus, isRoom: false);
        return CloudPlace + new Vector3(-0.4f * Math.Abs(rest.X), _height + slot.Y - rest.Y, 0.15f * (rest.Z + 1));
    }

    /// <summary>The same for the floor of a room.</summary>
    private Vector3 OnFloor(Vector3 slot)
    {
        var first = GiftGroupStandUtil.GetEndPosition(0, isRoom: true);
        var rest = GiftGroupStandUtil.GetEndPosition(Gift.SpawnPositionStatus, isRoom: true);
        var foot = SizeOnFloor * _restPositions.Min(static position => position.Y);
        return FloorPlace + new Vector3(FloorDistanceFactor * Math.Abs(rest.X), slot.Y - rest.Y - foot, FloorDepthFactor * (rest.Z - first.Z));
    }
}
