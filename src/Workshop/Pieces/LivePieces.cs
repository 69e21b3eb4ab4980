/*
 * Takes a streamer through a live, from its preparation to its end, and tries gifts, games and
 * worlds read from tables. Apart from the preparation, each piece first goes live through the
 * bench, then opens the place it is about and hands what follows to steps. Games and worlds share
 * one method; the id of the table row decides in which list a row appears and whether the checks
 * for worlds follow.
 */
namespace Tesmira.Workshop;

/// <summary>Going live, and what a streamer sees.</summary>
internal static class LivePieces
{
    [Piece("Live/Before it begins", Window = WindowType.LivePrepare)]
    private static async Task Prepare(Bench bench)
    {
        await bench.DoAsync("tap ButtonLive", "see LiveTitleField");
        bench.Step("tap LiveTopicButton", "tap Topic2", "tap RestrictButton", "tap AgeToggle", "tap PlateCloseButton");
        // The first Escape closes only the guests' sheet. The start button must be back before the
        // second, which leaves the preparation for Home.
        bench.Step("tap CollabButton", "see GuestsLimit", "key Escape", "gone GuestsLimit", "see LiveStartButton", "key Escape", "window Home 15");
    }

    [Piece("Live/On air", Window = WindowType.Live)]
    private static async Task OnAir(Bench bench)
    {
        await bench.GoLiveAsync();
        bench.Step(
            "servers comment Hana Finally!! been waiting",
            "text Comments Finally",
            "tap ExtraButton",
            "see SettingButton",
            "key Escape",
            "gone SettingButton"
        );
    }

    /// <summary>Whatever people write is drawn, and an answer can be typed.</summary>
    [Piece("Live/Greetings")]
    private static async Task Greetings(Bench bench)
    {
        await bench.GoLiveAsync();
        // The comments are sent one after the other, each awaited. The step below looks for the
        // Thai words of the third.
        foreach (
            var words in (string[])
                ["こんにちは！ 今日もよろしくね 🐰", "Family picture: 👨‍👩‍👧‍👦 and a flag 🇯🇵", "长江 · 한국어 · ภาษาไทย", "はじめまして 👋🏽"]
        )
            await bench.DoAsync("servers comment Hana " + words);
        bench.Step("text Comments ภาษาไทย", "tap CommentInputField", "type Hello everybody ☀️", "key Enter", "text Comments Hello everybody ☀️");
    }

    [Piece("Live/Settings on air")]
    private static async Task Settings(Bench bench)
    {
        await bench.GoLiveAsync();
        await bench.DoAsync("tap ExtraButton", "tap SettingButton");
        // The toggle is tapped twice, so it ends as it began and the piece can be played again
        // with the same result.
        bench.Step("tap StreamSettingButton", "tap TextToSpeechToggle", "tap TextToSpeechToggle", "tap Slider", "text MicBoostItem 3");
        bench.Step("tap CommentSizeButton", "tap CommentSizeSlider", "key Escape", "text CommentSizeButton Normal", "tap PlateBackButton");
        // Each round opens the graphics page anew and has to close it again, since the next begins
        // from the list of settings. The first taps ToggleLow and Toggle30FPS and expects "Low"
        // and "30fps" on the buttons; the second leaves High and 60 behind.
        foreach (var (quality, rate) in ((string, int)[])[("Low", 30), ("High", 60)])
        {
            bench.Step("tap GraphicSettingButton", "tap GraphicQualityButton", "tap Toggle" + quality, "tap PlateBackButton");
            bench.Step("text GraphicQualityButton " + quality, "tap TargetFrameRateButton", $"tap Toggle{rate}FPS", "tap PlateBackButton");
            bench.Step($"text TargetFrameRateButton {rate}fps", "key Escape", "gone GraphicQualityButton");
        }
        bench.Step("tap WorldSettingButton", "tap NamePlateToggle", "tap NamePlateToggle", "tap Slider", "text VolumeItem 50%");
        // One Escape goes back to the page with the title field, the next closes the plate.
        // Waiting for the field in between keeps the second from coming too early.
        bench.Step("key Escape", "see EditTitleInputField", "key Escape", "gone Plate");
    }

    [Piece("Live/A new title")]
    private static async Task Title(Bench bench)
    {
        await bench.GoLiveAsync();
        await bench.DoAsync("tap ExtraButton", "tap SettingButton", "tap EditTitleInputField", "type !!");
        bench.EndSetup();
        // Nothing confirms the typed title but closing the plate, after which the live has to show
        // it.
        bench.Step("tap PlateCloseButton", "text Title !!");
    }

    /// <summary>If the hat was saved last time, this tap takes it off, so there is always something to save.</summary>
    [Piece("Live/Changing clothes")]
    private static async Task Clothes(Bench bench)
    {
        await bench.GoLiveAsync();
        await bench.DoAsync("tap ExtraButton", "tap ClosetButton", "tap OkButton", "category AccessoryHat", "tap AH0003_F001_Cap");
        bench.Step("tap SaveButton", "window Live 15", "see ExtraButton");
    }

