/*
 * Checks how furniture is placed, piled up, saved and restored in a room. Add creates a piece,
 * registers it with the shared _room and places it, and the tests then move, turn or save it
 * through the room. Pieces are 0.25 wide unless set otherwise and snap to steps of the same size.
 * Pieces that could not be loaded are kept by the room as plain placement data and count as part
 * of it.
 */
using Tesmira.Features;

namespace Tesmira.Worlds;

public sealed class RoomTests : IDisposable
{
    private readonly TestApp _app = TestApp.Start();
    private readonly RoomPlacedFurnitureEntity _room = new();

    public void Dispose() => _app.Dispose();

    /// <summary>
    /// An axis counts only beyond 0.15 and is then rounded to steps of 0.25, so 0.6 gives 0.5 and
    /// 0.8 gives 0.75. Rounding alone would turn 0.15 into 0.25; the threshold keeps it at 0.
    /// </summary>
    [Theory]
    [InlineData(0.6f, 0, 0.5f, 0)]
    [InlineData(0.15f, 0, 0, 0)]
    [InlineData(-0.6f, 0.1f, -0.5f, 0)]
    [InlineData(0.8f, -0.8f, 0.75f, -0.75f)]
    public void A_dragged_piece_follows_in_steps_along_the_axes_that_the_finger_clearly_took(float x, float y, float toX, float toY) =>
        Assert.Equal(new Vector2(toX, toY), RoomUtility.GetClosestItemPosition(Vector2.Zero, new(x, y), 0.15f, 0.25f));

    [Fact]
    public void A_saved_position_is_restored_exactly()
    {
        // Runs through every hundredth from -5.00 to 4.99, as a conversion that cut off floats
        // instead of rounding them would be wrong for only some values.
        foreach (var hundredths in Enumerable.Range(-500, 1000))
        {
            var point = RoomItemPoint.ConvertVector3ToRoomItemPoint(
                RoomUtility.ConvertLongToVector3(hundredths, 0, 0),
                default,
                Vector3.One,
                default
            );
            Assert.Equal(hundredths, point.GetPointAsLongArray()[0]);
        }
    }

    [Fact]
    public void Pieces_pile_up_on_what_can_carry_them_and_travel_with_it()
    {
        var table = Add(0, top: 0.75f);
        var book = Add(1, top: 0.25f);
        var vase = Add(2);
        var shelf = Add(-1, top: 1);
        Assert.True(_room.MoveTo(book, Vector2.Zero));
        Assert.True(_room.MoveTo(vase, Vector2.Zero));
        // The height is 0.75 for the table plus 0.25 for the book. The parent is the table at the
        // bottom, not the book in between.
        Assert.Equal((1, table), (vase.CurrentRoomItemPoint.Position.Y, vase.ParentFurniture));

        Assert.True(_room.MoveTo(table, new(0, 2)));
        Assert.Equal(new Vector3(0, 1, 2), vase.CurrentRoomItemPoint.Position);
        // The loaded table may not go up on the shelf, and a move of the shelf to where it already
        // stands also reports false.
        Assert.False(_room.MoveTo(table, new(-1, 0)));
        Assert.False(_room.MoveTo(shelf, new(-1, 0)));

        Assert.True(_room.MoveTo(vase, new(2, 0)));
        Assert.Equal((0, null), (vase.CurrentRoomItemPoint.Position.Y, vase.ParentFurniture));
    }

    [Fact]
    public void A_piece_that_is_turned_beside_a_wall_keeps_its_corners_out_of_it()
    {
        var piece = Add(2.375f);
        piece.Turn();
        // The wall is at 2.5. After an eighth of a turn the piece reaches 0.177 from its centre
        // instead of 0.125, so it is pushed in to about 2.323.
        Assert.Equal(2.5f - 0.25f * MathF.Sqrt(0.5f), piece.CurrentRoomItemPoint.Position.X, 0.001f);
        piece.Turn();
        // At a quarter turn it fits again and returns to exactly 2.375, so the push must not
        // replace the chosen position.
        Assert.Equal(2.375f, piece.CurrentRoomItemPoint.Position.X);
    }

    [Fact]
    public void A_piece_that_is_in_the_way_finds_the_nearest_free_place_and_a_rug_lies_anywhere()
    {
        Add(0);
        var second = Add(0);
        var rug = Add<RoomFurnitureRug>(0);
        Assert.Equal(new Vector3(-0.25f, 0, 0), RoomUtility.SearchEmptyPosition(second, _room));
        Assert.Equal(Vector3.Zero, RoomUtility.SearchEmptyPosition(rug, _room));
        // The area to keep free reaches from -0.5 to 0.5. At -0.5 the rug would still overlap it,
        // so the next step, -0.75, is the first that fits.
        Assert.Equal(new Vector3(-0.75f, 0, 0), RoomUtility.SearchEmptyPosition(rug, _room, keptFree: (Vector3.Zero, Vector2.One)));
    }

