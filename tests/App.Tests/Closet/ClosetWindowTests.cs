/*
 * Operates the closet window as a finger would, with taps, long presses and swipes, and compares
 * what it shows with the closet service behind it. Open signs in, stores the category that the
 * window is to start with and pushes the window; Hold performs a long press on a named object.
 * Tests that reach an editor first select an item and tap its button, then wait some frames until
 * the sliders exist. Effects that take time, such as saving or drawing an icon, are awaited before
 * the check.
 */
using Engine;

namespace Tesmira.Features;

public sealed class ClosetWindowTests
{
    [Fact]
    public void A_long_press_copies_the_sizes_and_only_a_paste_that_changes_them_is_an_edit()
    {
        using var view = Open(PartsSetCategory.Original, out var closet);
        var isDirty = view.Get<ClosetStatus>().IsPartsSetDirty;
        Hold(view, "TallSmall");
        // The first value is the height and the second the bust size, both as fractions of 255: B2
        // is 178, about 0.7, and 7F is 127, about 0.5.
        Assert.Equal("#0000B2#00007F", App.Input.Clipboard);

        // Text without sizes has to be ignored and must not mark the look as edited.
        App.Input.Clipboard = "no sizes at all";
        Hold(view, "TallBig");
        Assert.False(isDirty.Value);

        App.Input.Clipboard = "#0000FF#000000";
        Hold(view, "TallBig");
        // FF is 255 and gives 1, while 00 gives 0.
        Assert.Equal((1f, 0f, true), (closet.SelectedTall.CurrentValue, closet.SelectedBustSize.CurrentValue, isDirty.Value));
    }

    [Fact]
    public void The_gauge_shows_how_far_a_size_is_from_the_default()
    {
        using var view = Open(PartsSetCategory.Original, out _);
        var tall = App.Scene.Find("TallSlider")!;
        var slider = tall.GetBelow<Slider>()!;
        slider.Value = 1;
        // Setting the same value again must not move the gauge any further.
        slider.Value = 1; // a finger that goes on past the end

        var gauge = tall.FindDeep("FillRect")!.Rect;
        // The gauge is filled from the default height of 0.7 up to the current value of 1, not
        // from the left end.
        Assert.Equal((0.7f, 1f), (gauge.AnchorMin.X, gauge.AnchorMax.X));
    }

    [Fact]
    public void The_editor_opens_without_changing_the_hair_and_gives_pasted_colours_to_the_brows_too()
    {
        const string pasted = "#112233#445566#778899";
        using var view = Open(PartsSetCategory.Hair, out var closet);
        view.App.Tap("Rainbow");
        view.App.Frames(2);
        Hold(view, "Toggle1");
        // The copied values are the hair's mixed colour, so opening the editor has not replaced it
        // with one from the palette.
        Assert.Equal("#bcabf2#5b46b0#f1e8ff", App.Input.Clipboard);
        Assert.False(view.Get<ClosetStatus>().IsPartsSetDirty.Value);

        App.Input.Clipboard = pasted;
        Hold(view, "Toggle2");

        var colors = closet.SelectedTextures.CurrentValue.Where(texture => texture.Category is PartsSetCategory.Hair or PartsSetCategory.Eyebrows);
        // Two entries are expected, one for the hair and one for the brows, both with the pasted
        // values.
        Assert.Equal([pasted, pasted], colors.Select(texture => texture.Texture.GetCombinedHexColors()));
    }

    [Fact]
    public void A_hat_keeps_its_size_while_another_is_worn_and_the_size_slider_snaps_to_its_middle()
    {
        using var view = Open(PartsSetCategory.AccessoryHat, out var closet);
        // Leaves out the blank entry, hats not owned and those for the other body, so that the
        // hats picked by index can really be worn.
        var hats = closet
            .PartsSets.CurrentValue!.Where(set =>
                set is { CategoryEnum: PartsSetCategory.AccessoryHat, IsBlank: false, Acquired: true, OriginalType: Original.F001 }
            )
            .ToList();
        var window = App.Scene.Get<ClosetPresenter>()!;
        window.SelectPartsSetOnTable(hats[1]);
        view.App.Seconds(0.5f);
        view.App.Tap("MagicStickButton");
        view.App.Frames(2);
        var size = App.Scene.Find("scale")!.Require<Slider>();

        // Moves away from the middle first. The 0 that follows for a value of 3 is then due to
        // snapping and not to a slider that was never moved.
        size.Value = 30;
        size.Value = 3;
        Assert.Equal(0, WornScale());
        size.Value = 60;
        view.App.Tap("AdjusterCancelButton");
        window.SelectPartsSetOnTable(hats[2]);
        // The second hat starts at its own size of 0 instead of taking over the 60 of the first.
        Assert.Equal(0, WornScale());
        window.SelectPartsSetOnTable(hats[1]);
        Assert.Equal(60, WornScale());

        // Reads the size from the avatar on the stage rather than from the slider, for the item
        // that was selected last.
        float WornScale() =>
            App
                .Scene.Get<LocalAvatarSource>()!
                .GetLatestSelectedParts()
                .Parts!.First(part => part.PartsSetId == closet.LastSelectedPartsSet!.Id)
                .AdjustedTransform!.Scale;
    }

