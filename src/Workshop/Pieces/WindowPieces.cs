/*
 * Brings the program to a window by Launch, by OpenAsync or by commands, then hands the bench
 * steps made of short commands: a verb such as tap, key or see, then its target. What DoAsync is
 * given is awaited first, so the way to a window is over before the steps are handed on. Most
 * steps press Escape and then look for what must have gone and what must still be there. The order
 * of steps within a piece matters, as later ones build on what earlier ones left open, chosen or
 * typed.
 */
namespace Tesmira.Workshop;

/// <summary>The windows of the program, each with what one does there first. Escape closes one thing at a time.</summary>
internal static class WindowPieces
{
    [Piece("Windows/Home", Window = WindowType.Home)]
    private static void Home(Bench bench)
    {
        bench.Launch("");
        // A hasty tap hides nothing.
        bench.Step("gone Curtain", "drag 180 420 300 420 0.4", "wait 1.2", "tap 187 500", "gone ButtonBack", "tap 187 500", "see ButtonBack");
        // Hides the interface once more, but this time Escape brings ButtonBack back instead of a
        // second tap.
        bench.Step("wait 1.2", "tap 187 500", "gone ButtonBack", "key Escape", "see ButtonBack");
    }

    [Piece("Windows/Download", Window = WindowType.Download)]
    private static void Download(Bench bench)
    {
        bench.Launch("AssetDownloadAll");
        // It asks whether to download, or says that everything is there.
        bench.Step("see Text");
    }

    [Piece("Windows/Loading", Window = WindowType.Loading)]
    private static Task Loading(Bench bench) => bench.OpenAsync(WindowType.Loading);

    [Piece("Windows/Settings", Window = WindowType.Settings)]
    private static async Task Settings(Bench bench)
    {
        await bench.OpenAsync(WindowType.Settings);
        // The check between the two Escapes makes sure that the first closed only the profile
        // editor; the second then leaves for Home.
        bench.Step("tap EditProfileButton", "see SubmitButton", "key Escape", "gone SubmitButton", "key Escape", "window Home 15");
    }

    [Piece("Windows/Settings, saving")]
    private static async Task SettingsSaving(Bench bench)
    {
        await bench.OpenAsync(WindowType.Settings);
        // The typed character gives the profile a change to save before the step begins, so the
        // step holds nothing but the saving.
        await bench.DoAsync("tap EditProfileButton", "see SubmitButton", "tap SelfIntroductionInputField", "type !");
        bench.EndSetup();
        bench.Step("tap SubmitButton", "text StatusText Saved");
    }

    [Piece("Windows/Closet", Window = WindowType.Closet)]
    private static async Task Closet(Bench bench)
    {
        await bench.OpenAsync(WindowType.Closet);
        await bench.DoAsync("see SaveButton");
        // Escape has to close the colour sliders alone; the hair stays chosen for the steps that
        // follow.
        bench.Step("category Hair", "tap Ha0004_F001_TwinTails", "wears Ha0004", "tap Rainbow", "see HSlider", "key Escape", "gone HSlider");
        bench.Step("category AccessoryHat", "tap AH0003_F001_Cap", "wears AH0003", "tap MagicStickButton", "see scale", "key Escape", "gone scale");
        // SaveButton at the end shows that Escape closed the backgrounds and not the closet.
        bench.Step("tap BackgroundButton", "see DeleteButton", "key Escape", "gone DeleteButton", "see SaveButton");
        // Escape doesn't discard changes without asking. Return presses the question's lit button, which stays.
        bench.Step("key Escape", "see OkButton", "key Escape", "gone OkButton", "key Escape", "see OkButton", "key Enter", "gone OkButton");
        // The hair and hat of the first steps are still unsaved here, so Escape asks again, and
        // only OkButton leads out to Home.
        bench.Step("see SaveButton", "key Escape", "tap OkButton", "window Home 15");
    }

    /// <summary>A tap takes the hat off that was saved the last time, so there is always something to save.</summary>
    [Piece("Windows/Closet, saving")]
    private static async Task ClosetSaving(Bench bench)
    {
        await bench.OpenAsync(WindowType.Closet);
        await bench.DoAsync("see SaveButton", "category AccessoryHat", "tap AH0003_F001_Cap");
        bench.EndSetup();
        // Saving doesn't lead back to Home but on to Photography, and the step ends only when its
        // shutter is there.
        bench.Step("tap SaveButton", "window Photography 30", "see ShutterButton");
    }