    [Piece("Live/Drawing clothes")]
    private static async Task Drawing(Bench bench)
    {
        await bench.GoLiveAsync();
        // Skips the first-time notice that viewers see the draw.
        bench.Get<Preference>().SetBool(PreferenceKey.IsShowedLiveGachaAttention, true);
        // The coins come first, since the draw in the step is paid with them.
        await bench.DoAsync("servers coins 3000", "tap ExtraButton", "tap GachaButton", "scroll-to Gacha-star-stage", "tap Gacha-star-stage");
        bench.Step(
            "tap CoinDrawButton",
            "tap OkButton",
            "see TapField",
            "tap TapArea",
            "see CloseResultButton",
            "tap CloseResultButton",
            "see ExtraButton"
        );
    }

    [Piece("Live/Choosing a game")]
    private static async Task GameList(Bench bench)
    {
        await bench.GoLiveAsync();
        await bench.DoAsync("tap ExtraButton", "tap LiveGameButton", "see PlayGame2");
        // The first Escape closes the list of games, the second brings up a question, and the
        // third dismisses it without a tap on OkButton.
        bench.Step("key Escape", "gone PlayGame2", "key Escape", "see OkButton", "key Escape", "gone OkButton");
    }

    [Piece("Live/The end")]
    private static async Task End(Bench bench)
    {
        await bench.GoLiveAsync();
        await bench.DoAsync("tap CloseButton");
        // OkButton answers the question that CloseButton brought up in the setup. Only then does
        // the page with DoneButton appear.
        bench.Step("tap OkButton", "see DoneButton", "key Escape", "gone DoneButton");
    }

    /// <summary>Every gift in a live, as a viewer sends it.</summary>
    [Piece("Gifts/*", Each = nameof(AllGifts))]
    private static async Task Gift(Bench bench, TableRow gift)
    {
        await bench.GoLiveAsync();
        // The id is filled up with zeros to seven digits: 12 gives Gift0000012.prefab.xml.
        bench.Source = $"content/bundled/Prefabs/Gift/Gift{gift.Id:0000000}.prefab.xml";
        // Its value is read inside the step, when the gift is sent, so a number changed in between
        // counts. The format rounds it to a whole one.
        var amount = bench.Number("How many", 1, 1, 10);
        // Some wait until the streamer has chosen who wears them.
        bench.Step("Send", () => bench.DoAsync($"servers gift ben {gift.Id} {amount.Value:0}", "wait 4"));
    }

    private static IEnumerable<TableRow> AllGifts => TableRow.ReadAll("gifts");

    /// <summary>The games and worlds that one streamer can open alone.</summary>
    [Piece("Games/*", Each = nameof(AllGames))]
    [Piece("Worlds/*", Each = nameof(AllWorlds))]
    private static async Task Game(Bench bench, TableRow game)
    {
        await bench.GoLiveAsync();
        await bench.PlayAsync(game.Id);
        // For a game the piece ends here, with the game open and no steps. What follows holds for
        // worlds only.
        if (!IsWorld(game))
            return;
        // The room in which the live has begun has an owner, too.
        var games = bench.Get<MultiGameService>();
        var cover = bench.Get<LoadingManager>();
        // All three must hold at once: the live names this world, the service is active, and the
        // loading cover is done. Until then the members checked below could still be those of the
        // first room.
        await bench.WaitForAsync(() => games.LiveGame?.GameId == game.Id && games.IsActive.CurrentValue && !cover.Loading.CurrentValue);
        await bench.DoAsync("members Owner", "see CloseButton");
        // Escape doesn't end it without asking.
        bench.Step("key Escape", "see OkButton", "key Escape", "gone OkButton", "members Owner");
    }

    /// <summary>
    /// Ids below 100, without the web game and without fishing, which is left to FishingPieces.
    /// </summary>
    private static IEnumerable<TableRow> AllGames =>
        TableRow.ReadAll("live-games").Where(static game => !IsWorld(game) && game.Id is not (PortraitPuzzle or FishingPieces.Game));

    private static IEnumerable<TableRow> AllWorlds => TableRow.ReadAll("live-games").Where(static game => IsWorld(game) && game.Id != MyRoom);

    /// <summary>A web game, which this host does not show.</summary>
    private const int PortraitPuzzle = 3;

    /// <summary>Lives begin in the room, so none can switch to it. It has a piece of its own.</summary>
    private const int MyRoom = 102;

    /// <summary>
    /// The tables have no other mark for it here: 99 would be a game, 100 is a world. Both lists
    /// depend on this, so a row appears in one of them at most.
    /// </summary>
    private static bool IsWorld(TableRow game) => game.Id >= 100;
}