    [Fact]
    public void A_piece_that_could_not_be_loaded_is_saved_again_and_no_id_is_used_twice()
    {
        var missing = new RoomFurniturePlacementModel(900, PositionX: 50, InstanceId: 2);
        _room.KeepMissing(missing);
        _room.RemoveRoomFurniture(Add(0));
        // Id 2 is passed over because the missing piece still holds it.
        Assert.Equal(3, Add(1).InstanceId);
        var saved = _room.CreateRoomFurnitureSaveEntity();
        // No slot was filled, so the first five ids come from the room itself. The placed piece
        // with its default id 0 follows, and the missing one ends the list unchanged.
        Assert.Equal([47, 45, 111, 49, 110, 0, 900], saved.Select(one => one.FurnitureId));
        Assert.Equal(missing, saved[^1]);
    }

    [Fact]
    public void Furniture_that_loads_late_appears_once_and_with_its_latest_changes()
    {
        _room.KeepMissing(new(900, PositionX: 50, InstanceId: 2));
        // The same InstanceId replaces the earlier data instead of adding a second piece.
        _room.KeepMissing(new(900, PositionX: 75, InstanceId: 2));
        Assert.Equal(1, _room.RoomFurnitureCount);
        Assert.Equal(75, _room.TakeMissing(2)?.PositionX);
        // Taking a piece also removes it, so a load that finishes twice cannot place it twice.
        Assert.Null(_room.TakeMissing(2));
    }

    [Fact]
    public void Putting_all_pieces_away_includes_those_that_have_not_loaded()
    {
        _room.KeepMissing(new(900, InstanceId: 1));
        Assert.Equal([1], _room.ForgetMissing());
        // Id 1 stays used even after its piece has been forgotten.
        Assert.Equal(2, Add(0).InstanceId);
    }

    [Fact]
    public void Furniture_that_the_next_room_shares_is_kept_so_that_nobody_falls_off_it()
    {
        Add(0, top: 0.75f);
        var seat = Add(0);
        var lamp = Add(1);
        _room.MoveTo(seat, Vector2.Zero);
        // The table is not in the list and goes. The lamp goes too, as its entry names another
        // FurnitureId. The seat stays but loses the table as its parent.
        _room.ResetAllFurniture([RoomFurnitureShareData.Of(seat), RoomFurnitureShareData.Of(lamp) with { FurnitureId = 9 }]);
        Assert.Equal([seat], _room.Furniture);
        Assert.Null(seat.ParentFurniture);
    }

    [Fact]
    public void A_wallpaper_that_could_not_be_loaded_is_saved_again_until_another_is_chosen()
    {
        _room.FillSlot(Wallpaper(47));
        // The missing wallpaper takes precedence in the saved data over the 47 that fills the
        // slot, until the next FillSlot replaces it.
        _room.KeepMissingInSlot(PlacementType.WallPaper, 53);
        Assert.Equal(53, _room.CreateRoomFurnitureSaveEntity()[0].FurnitureId);
        _room.FillSlot(Wallpaper(54));
        Assert.Equal(54, _room.CreateRoomFurnitureSaveEntity()[0].FurnitureId);

        static RoomFurnitureEnvironment Wallpaper(long id)
        {
            var wallpaper = new SceneObject("Wallpaper").Add<RoomFurnitureEnvironment>();
            wallpaper.PlacementType = PlacementType.WallPaper;
            wallpaper.FurnitureId = id;
            return wallpaper;
        }
    }

    [Theory]
    [InlineData(-1)]
    [InlineData(7)]
    public void An_unknown_mode_of_furniture_is_ignored(int mode)
    {
        var piece = Add(0);
        piece.SetMode(mode, shouldNotifyToRemote: false);
        Assert.Equal(0, piece.ConvertToRoomFurniturePlacementModel().Mode);
    }

    /// <summary>
    /// Both an object with placements and a bare list are accepted. A null piece, missing
    /// placements or text that is no JSON gives null for the whole showroom instead of an
    /// exception.
    /// </summary>
    [Theory]
    [InlineData(
        """{"placements":[{"furnitureId":1,"positionX":-25}],"initialParameter":{"cameraParameter":{"radius":2,"angle":{"x":0,"y":90}}}}""",
        1
    )]
    [InlineData(""" [{"furnitureId":1},{"furnitureId":2}] """, 2)]
    [InlineData("""{"placements":[null]}""", null)]
    [InlineData("{}", null)]
    [InlineData("no room", null)]
    public void An_incomplete_showroom_is_ignored(string json, int? pieces) =>
        Assert.Equal(pieces, RoomShowroomPlacements.Parse(RoomDebug.ConvertBigQueryJsonIfNeeded(json))?.Placements.Count);

    private RoomFurniture Add(float x, float top = 0) => Add<RoomFurniture>(x, top);

    /// <summary>
    /// Place does not look for a free spot, so two pieces added at the same x overlap; several
    /// tests rely on that. PutOnOffset is the height at which the piece carries others.
    /// </summary>
    private T Add<T>(float x, float top = 0)
        where T : RoomFurniture, new()
    {
        var piece = new SceneObject("Model", new SceneObject("Piece")).Parent!.Add<T>();
        piece.PutOnOffset = top;
        _room.AddRoomFurniture(piece);
        piece.Place(new(x, 0, 0), PlacementDirection.Up, RoomCameraMode.Floor);
        return piece;
    }
}