    [Fact]
    public void Reset_restores_the_saved_size_of_a_hat()
    {
        using var view = Open(PartsSetCategory.AccessoryHat, out var closet);
        var hat = closet
            .PartsSets.CurrentValue!.Where(set =>
                set is { CategoryEnum: PartsSetCategory.AccessoryHat, IsBlank: false, Acquired: true, OriginalType: Original.F001 }
            )
            .ElementAt(1);
        App.Scene.Get<ClosetPresenter>()!.SelectPartsSetOnTable(hat);
        view.App.Seconds(0.5f);
        // Saves the hat while its size is still 0; this is the value that the reset has to bring
        // back.
        Assert.NotNull(view.App.Finish(closet.SaveAllAvatars(CancellationToken.None)));
        closet.BackupAllAvatar(); // as the next opening does
        view.App.Tap("MagicStickButton");
        view.App.Frames(2);
        App.Scene.Find("scale")!.Require<Slider>().Value = 60;
        view.App.Tap("AdjusterCancelButton");

        closet.RestoreCurrentAvatar(); // what "Reset" does
        view.App.Seconds(1.5f); // the button refuses a second click within a second
        // Opens the editor anew, so that the slider is read as it is set up from the restored
        // look.
        view.App.Tap("MagicStickButton");
        view.App.Frames(2);
        Assert.Equal(0, App.Scene.Find("scale")!.Require<Slider>().Value);
    }

    [Fact]
    public void A_closet_that_opens_with_the_view_shows_the_latest_saved_look()
    {
        using var view = Open(PartsSetCategory.Tops, out var closet);
        App.Scene.Get<ClosetPresenter>()!.SelectPartsSetOnTable(closet.PartsSets.CurrentValue!.First(set => set.CodeName.StartsWith("To0005_F001")));
        // Closes the view while the top To0005 is worn but not saved.
        view.Router.GoToVantorCloseState(startFromDownload: false);
        view.App.Frames(2);
        // Selects look 1 on the servers past the closet, which therefore can't know of it until it
        // loads again.
        Assert.True(view.App.Finish(view.Get<AvatarRepository>().SelectAvatarAsync(1, CancellationToken.None)).Ok); // on another device

        view.Router.MarkAsOpen();
        view.Router.ResetToAfterAvatar(WindowType.Closet);
        // The parts sets are null until the closet has loaded, and reading the selection earlier
        // would say nothing.
        view.App.Finish(App.Frame.Until(() => closet.PartsSets.CurrentValue is not null));
        // This top belongs to look 1, so neither the unsaved To0005 nor the look from before is
        // shown.
        Assert.Contains(closet.SelectedPartsSets.CurrentValue, set => set.CodeName.StartsWith("To0007_M001"));
    }

    [Fact]
    public void A_worn_item_offers_the_colours_of_a_new_catalogue()
    {
        using var view = Open(PartsSetCategory.Tops, out var closet);
        var masters = view.Get<PartsMasterService>();
        var prize = masters.FindPartsSetById(5329)!;
        closet.SelectPartsSet(prize);
        Assert.False(prize.IsAvailableColorIndex(1));

        // Loads a new catalogue while the closet still wears an item from the old one.
        view.App.Finish(masters.LoadMasterData(force: true));
        // The servers' colour "2" counts from 1 and is index 1 here.
        masters.Master!.ApplyUserAcquiredStatus([new UserItem { PartsSetId = prize.Id, ColorId = "2" }]);
        closet.ReNotifySelectedPartsSetsAndTextures();
        // Finds the item again by id in the closet's selection, because the variable still refers
        // to the old catalogue's item.
        Assert.True(closet.SelectedPartsSets.CurrentValue.First(set => set.Id == prize.Id).IsAvailableColorIndex(1));
    }

    [Fact]
    public void The_icon_of_a_worn_item_shows_its_colour()
    {
        using var view = Open(PartsSetCategory.Tops, out var closet);
        var worn = closet.SelectedPartsSets.CurrentValue.First(set => set.CategoryEnum == PartsSetCategory.Tops);
        var icon = AppDriver.FindVisible(worn.CodeName).Find("Icon")!.Require<Image>();
        // Waits for the first picture, since otherwise its arrival could pass for the change of
        // colour.
        view.App.Finish(App.Frame.Until(() => icon.Sprite != null));
        var first = icon.Sprite;
        view.App.Tap("color2");
        view.App.Finish(App.Frame.Until(() => icon.Sprite != null && icon.Sprite != first), withinSeconds: 20);
    }

    [Fact]
    public void A_swipe_shows_the_next_page_before_it_turns()
    {
        using var view = Open(PartsSetCategory.Tops, out _);
        var middle = AppDriver.FindVisible("TopsTab").Rect.OnScreen().Center;

        view.App.Finish(AppDriver.HoldAsync(middle));
        // Drags 100 to the left and keeps the finger down, so the neighbouring page must have its
        // items before the swipe is complete.
        view.App.Finish(AppDriver.MoveAsync(middle - new Vector2(100, 0), 0.2f));

        Assert.NotEmpty(App.Scene.Find("BottomsTab")!.GetAllBelow<ClosetItemView>());
        // Ends the touch that was begun above.
        view.App.Finish(AppDriver.LetGoAsync());
    }

    /// <summary>
    /// The category must be stored before the window is pushed, because it decides which page
    /// opens. The caller disposes of the view.
    /// </summary>
    private static TestView Open(PartsSetCategory category, out ClosetService closet)
    {
        var view = TestView.SignIn();
        new SceneObject("Camera").Add<Camera>().Main = true;
        view.Get<Preference>().SetString(PreferenceKey.LastSelectedCategory, $"{category}");
        view.App.Finish(view.Router.ResetAvatar().FirstAsync());
        view.Router.Push(WindowType.Closet);
        view.App.Seconds(0.5f);
        closet = view.Get<ClosetService>();
        return view;
    }

    private static void Hold(TestView view, string name)
    {
        var area = AppDriver.FindVisible(name).Rect.OnScreen();
        view.App.Finish(AppDriver.HoldAsync(area.Min + area.Size / 2));
        // Stays down for 1.2 seconds, long enough to count as a long press instead of a tap.
        view.App.Seconds(1.2f);
        view.App.Finish(AppDriver.LetGoAsync());
    }
}
