namespace Tesmira.Worlds;

/// <summary>Eighths of a turn about the vertical axis. A piece that faces <see cref="Up"/> looks along +Z.</summary>
public enum PlacementDirection
{
    Up,
    UpRight,
    Right,
    DownRight,
    Down,
    DownLeft,
    Left,
    UpLeft,
}

/// <summary>Where a piece stands, without its random offset.</summary>
/// <param name="Scale">Its size in cells when it faces <see cref="PlacementDirection.Up"/>. On a wall, Z is its height.</param>
public readonly record struct RoomItemPoint(
    Vector3 Position,
    PlacementDirection CurrentPlacementDirection,
    Vector3 Scale,
    RoomCameraMode PlacedRoomCameraMode
)
{
    public const int RotateAngle = 45;

    private const int Directions = 8;

    /// <summary>A piece that stands diagonally covers this part of its size. Its corners reach further, and may touch its neighbours.</summary>
    private const float DiagonalScale = 0.8509035f;

    public float CurrentRotateAngle => (int)CurrentPlacementDirection * RotateAngle;

    /// <summary>Its size along the room's axes, up to the corners of a piece that stands diagonally.</summary>
    public Vector3 TurnedScale
    {
        get
        {
            var diagonal = (Scale.X + Scale.Z) * MathF.Sqrt(0.5f);
            return ((int)CurrentPlacementDirection % 4) switch
            {
                0 => Scale,
                2 => new(Scale.Z, Scale.Y, Scale.X),
                _ => new(diagonal, Scale.Y, diagonal),
            };
        }
    }

    public static RoomItemPoint ConvertVector3ToRoomItemPoint(
        Vector3 position,
        PlacementDirection placementDirection,
        Vector3 itemScale,
        RoomCameraMode placeMode
    ) => new(Vector3.Round(position * 10000) / 10000, placementDirection, itemScale, placeMode);

    public static PlacementDirection DirectionOf(float angleY) =>
        (PlacementDirection)((int)MathF.Round((angleY % 360 + 360) % 360 / RotateAngle) % Directions);

    /// <summary>In hundredths of a metre. The nudge keeps 0.53, which a float holds as 0.52999…, from creeping down with every save.</summary>
    public long[] GetPointAsLongArray() =>
        [
            .. new[] { Position.X, Position.Y, Position.Z }.Select(static metres =>
                (long)(metres * RoomSettings.PositionCoefficient + MathF.CopySign(0.001f, metres))
            ),
        ];

    public Vector2 GetPointAsVector2() =>
        RoomUtility.ConvertEffectivePosition(Position, RoomUtility.GetPlaceLocationPatternByBuildMode(PlacedRoomCameraMode));

    public Rect GetSelfCameraPlaneRect() => GetCameraPlaneRect(GetPointAsVector2());

    /// <summary>Its footprint if it stood at that point of its surface.</summary>
    public Rect GetCameraPlaneRect(Vector2 pos)
    {
        var along = new Vector2(Scale.X, Scale.Z);
        var across = new Vector2(Scale.Z, Scale.X);
        var (center, cells) = PlacedRoomCameraMode switch
        {
            RoomCameraMode.FrontWall => (pos, along),
            RoomCameraMode.LeftWall or RoomCameraMode.RightWall => (new(pos.Y, pos.X), along),
            RoomCameraMode.Floor => (
                pos,
                ((int)CurrentPlacementDirection % 4) switch
                {
                    0 => along,
                    2 => across,
                    _ => across * DiagonalScale,
                }
            ),
            _ => (Vector2.Zero, Vector2.Zero),
        };
        var size = cells * RoomSettings.GridSize;
        return new(center.X - size.X / 2, center.Y - size.Y / 2, size.X, size.Y);
    }

    /// <summary>Footprints that only touch do not overlap.</summary>
    public bool IsIncludePosition(Rect target)
    {
        var footprint = GetSelfCameraPlaneRect();
        return Vector2.LessThanAll(footprint.Min, target.Max) && Vector2.LessThanAll(target.Min, footprint.Max);
    }
}
