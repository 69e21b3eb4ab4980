/*
 * Two RoomSaves of one user start from the same empty room and save in turn, over shared servers.
 * The first fails to save a chair, the second saves a pouf, and the first then begins again from
 * the new server state. Its next save must add the chair without losing the pouf.
 */
namespace Tesmira.Features;

public class RoomSavesTests
{
    private const int Chair = 3;
    private const int Pouf = 4;

    [Fact]
    public void A_room_that_could_not_be_saved_keeps_what_another_program_has_saved_since()
    {
        using var view = TestView.SignIn();
        var furniture = view.Get<RoomFurnitureMasterService>();
        view.App.Finish(furniture.FetchAsync(forceFetch: false, default));
        var empty = ReadInventory();
        var mine = MakeProgram();
        var other = MakeProgram();

        view.Servers.Command("fault placements/update=500");
        Assert.False(view.App.Finish(mine.SaveDraftAsync(RoomWith(Chair))));
        view.Servers.Command("well");
        Assert.True(view.App.Finish(other.SaveAsync(RoomWith(Pouf))));

        // The room is opened again, and shows what isn't saved yet.
        mine.Begin(empty.CurrentRoomId, ReadInventory().PlacementList);
        Assert.True(view.App.Finish(mine.SaveAsync(RoomWith(Chair))));
        Assert.Equal([Chair, Pouf], ReadInventory().PlacementList.Select(static piece => piece.FurnitureId));

        RoomFurnitureInventory ReadInventory() => view.App.Finish(furniture.GetMyInventoryAsync(default)).Result;

        RoomSaves MakeProgram()
        {
            var saves = new RoomSaves(view.Get<RoomRepository>(), furniture, view.Get<ErrorHandler>());
            saves.Begin(empty.CurrentRoomId, empty.PlacementList);
            return saves;
        }

        // Both pieces carry instance id 1, so the chair and the pouf also compete for one id when
        // they are joined.
        RoomSave RoomWith(int furnitureId) => new(empty.CurrentRoomId, [new(furnitureId, InstanceId: 1)], MediaId: 0);
    }
}
