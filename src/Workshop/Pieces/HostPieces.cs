namespace Tesmira.Workshop;

/// <summary>The host's pages, and what it shows over the view.</summary>
internal static class HostPieces
{
    [Piece("Host/Coins")]
    private static async Task Coins(Bench bench)
    {
        await bench.DoAsync("tap ButtonBack", "tap CoinButton");
        bench.Step("see Balance", "tap SmallPack", "key Escape", "gone Balance");
    }

    /// <summary>Entries of the front page, and what shows that their page is open.</summary>
    private static readonly Dictionary<string, string> Pages = new()
    {
        ["DirectPlayLiveGameEntry"] = "PlayGame2",
        ["GachaEntry"] = "HistoryButton",
        ["PhotosEntry"] = "Pictures",
        ["SettingsEntry"] = "Languages",
        ["TalkEntry"] = "StartTalkButton",
        ["TrackingEntry"] = "CameraRow",
    };

    private static IEnumerable<string> Entries => Pages.Keys;

    [Piece("Host/*", Each = nameof(Entries))]
    private static async Task Page(Bench bench, string entry)
    {
        await bench.DoAsync("tap ButtonBack", "scroll-to " + entry, "tap " + entry);
        bench.Step("see " + Pages[entry], "key Escape", "gone " + Pages[entry]);
    }

    [Piece("Host/Purchases")]
    private static async Task Purchases(Bench bench)
    {
        await bench.DoAsync("tap ButtonGacha", "tap HistoryButton");
        bench.Step("text Title Purchases", "key Escape", "see HistoryButton");
    }

    /// <summary>The settings may still be open when a window opens. Another language then must not bring the front page back over it.</summary>
    [Piece("Host/Another language")]
    private static async Task Language(Bench bench)
    {
        await bench.DoAsync("tap ButtonBack", "scroll-to SettingsEntry", "tap SettingsEntry", "see Languages", "launch Closet", "window Closet 60");
        await bench.DoAsync("tap ja", "tap en");
        bench.Step("key Escape", "gone Languages", "tap ClosetCancelButton", "window None 15");
    }

    /// <summary>Who doesn't want to be heard can still listen.</summary>
    [Piece("Host/A muted talk")]
    private static async Task Muted(Bench bench)
    {
        HostApp.Current.Settings.MayListen = false;
        // Who has chosen to stay muted isn't asked again until the program's next start.
        var isAsked = !HostApp.Current.Get<MicrophoneQuestion>().IsAnswered;
        await bench.DoAsync("tap ButtonBack", "scroll-to TalkEntry", "tap TalkEntry", "tap StartTalkButton");
        if (isAsked)
            bench.Step("text SubText microphone", "tap CancelButton");
        bench.Step("cells Lila:muted");
    }

    /// <summary>What the badges of the overlay lead to.</summary>
    [Piece("Host/Standing")]
    private static async Task Standing(Bench bench)
    {
        await bench.GoLiveAsync();
        bench.Step("tap RankInfo", "text Rows Today's score", "tap BackButton", "tap MissionButton", "see BackButton", "key Escape", "gone Rows");
        bench.Step("tap StreamerInfoPanel", "text Rows Age limit", "key Escape", "gone Rows");
    }

    /// <summary>What the menu of a live leads to.</summary>
    [Piece("Host/Sheets on air")]
    private static async Task Sheets(Bench bench)
    {
        await bench.GoLiveAsync();
        // Brings up the first-time notice that viewers see the gacha.
        bench.Get<Preference>().SetBool(PreferenceKey.IsShowedLiveGachaAttention, false);
        await bench.DoAsync("tap ExtraButton", "tap EventButton", "text Rows 1. Lila");
        bench.Step("key Escape", "gone Rows");
        bench.Step("tap ExtraButton", "tap BGMButton", "tap PlayButton", "tap StopButton", "see PlayButton", "key Escape", "gone PlayButton");
        bench.Step("tap ExtraButton", "tap ShareButton", "see CopyButton", "key Escape", "gone CopyButton");
        bench.Step("tap ExtraButton", "tap ShareButton", "tap CopyButton", "gone CopyButton");
        bench.Step("tap ExtraButton", "tap GachaButton", "text NoticeDialog(Clone) Viewers see", "tap OkButton", "see HistoryButton", "key Escape");
        bench.Step("tap ExtraButton", "tap CameraButton", "see ShortsCameraRecordButton", "key Escape", "gone ShortsCameraRecordButton");
    }

    [Piece("Host/A viewer")]
    private static async Task Viewer(Bench bench)
    {
        await bench.GoLiveAsync();
        await bench.DoAsync("servers comment Hana Finally!! been waiting");
        bench.Step("tap Words", "see BlockButton", "key Escape", "gone BlockButton");
        bench.Step("tap Words", "tap ModerateButton", "see HideButton", "key Escape", "gone HideButton");
    }

    /// <summary>A new live each time, and a minute later, since requests to join are limited to a few a minute.</summary>
    [Piece("Host/Watching")]
    private static async Task Watching(Bench bench)
    {
        var title = $"Song {App.Time.FrameCount}";
        await bench.DoAsync("servers clock +1m", $"servers live Hana {title}", "tap ButtonBack", $"text Title {title}", "tap Title");
        bench.Step("tap LikeButton", "tap CommentInputField", "type Hello Hana", "tap SendComment", "text Comments Hello Hana");
        bench.Step("tap GiftButton", "tap Offer4", "tap SendButton", "key Escape", "tap JoinButton", "tap LeaveButton");
        bench.Step("text Text Leave the collab", "tap OkButton", "see JoinButton");
    }

    [Piece("Host/Profile photo")]
    private static async Task Photo(Bench bench)
    {
        bench.Launch("PhotoShoot");
        await bench.DoAsync("window Photography 30", "tap ShutterButton");
        bench.Step("tap SaveIconButton", "see OpenButton");
    }

    [Piece("Host/Export")]
    private static async Task Export(Bench bench)
    {
        bench.Launch("ClusterExporter");
        await bench.DoAsync("window Exporter 30", "tap TokenInputField", "type-token mine");
        bench.EndSetup();
        bench.Step("tap ExportButton", "export-ends", "tap OkButton");
    }
}
