/*
 * Photographs catalogue items in a signed-in test view, judges the icons by their pixels and then
 * searches the scene for characters or preview cameras that were left over. PhotosOf has to run
 * before ItemOf, because it loads the catalogue that ItemOf searches. The tests hand a capture to
 * Finish, or let some time pass, before they look at its outcome.
 */
using Engine;

namespace Tesmira.Features;

public sealed class ClosetIconPhotoTests
{
    [Theory]
    [InlineData("To0005_F001 Sh0001_M001 Ha0004_F001 AH0002_F001 AG0001_F001 AE0002_F001 Na0002_F001")]
    [InlineData("DC0001_F001 DM0003_F001 BD0002_M001 DT0001_F001 CC0002_F001 Bg0004 Fl0002")]
    public void Every_kind_of_item_gets_an_icon_and_its_photo_leaves_no_objects_behind(string codes)
    {
        using var view = TestView.SignIn();
        var photos = PhotosOf(view);
        foreach (var item in codes.Split(' ').Select(code => ItemOf(view, code)))
        {
            // The result is keyed by colour number, so the one colour requested here is read back
            // as "0001".
            var icon = view.App.Finish(photos.TakeClosetIconAsync(item, [ClosetIconPhotoService.GetAllSelectColor(item)[0]], default))!["0001"][0];
            var content = ClosetIconImage.Of(icon).Trim();
            Assert.Equal((256, 256), (icon.Width, icon.Height));
            // The longer side of the trimmed picture must reach a quarter of the 256 pixels, and
            // may exceed the item's own scale ratio by 3 pixels at most.
            Assert.InRange(Math.Max(content.Width, content.Height), 64, 256 * ClosetIconPhotoService.GetThumbnailScaleRatio(item) + 3);
        }
        view.App.Seconds(0.1f);
        Assert.Null(App.Scene.Get<CharacterView>(inactiveToo: true));
    }

    [Theory]
    [InlineData("Ha0001_F001", 1, 128, 70)]
    [InlineData("DC0001_F001", 3, 1, 1)]
    [InlineData("DM0003_F001", 1, 1, 1)]
    public void Icons_show_hair_without_a_head_and_a_cheek_decal_on_three_faces(string code, int count, int emptyX, int emptyY)
    {
        using var view = TestView.SignIn();
        var photos = PhotosOf(view);
        var item = ItemOf(view, code);
        var icons = view.App.Finish(photos.TakeClosetIconAsync(item, [ClosetIconPhotoService.GetAllSelectColor(item)[0]], default))!["0001"];
        Assert.Equal(count, icons.Count);
        // W is the opacity. For the hair, the point (128, 70) has to stay empty, which it would
        // not if the head were drawn too.
        Assert.All(icons, icon => Assert.Equal(0, ClosetIconImage.Of(icon)[emptyX, emptyY].W));
        Assert.All(icons, icon => Assert.Equal(1, ClosetIconImage.Of(icon)[128, 200].W, 0.01f));
        // Comparing the raw pixels proves that the three decal icons are different pictures, not
        // one repeated.
        Assert.Equal(count, icons.DistinctBy(static icon => Convert.ToBase64String(icon.Pixels)).Count());
    }

    [Theory]
    [InlineData("Ha0001_F001")]
    [InlineData("Wi0001_F001")]
    public void Icons_show_hair_and_wigs_in_grey(string code)
    {
        using var view = TestView.SignIn();
        var photos = PhotosOf(view);
        var item = ItemOf(view, code);
        var icons = view.App.Finish(photos.TakeClosetIconAsync(item, [ClosetIconPhotoService.GetAllSelectColor(item)[0]], default))!["0001"];
        var icon = ClosetIconImage.Of(icons[0]);
        // Samples x from 64 to 191 on one row and keeps the opaque texels, since edges and
        // background would distort the average.
        var middle = Enumerable.Range(64, 128).Select(x => icon[x, 170]).Where(static texel => texel.W == 1).ToList();
        Assert.NotEmpty(middle);
        // In a grey, red and blue are nearly equal, so their mean difference must stay within
        // 0.08.
        Assert.Equal(0, middle.Average(static texel => Math.Abs(texel.X - texel.Z)), 0.08f);
    }

    [Fact]
    public void A_second_preview_replaces_the_first_and_a_cancelled_capture_removes_it()
    {
        using var view = TestView.SignIn();
        var photos = PhotosOf(view);
        var hat = ItemOf(view, "AH0002_F001");
        var shoes = ItemOf(view, "Sh0001_F001");
        view.App.Finish(photos.TransitionPreviewIfNeeded(hat, default));
        view.App.Finish(photos.TransitionPreviewIfNeeded(shoes, default));
        view.App.Seconds(0.1f);
        Assert.Single(App.Scene.GetAll<ClosetIconPhotoPreviewCameraMover>());
        // The shoes are on show now, so they can't be previewed again, while the hat that they
        // replaced can.
        Assert.Equal((true, false), (photos.CanPhotoPreview(hat), photos.CanPhotoPreview(shoes)));

        var run = photos.TakeClosetIconAsync(shoes, ClosetIconPhotoService.GetAllSelectColor(shoes), new CancellationToken(canceled: true));
        view.App.Seconds(0.1f);
        Assert.True(run.IsCanceled);
        Assert.Null(App.Scene.Get<CharacterView>(inactiveToo: true));
    }

    private static PartsSet ItemOf(TestView view, string code) =>
        view.Get<PartsMasterService>().Master!.PartsSets.First(set => set.CodeName.StartsWith(code));

    private static ClosetIconPhotoService PhotosOf(TestView view)
    {
        view.App.Finish(view.Get<PartsMasterService>().LoadMasterData(force: true));
        return new(view.Get<CharacterViewFactory>(), view.Get<PartsMasterService>(), new ClosetTextureIcons(null!, null!));
    }
}
