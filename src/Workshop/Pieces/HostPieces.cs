namespace Tesmira.Workshop;

/// <summary>The host's pages, and what goes through its hands.</summary>
internal static class HostPieces
{
    [Piece("Host/Coins")]
    private static async Task Coins(Bench bench)
    {
        await bench.DoAsync("tap ButtonBack", "tap CoinButton");
        bench.Step("tap SmallPack");
    }

    [Piece("Host/Games")]
    private static async Task Games(Bench bench)
    {
        await bench.DoAsync("tap ButtonBack", "scroll-to DirectPlayLiveGameEntry", "tap DirectPlayLiveGameEntry");
        bench.Step("see PlayGame2");
    }

    /// <summary>What the badges of the overlay lead to.</summary>
    [Piece("Host/Standing")]
    private static async Task Standing(Bench bench)
    {
        await bench.GoLiveAsync();
        bench.Step("tap RankInfo", "text Rows Today's score", "tap BackButton", "tap MissionButton", "see BackButton", "tap BackButton");
        bench.Step("tap StreamerInfoPanel", "text Rows Age limit");
    }

    [Piece("Host/A viewer")]
    private static async Task Viewer(Bench bench)
    {
        await bench.GoLiveAsync();
        await bench.DoAsync("servers comment Hana Finally!! been waiting");
        bench.Step("tap Words", "see BlockButton", "tap ModerateButton", "see HideButton");
    }

    /// <summary>A new live each time, and a minute later: nobody may ask to join more often than now and then.</summary>
    [Piece("Host/Watching")]
    private static async Task Watching(Bench bench)
    {
        var title = $"Song {App.Time.FrameCount}";
        await bench.DoAsync("servers clock +1m", $"servers live Hana {title}", "tap ButtonBack", $"text Title {title}", "tap Title");
        bench.Step("tap LikeButton", "tap CommentInputField", "type Hello Hana", "tap SendComment", "text Comments Hello Hana");
        bench.Step("tap GiftButton", "tap Offer4", "tap SendButton", "tap JoinButton", "tap LeaveButton", "tap OkButton", "see JoinButton");
    }

    [Piece("Host/Profile photo")]
    private static async Task Photo(Bench bench)
    {
        bench.Launch("PhotoShoot");
        await bench.DoAsync("window Photography 30", "tap ShutterButton");
        bench.Step("tap SaveIconButton", "see DoneButton", "tap DoneButton");
    }

    [Piece("Host/Export")]
    private static async Task Export(Bench bench)
    {
        bench.Launch("ClusterExporter");
        await bench.DoAsync("window Exporter 30", "tap TokenInputField", "type-token mine");
        bench.Arrive();
        bench.Step("tap ExportButton", "export-ends", "tap OkButton");
    }
}
