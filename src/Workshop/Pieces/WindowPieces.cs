namespace Tesmira.Workshop;

/// <summary>The windows of the program, each with what one does there first.</summary>
internal static class WindowPieces
{
    [Piece("Windows/Home")]
    private static async Task Home(Bench bench)
    {
        bench.Launch("");
        await bench.DoAsync("window Home 60", "gone Curtain");
        bench.Step("drag 180 420 300 420 0.4", "tap 187 500", "gone ButtonBack", "tap 187 500", "see ButtonBack");
    }

    [Piece("Windows/Download")]
    private static async Task Download(Bench bench)
    {
        bench.Launch("AssetDownloadAll");
        await bench.DoAsync("window Download 15");
        // It asks, or tells that all is there.
        bench.Step("see Text");
    }

    [Piece("Windows/Loading")]
    private static Task Loading(Bench bench) => bench.OpenAsync(WindowType.Loading);

    [Piece("Windows/Settings")]
    private static async Task Settings(Bench bench)
    {
        await bench.OpenAsync(WindowType.Settings);
        bench.Step("tap EditProfileButton", "see SubmitButton");
    }

    [Piece("Windows/Closet")]
    private static async Task Closet(Bench bench)
    {
        await bench.OpenAsync(WindowType.Closet);
        await bench.DoAsync("see SaveButton");
        bench.Step("category Hair", "tap Ha0004_F001_TwinTails", "wears Ha0004", "tap Rainbow", "see HSlider", "tap CloseButton");
        bench.Step("category AccessoryHat", "tap AH0003_F001_Cap", "wears AH0003", "tap MagicStickButton", "see scale", "tap AdjusterCancelButton");
    }

    /// <summary>A tap takes the hat off that was saved the last time, so there is always something to save.</summary>
    [Piece("Windows/Closet, saving")]
    private static async Task ClosetSaving(Bench bench)
    {
        await bench.OpenAsync(WindowType.Closet);
        await bench.DoAsync("see SaveButton", "category AccessoryHat", "tap AH0003_F001_Cap");
        bench.Arrive();
        bench.Step("tap SaveButton", "window Photography 30", "see ShutterButton");
    }

    [Piece("Windows/Photography")]
    private static async Task Photography(Bench bench)
    {
        bench.Launch("PhotoShoot");
        await bench.DoAsync("window Photography 30");
        bench.Step("tap ShutterButton", "see SaveIconButton", "tap RetakeButton");
    }

    [Piece("Windows/Avatar camera")]
    private static async Task AvatarCamera(Bench bench)
    {
        await bench.DoAsync("tap ButtonAvatarCamera", "window AvatarCamera 15");
        bench.Step("see UseImageButton");
    }

    [Piece("Windows/Export")]
    private static async Task Export(Bench bench)
    {
        bench.Launch("ClusterExporter");
        await bench.DoAsync("window Exporter 30");
        bench.Step("see CurrentAvatarImage", "tap TokenInputField");
    }

    [Piece("Windows/Forms")]
    private static async Task Forms(Bench bench)
    {
        bench.Launch("FormSubmission");
        await bench.DoAsync("window FormSubmissionList 30");
        bench.Step("see Form2", "tap ExpiredTabButton", "see Form3", "tap OpenTabButton");
    }

    [Piece("Windows/One form")]
    private static async Task Form(Bench bench)
    {
        bench.Launch("FormSubmission");
        await bench.DoAsync("window FormSubmissionList 30", "tap Form1", "window FormSubmission 30");
        bench.Step("tap SubmitButton", "see AlertText");
    }

    [Piece("Windows/Talk")]
    private static async Task Talk(Bench bench)
    {
        await bench.DoAsync("key Escape", "scroll-to TalkEntry", "tap TalkEntry", "tap StartTalkButton", "window Vossel 60");
    }

    [Piece("Windows/Stamps")]
    private static async Task Stamps(Bench bench)
    {
        bench.Launch("AvatarStamp");
        await bench.DoAsync("window AvatarStamp 30");
    }

    [Piece("Windows/Mini avatars")]
    private static async Task MiniAvatars(Bench bench)
    {
        bench.Launch("MiniAvatar");
        await bench.DoAsync("window MiniAvatar 30");
    }

    [Piece("Windows/Profile")]
    private static async Task Profile(Bench bench)
    {
        await bench.DoAsync("key Escape", "scroll-to ProfileAvatarEntry", "tap ProfileAvatarEntry", "expect-host ProfileAvatarDetails Ready 60");
        bench.Step("tap FullScreenButton", "see CloseButton");
    }

    [Piece("Windows/Sign-up")]
    private static async Task SignUp(Bench bench)
    {
        bench.Launch("SignUp");
        await bench.DoAsync("window SignUp 30", "see Preset2");
        bench.Step("tap Preset2", "wears To0007_M001", "drag 250 540 170 540 0.6", "tap AvatarDecideButton", "see NameInputField");
    }

    [Piece("Windows/Room")]
    private static async Task Room(Bench bench)
    {
        await bench.DoAsync("tap ButtonRoom", "room 22", "members Owner");
        bench.Step("tap RoomBuildButton", "wait 1");
    }

    /// <summary>Each visit leaves something to save.</summary>
    [Piece("Rooms/Decorating")]
    private static async Task Decorating(Bench bench)
    {
        await bench.DoAsync("tap ButtonRoom", "room 22", "members Owner");
        bench.Step("tap RoomBuildButton", "turn-piece 4", "tap CloseRoomBuild", "see RoomBuildButton");
    }

    [Piece("Rooms/Drawing furniture")]
    private static async Task DrawingFurniture(Bench bench)
    {
        await bench.DoAsync("servers coins 3000", "tap ButtonGacha", "scroll-to FurnitureGacha1", "tap FurnitureGacha1", "see CoinDrawButton");
        bench.Step(
            "tap CoinDrawButton",
            "tap OkButton",
            "see TapField",
            "tap TapArea",
            "see CloseResultButton",
            "key Escape",
            "gone CloseResultButton"
        );
    }

    [Piece("Windows/Gachas")]
    private static async Task Gachas(Bench bench)
    {
        await bench.DoAsync("tap ButtonGacha", "scroll-to Gacha-fairy", "tap Gacha-fairy", "tap OkButton", "wears AB0002");
        bench.Step("servers coins 3000", "tap Coin10DrawButton", "tap OkButton", "see TapField", "tap TapArea", "tap SkipButton");
    }

    [Piece("Windows/Furniture gacha")]
    private static async Task FurnitureGacha(Bench bench)
    {
        await bench.DoAsync("tap ButtonGacha", "scroll-to FurnitureGacha1", "tap FurnitureGacha1", "window FurnitureGacha 60", "members Owner");
        bench.Step("tap Showroom2", "members Owner");
    }
}
