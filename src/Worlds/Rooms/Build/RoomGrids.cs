/*
 * Shows where a held piece stands on its surface and whether it may stay there.
 * `RoomFurnitureMoveController` calls `Show` at pick-up and again after each step of a drag, with
 * the result of the placement check, and hides the guides by deactivating the owner when the hold
 * ends. `Show` reads the piece's current point, so the piece has to be moved first.
 */
namespace Tesmira.Worlds;

/// <summary>Two strips across the surface that cross under the piece being moved, and a red box around it where it cannot stand.</summary>
public sealed class RoomGrids : Component
{
    /// <summary>The distance from the surface, clear of rugs and the skirting.</summary>
    private const float Lift = 0.05f;

    private static readonly Color Guide = new(0.3f, 0.75f, 0.92f, 0.35f);
    private static readonly Color Taken = new(1, 0, 0, 0.45f);

    [Authored]
    private readonly Renderer _gridX;

    [Authored]
    private readonly Renderer _gridZ;

    [Authored]
    private readonly Renderer _blocked;

    public void Show(RoomFurniture furniture, bool isFree)
    {
        var point = furniture.CurrentRoomItemPoint;
        var pattern = RoomUtility.GetPlaceLocationPatternByBuildMode(furniture.Surface);
        var middle = new Vector3(0, RoomSettings.Height / 2, 0);
        var room = new Vector3(RoomSettings.GridSizeX, RoomSettings.GridSizeY, RoomSettings.GridSizeZ) * RoomSettings.GridSize;
        var isFloor = furniture.Surface == RoomCameraMode.Floor;
        var size = furniture.GetItemScale() * RoomSettings.GridSize;
        // A piece on the floor surface may stand on another piece, so its height is dropped to
        // keep the strips on the floor.
        var onSurface = isFloor ? point.Position with { Y = 0 } : point.Position;
        Lay(_gridX.Owner, Vector2.UnitX);
        Lay(_gridZ.Owner, Vector2.UnitY);
        _blocked.Owner.Position = point.Position + (isFloor ? Vector3.UnitY * size.Y / 2 : default);
        // Off the floor, only the two axes of the surface follow the piece's size, and the depth
        // is fixed.
        _blocked.Owner.LocalScale = (isFloor ? size : RoomUtility.WithEffectivePosition(new(0.5f), Flat(size), pattern)) + new Vector3(0.04f);
        Owner.Active = true;
        _blocked.Enabled = !isFree;

        Vector2 Flat(Vector3 vector) => RoomUtility.ConvertEffectivePosition(vector, pattern);

        void Lay(SceneObject strip, Vector2 along)
        {
            // `along` chooses for each axis: with the piece at (1, 2) and the middle at (0, 0),
            // `UnitX` gives (0, 2). The strip is centred in the room on one axis and level with
            // the piece on the other.
            strip.Position = RoomUtility.WithEffectivePosition(onSurface, Vector2.Lerp(Flat(onSurface), Flat(middle), along), pattern);
            strip.LocalScale = RoomUtility.WithEffectivePosition(new(Lift), Vector2.Lerp(Flat(size), Flat(room), along), pattern);
        }
    }

    protected override void OnCreate()
    {
        var guide = new ShaderValues();
        var taken = new ShaderValues();
        guide.Set("_color", Guide);
        taken.Set("_color", Taken);
        _gridX.Overrides = guide;
        _gridZ.Overrides = guide;
        _blocked.Overrides = taken;
    }
}
