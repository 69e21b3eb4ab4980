namespace Tesmira.Worlds;

/// <summary>A piece on the room's grid. Its first child is its model, which turns, and carries what stands on it.</summary>
public class RoomFurniture : RoomFurnitureBase
{
    private readonly List<RoomFurniture> _putOnFurnitureList = [];

    /// <summary>Where it stood before it was turned, and where the turn has moved it.</summary>
    private (Vector3 Before, Vector3 After)? _avoidedWall;

    /// <summary>In cells of 0.25 m. A piece for a wall has its height as both Y and Z.</summary>
    [Authored]
    private readonly Vector3 _itemScale = Vector3.One;

    /// <summary>The range of a random offset from the surface, which keeps overlapping flat pieces from flickering.</summary>
    [Authored]
    private readonly Vector2 _placeYRandomOffset = new(-0.01f, 0.01f);

    [Authored]
    private readonly bool _disableFixRandomSeed;

    [Authored]
    private readonly bool _saveFurnitureMode = true;

    /// <summary>The height at which other pieces stand on it; 0 when none can.</summary>
    [Authored]
    public float PutOnOffset { get; set; }

    /// <summary>The highest surface that it may be put on.</summary>
    [Authored]
    public float StackableMaxY { get; set; } = RoomSettings.StackableMaxY;

    /// <summary>Unique in the room; 0 until it is registered.</summary>
    public int InstanceId { get; set; }
    public RoomFurniture? ParentFurniture { get; private set; }

    /// <summary>0 for none. Set even before the parent has loaded, and kept after it is gone, for saves after the room has closed.</summary>
    public int ParentInstanceId { get; private set; }
    public RoomItemPoint CurrentRoomItemPoint { get; private set; }

    /// <summary>How many metres it is lifted, with everything that stands on it, while a finger holds it.</summary>
    public float Lift
    {
        get;
        set
        {
            Owner.Position += Vector3.UnitY * (value - field);
            field = value;
            foreach (var child in _putOnFurnitureList)
                child.Lift = value;
        }
    }

    public IReadOnlyList<RoomFurniture> PutOnFurnitureList => _putOnFurnitureList;
    public SceneObject Model => Owner.Children[0];

    /// <summary>Whether a member holds it. Its mode names them and isn't saved: they may be gone when the room opens again.</summary>
    public bool IsHeld => !_saveFurnitureMode && Mode != 0;
    public RoomCameraMode Surface => CurrentRoomItemPoint.PlacedRoomCameraMode;

    public Vector3 GetItemScale() => CurrentRoomItemPoint.TurnedScale;

    /// <summary>Moves it, together with what stands on it.</summary>
    public void Place(Vector3 position, PlacementDirection direction, RoomCameraMode surface)
    {
        var before = CurrentRoomItemPoint;
        CurrentRoomItemPoint = RoomItemPoint.ConvertVector3ToRoomItemPoint(position, direction, _itemScale, surface);
        ShowAtPoint();
        var turn = CurrentRoomItemPoint.CurrentRotateAngle - before.CurrentRotateAngle;
        foreach (var child in _putOnFurnitureList)
        {
            var point = child.CurrentRoomItemPoint;
            var arm = Vector3.Transform(point.Position - before.Position, Rotations.FromAngles(0, turn, 0));
            child.Place(CurrentRoomItemPoint.Position + arm, RoomItemPoint.DirectionOf(point.CurrentRotateAngle + turn), surface);
        }
    }

    public void MoveTo(Vector3 position) => Place(position, CurrentRoomItemPoint.CurrentPlacementDirection, Surface);

    /// <summary>Turns it by an eighth. Where its corners would go into a wall, it moves away from there, and back as soon as it fits again.</summary>
    public void Turn()
    {
        var position = CurrentRoomItemPoint.Position;
        var wanted = _avoidedWall is var (before, after) && after == position ? before : position;
        Place(wanted, RoomItemPoint.DirectionOf(CurrentRoomItemPoint.CurrentRotateAngle + RoomItemPoint.RotateAngle), Surface);
        var inside = RoomUtility.ClampTargetPosition(CurrentRoomItemPoint.GetPointAsVector2(), Surface, GetItemScale());
        MoveTo(RoomUtility.WithEffectivePosition(wanted, inside, RoomUtility.GetPlaceLocationPatternByBuildMode(Surface)));
        _avoidedWall = (wanted, CurrentRoomItemPoint.Position);
    }

    /// <summary>Attaches it to another piece, with which it then moves; null detaches it. Its position doesn't change.</summary>
    /// <param name="awaitedId">Of a parent that is still loading.</param>
    public void SetParentFurniture(RoomFurniture? parent, int awaitedId = 0)
    {
        if (ParentFurniture != null)
            ParentFurniture._putOnFurnitureList.Remove(this);
        ParentFurniture = parent;
        ParentInstanceId = parent != null ? parent.InstanceId : awaitedId;
        if (parent != null)
            parent._putOnFurnitureList.Add(this);
    }

    public RoomFurniturePlacementModel ConvertToRoomFurniturePlacementModel() =>
        RoomFurnitureShareData.Of(this).ToPlacement() with
        {
            Mode = IsHeld ? 0 : Mode,
        };

    private void ShowAtPoint()
    {
        var random = _disableFixRandomSeed ? App.Random : new SeededRandom(InstanceId);
        var clearance = random.Range(_placeYRandomOffset.X, _placeYRandomOffset.Y);
        Owner.Position = CurrentRoomItemPoint.Position + RoomUtility.AxisOf(Surface) * clearance + Vector3.UnitY * Lift;
        Model.LocalAngles = new(0, CurrentRoomItemPoint.CurrentRotateAngle, 0);
    }
}

/// <summary>Lies under everything: it blocks nothing, and nothing blocks it.</summary>
public sealed class RoomFurnitureRug : RoomFurniture;
