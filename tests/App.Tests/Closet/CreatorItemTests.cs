/*
 * Takes one creator item through its life on the test servers: created from a base, recoloured,
 * given icons and worn. Done runs a call to its end and insists on success, while Item reloads the
 * master data by force, so that each look at the item shows what the server now holds. The steps
 * depend on their order, since editing, uploading and wearing use the id that the creation
 * returned.
 */
using Engine;

namespace Tesmira.Features;

public sealed class CreatorItemTests
{
    [Fact]
    public void A_developer_makes_an_item_edits_it_gives_it_icons_and_wears_it()
    {
        using var view = TestView.SignIn(isDebug: true);
        var server = view.Get<AvatarRepository>();
        var basis = Done(server.GetCreatorBaseAllListAsync(default)).CreatorBases.First(basis => basis.Name == "Print tee");
        var id = (int)Done(server.CreateCreatorItemAsync((int)basis.Id, "Mine", Item((int)basis.BasePartsSetId), default)).Creator.Id;

        var edited = Item(id).Clone();
        while (edited.ClosetColors.Count > 1)
            edited.DeleteColorIndex(1);
        edited.AddColorIndex();
        // One colour is left and one is added, so the count is 2 here and the value goes to the
        // second of two.
        edited.GetParam("Color1")!.SetValue("#123456", 2, edited.ClosetColors.Count);
        Done(server.UpdateCreatorItemAsync(edited, default));
        Assert.Equal(["#FFFAF4", "#123456"], Item(id).GetParam("Color1")!.Values);

        var addresses = Done(server.StartUploadCreatorItemThumbnailAsync(id, 3, default)).UploadUrls;
        // Ending the upload must fail as long as no picture has arrived, and an address that was
        // not handed out must be refused.
        Assert.False(view.App.Finish(server.EndUploadCreatorItemThumbnailAsync(id, 3, default)).Ok);
        Assert.False(view.App.Finish(server.UploadImageAsync(addresses[0].Replace(".png", "x.png"), [9], null, default)).Ok);
        Assert.All(addresses, address => Assert.True(view.App.Finish(server.UploadImageAsync(address, [1, 2, 3], null, default)).Ok));
        Done(server.EndUploadCreatorItemThumbnailAsync(id, 3, default));
        var icon = new Uri(new Uri(addresses[0]), $"/origin/parts_set_thumbnail/{Item(id).Thumbnail}.png");
        Assert.Equal([1, 2, 3], Done(new Core.HttpClient().GetBinaryAsync(icon.AbsoluteUri)));

        // Texture "0002" picks the second colour, which is why the worn part must show #123456.
        var look = ClosetUtil.GetDefaultByOriginal(Original.F001)[0] with { PartsSets = [new() { Id = id, Texture = "0002" }] };
        Assert.Contains(
            view.Get<PartsMasterService>().GetPartList(Done(server.UpdateAvatarAsync(look, default))),
            part => part.GetParam("Color1")?.GetRawValue(part.ColorIndex) == "#123456"
        );

        T Done<T>(Task<APIResponse<T>> call)
        {
            var response = view.App.Finish(call);
            Assert.True(response.Ok);
            return response.Result;
        }

        PartsSet Item(int itemId)
        {
            view.App.Finish(view.Get<PartsMasterService>().LoadMasterData(force: true));
            return view.Get<PartsMasterService>().FindPartsSetById(itemId)!;
        }
    }
}