    [Piece("Windows/Photography", Window = WindowType.Photography)]
    private static void Photography(Bench bench)
    {
        bench.Launch("PhotoShoot");
        // The first Escape goes from the picture just taken back to the shutter, the second closes
        // the window.
        bench.Step("tap ShutterButton", "see SaveIconButton", "key Escape", "see ShutterButton", "key Escape", "window None 15");
    }

    [Piece("Windows/Avatar camera", Window = WindowType.AvatarCamera)]
    private static async Task AvatarCamera(Bench bench)
    {
        await bench.DoAsync("tap ButtonAvatarCamera");
        // Nothing has been picked yet, so the button offers the list of pictures.
        bench.Step("tap UseImageButton", "text Title Choose a picture", "key Escape", "gone Pictures");
        // Now a file is picked that is no picture, so the same button leads to a message instead
        // of the list.
        bench.Step("pick master/forms.json", "tap UseImageButton", "text Text can't be used as a picture", "key Escape", "gone OkButton");
        // The camera must have outlived the message before Escape closes it too.
        bench.Step("see UseImageButton", "key Escape", "window Home 15");
    }

    [Piece("Windows/Export", Window = WindowType.Exporter)]
    private static void Export(Bench bench)
    {
        bench.Launch("ClusterExporter");
        bench.Step("see CurrentAvatarImage", "see ExportButton", "key Escape", "window None 15");
    }

    [Piece("Windows/Forms", Window = WindowType.FormSubmissionList)]
    private static void Forms(Bench bench)
    {
        bench.Launch("FormSubmission");
        // Each tab is known by a form that it lists: Form3 by the expired ones, Form1 by the open
        // ones.
        bench.Step("see Form2", "tap ExpiredTabButton", "see Form3", "tap OpenTabButton", "see Form1", "key Escape", "window None 15");
    }

    [Piece("Windows/One form", Window = WindowType.FormSubmission)]
    private static async Task Form(Bench bench)
    {
        bench.Launch("FormSubmission");
        // The list comes first even here, and Form1 can be tapped only once it is open.
        await bench.DoAsync("window FormSubmissionList 30", "tap Form1");
        // Sending the form too early must raise the alert. The Escape after typing ends the input
        // but must leave Hello in the field.
        bench.Step("tap SubmitButton", "see AlertText", "scroll-to Field11", "tap Field11", "type Hello", "key Escape", "text Field11 Hello");
        // The first Escape asks, the second takes the question back, and the form is still open.
        bench.Step("key Escape", "text Text Leave without sending", "key Escape", "gone OkButton", "window FormSubmission 1");
        // Asks again, as the question was only dismissed above. Agreeing leads back to the list,
        // not out of it.
        bench.Step("key Escape", "tap OkButton", "window FormSubmissionList 15");
    }

    [Piece("Windows/Talk", Window = WindowType.Vossel)]
    private static async Task Talk(Bench bench)
    {
        await bench.DoAsync("tap ButtonBack", "scroll-to TalkEntry", "tap TalkEntry", "tap StartTalkButton");
        // Escape on the question keeps the call going, so it takes a third Escape and OkButton to
        // end it.
        bench.Step("key Escape", "text Text Leave the call", "key Escape", "gone OkButton", "key Escape", "tap OkButton", "window None 15");
    }

    [Piece("Windows/Stamps", Window = WindowType.AvatarStamp)]
    private static void Stamps(Bench bench) => bench.Launch("AvatarStamp");

    [Piece("Windows/Mini avatars", Window = WindowType.MiniAvatar)]
    private static void MiniAvatars(Bench bench) => bench.Launch("MiniAvatar");

    [Piece("Windows/Lives", Window = WindowType.LiveList)]
    private static Task Lives(Bench bench) => bench.OpenAsync(WindowType.LiveList);

    [Piece("Windows/Profile", Window = WindowType.ProfileAvatar)]
    private static async Task Profile(Bench bench)
    {
        // Awaited after every way in and after full screen, so that no command runs before the
        // avatar is ready.
        const string arrival = "expect-host ProfileAvatarDetails Ready 60";
        // Walked twice: once to set up, and again in the step after the window was closed.
        string[] way = ["scroll-to ProfileAvatarEntry", "tap ProfileAvatarEntry", arrival];
        await bench.DoAsync(["tap ButtonBack", .. way]);
        // The way out of full screen leads back to the profile.
        string[] wayOut = ["key Escape", arrival, "key Escape", "window None 15"];
        // Leaves and comes back before it goes to full screen, so the second visit is tried as
        // well as the first.
        bench.Step(["key Escape", "window None 15", .. way, "tap FullScreenButton", "see CloseButton", .. wayOut]);
    }

