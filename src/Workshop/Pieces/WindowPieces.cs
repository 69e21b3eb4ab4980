namespace Tesmira.Workshop;

/// <summary>The windows of the program, each with what one does there first.</summary>
internal static class WindowPieces
{
    [Piece("Windows/Home", Window = WindowType.Home)]
    private static void Home(Bench bench)
    {
        bench.Launch("");
        bench.Step("gone Curtain", "drag 180 420 300 420 0.4", "tap 187 500", "gone ButtonBack", "tap 187 500", "see ButtonBack");
    }

    [Piece("Windows/Download", Window = WindowType.Download)]
    private static void Download(Bench bench)
    {
        bench.Launch("AssetDownloadAll");
        // It asks, or tells that all is there.
        bench.Step("see Text");
    }

    [Piece("Windows/Loading", Window = WindowType.Loading)]
    private static Task Loading(Bench bench) => bench.OpenAsync(WindowType.Loading);

    [Piece("Windows/Settings", Window = WindowType.Settings)]
    private static async Task Settings(Bench bench)
    {
        await bench.OpenAsync(WindowType.Settings);
        bench.Step("tap EditProfileButton", "see SubmitButton");
    }

    [Piece("Windows/Settings, saving")]
    private static async Task SettingsSaving(Bench bench)
    {
        await bench.OpenAsync(WindowType.Settings);
        await bench.DoAsync("tap EditProfileButton", "see SubmitButton", "tap SelfIntroductionInputField", "type !");
        bench.Arrive();
        bench.Step("tap SubmitButton", "text StatusText Saved");
    }

    [Piece("Windows/Closet", Window = WindowType.Closet)]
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

    [Piece("Windows/Photography", Window = WindowType.Photography)]
    private static void Photography(Bench bench)
    {
        bench.Launch("PhotoShoot");
        bench.Step("tap ShutterButton", "see SaveIconButton", "tap RetakeButton");
    }

    [Piece("Windows/Avatar camera", Window = WindowType.AvatarCamera)]
    private static async Task AvatarCamera(Bench bench)
    {
        await bench.DoAsync("tap ButtonAvatarCamera");
        bench.Step("see UseImageButton");
    }

    [Piece("Windows/Export", Window = WindowType.Exporter)]
    private static void Export(Bench bench)
    {
        bench.Launch("ClusterExporter");
        bench.Step("see CurrentAvatarImage", "tap TokenInputField");
    }

    [Piece("Windows/Forms", Window = WindowType.FormSubmissionList)]
    private static void Forms(Bench bench)
    {
        bench.Launch("FormSubmission");
        bench.Step("see Form2", "tap ExpiredTabButton", "see Form3", "tap OpenTabButton");
    }

    [Piece("Windows/One form", Window = WindowType.FormSubmission)]
    private static async Task Form(Bench bench)
    {
        bench.Launch("FormSubmission");
        await bench.DoAsync("window FormSubmissionList 30", "tap Form1");
        bench.Step("tap SubmitButton", "see AlertText");
    }

    [Piece("Windows/Talk", Window = WindowType.Vossel)]
    private static Task Talk(Bench bench) => bench.DoAsync("tap ButtonBack", "scroll-to TalkEntry", "tap TalkEntry", "tap StartTalkButton");

    [Piece("Windows/Stamps", Window = WindowType.AvatarStamp)]
    private static void Stamps(Bench bench) => bench.Launch("AvatarStamp");

    [Piece("Windows/Mini avatars", Window = WindowType.MiniAvatar)]
    private static void MiniAvatars(Bench bench) => bench.Launch("MiniAvatar");

    [Piece("Windows/Lives", Window = WindowType.LiveList)]
    private static Task Lives(Bench bench) => bench.OpenAsync(WindowType.LiveList);

    [Piece("Windows/Profile", Window = WindowType.ProfileAvatar)]
    private static async Task Profile(Bench bench)
    {
        await bench.DoAsync("tap ButtonBack", "scroll-to ProfileAvatarEntry", "tap ProfileAvatarEntry", "expect-host ProfileAvatarDetails Ready 60");
        bench.Step("tap FullScreenButton", "see CloseButton");
    }

    [Piece("Windows/Sign-up", Window = WindowType.SignUp)]
    private static void SignUp(Bench bench)
    {
        bench.Launch("SignUp");
        bench.Step("tap Preset2", "wears To0007_M001", "drag 250 540 170 540 0.6", "tap AvatarDecideButton", "see NameInputField");
    }

    [Piece("Windows/Room", Window = WindowType.Room)]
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

    [Piece("Windows/Shop")]
    private static async Task Shop(Bench bench)
    {
        await bench.DoAsync("servers coins 3000", "tap ButtonGacha", "scroll-to Shop-2", "tap Sample20101");
        bench.Step("wears AB0003", "tap ShopPurchaseButton", "see CheckoutButton");
    }

    [Piece("Windows/Furniture gacha", Window = WindowType.FurnitureGacha)]
    private static async Task FurnitureGacha(Bench bench)
    {
        await bench.DoAsync("tap ButtonGacha", "scroll-to FurnitureGacha1", "tap FurnitureGacha1", "members Owner");
        bench.Step("tap Showroom2", "members Owner");
    }
}