    [Piece("Windows/Sign-up", Window = WindowType.SignUp)]
    private static void SignUp(Bench bench)
    {
        bench.Launch("SignUp");
        bench.Step("tap Preset2", "wears To0007_M001", "drag 250 540 170 540 0.6", "tap AvatarDecideButton", "see NameInputField");
        // Return goes on to the name as AvatarDecideButton does, and Escape goes back to the
        // avatar, where the next step starts.
        bench.Step("key Escape", "see AvatarDecideButton", "key Enter", "see NameInputField", "key Escape", "see AvatarDecideButton");
        bench.Step("key Escape", "window None 15", "see OpenButton");
    }

    [Piece("Windows/Room", Window = WindowType.Room)]
    private static async Task Room(Bench bench)
    {
        // The room and its owner must be there before the step taps the build button.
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
        // Else a capsule that was left unopened last time would come by itself.
        var preference = bench.Get<Preference>();
        // Has to happen before the taps below open the gacha.
        foreach (var receipt in preference.FindKeys(PreferenceKey.DrawReceiptsPrefix))
            preference.DeleteKey(receipt);
        await bench.DoAsync("servers coins 3000", "tap ButtonGacha", "scroll-to FurnitureGacha1", "tap FurnitureGacha1", "see CoinDrawButton");
        bench.Step("tap CoinDrawButton", "tap OkButton", "see TapField", "tap TapArea", "tap CloseResultButton", "gone CloseResultButton");
    }

    [Piece("Windows/Gachas")]
    private static async Task Gachas(Bench bench)
    {
        await bench.DoAsync("servers coins 3000", "tap ButtonGacha", "scroll-to Gacha-fairy", "tap Gacha-fairy");
        // Whoever has drawn before knows that prizes come in several colours.
        if (bench.Get<AppDataHolder>().RemoteConfig.CurrentValue.ShowColorExchangeableGachaNotice)
            await bench.DoAsync("see OkButton", "key Escape");
        // Holds for both kinds of users: the notice was closed above or never came.
        bench.Step("gone OkButton", "wears AB0002", "tap RewardNextHorizontal", "see RewardCell", "key Escape", "gone RewardCell");
        // Neither return nor Escape draws anything.
        bench.Step("tap Coin10DrawButton", "text Text Moonlight Fairy", "key Enter", "see OkButton", "key Escape", "gone OkButton");
        // Nothing was spent by the question that was dismissed: the balance is still what the
        // servers were told.
        bench.Step("text CoinText 3,000");
        // Comes last because it really draws, after which the balance above would no longer hold.
        bench.Step("tap Coin10DrawButton", "tap OkButton", "see TapField", "tap TapArea", "tap SkipButton");
    }

    [Piece("Windows/Shop")]
    private static async Task Shop(Bench bench)
    {
        await bench.DoAsync("servers coins 3000", "tap ButtonGacha", "scroll-to Shop-2", "tap Sample20101");
        // Neither return nor Escape buys anything.
        bench.Step("wears AB0003", "text ShopPurchaseButton Buy 1", "tap ShopPurchaseButton", "see CheckoutButton");
        // CheckoutButton is looked for again after return, which shows that the key left the
        // question open; only Escape closes it.
        bench.Step("key Enter", "see CheckoutButton", "key Escape");
        // The full balance proves that nothing was bought, and one more Escape leads back to the
        // shop's entry.
        bench.Step("gone CheckoutButton", "text CoinText 3,000", "key Escape", "see-within Shop-2 30");
    }

    [Piece("Windows/Furniture gacha", Window = WindowType.FurnitureGacha)]
    private static async Task FurnitureGacha(Bench bench)
    {
        await bench.DoAsync("tap ButtonGacha", "scroll-to FurnitureGacha1", "tap FurnitureGacha1", "members Owner");
        // Another showroom is another room, so its owner is awaited anew.
        bench.Step("tap Showroom2", "members Owner");
    }
}
