using Tesmira.Fishing;

namespace Tesmira.Workshop;

/// <summary>The fishing game: its harbour, the screens that open there, and a trip.</summary>
internal static class FishingPieces
{
    /// <summary>Its id in the table of games.</summary>
    public const int Game = 20;

    [Piece("Fishing/Harbour")]
    private static async Task Harbour(Bench bench)
    {
        await GoToHarbourAsync(bench);
        bench.Step("tap EmoteButton", "tap EmoteClap", "gone EmoteClap", "tap EmoteButton", "see EmoteClap", "key Escape", "gone EmoteClap");
        // Escape doesn't end the game without asking.
        bench.Step("see EmoteButton", "key Escape", "see OkButton", "key Escape", "gone OkButton", "see EmoteButton");
    }

    /// <summary>The harbour's buttons, each with a button of the screen that it opens.</summary>
    private static readonly Dictionary<string, string> Screens = new()
    {
        ["BoatSelectButton"] = "DecideBoat",
        ["InformationButton"] = "InformationClose",
        ["LocationSelectButton"] = "StartButton",
    };

    private static IEnumerable<string> HarbourButtons => Screens.Keys;

    [Piece("Fishing/Harbour/*", Each = nameof(HarbourButtons))]
    private static async Task Screen(Bench bench, string button)
    {
        await ArriveAsync(bench);
        await bench.DoAsync("tap " + button);
        bench.Step("see " + Screens[button], "key Escape", "gone " + Screens[button]);
    }

    /// <summary>Shown to users who fish for the first time.</summary>
    [Piece("Fishing/The way back is explained")]
    private static async Task WayBack(Bench bench)
    {
        await ArriveAsync(bench);
        bench.Step("Forget it", () => bench.Get<Preference>().SetInt(Defines.VodoReturnToMarinaTutorial, 0));
        bench.Step("explain-return", "see TutorialOk", "key Escape", "gone TutorialOk", "fishing-setting vodo_return_to_marina_tutorial 1");
        // It is explained only once, and the buttons work afterwards.
        bench.Step("explain-return", "gone TutorialOk", "tap EmoteButton", "see EmoteClap");
    }

    [Piece("Fishing/Free camera")]
    private static async Task FreeCamera(Bench bench)
    {
        await ArriveAsync(bench);
        bench.Step("see SmallBanner", "pinch 187 380 60 240 0.6", "fishing-camera-within 5");
    }

    /// <summary>The mode switches off the blur and the face tracking, and is saved. Two quick taps open only one menu.</summary>
    [Piece("Fishing/Low-load mode")]
    private static async Task LowLoad(Bench bench)
    {
        await ArriveAsync(bench);
        // Whoever left in the middle last time has left it on.
        FishingMenuSteps.Game().Resolve<VodoUserConfig>().LowLoadMode = LowLoadMode.LowLoadOff;
        FishingMenuSteps.Game().Resolve<FaceTrackingManager>().ChangeFaceTrackingSetting();
        bench.Step("double-tap MainMenuButton", "tap ButtonSetting", "see LowLoadRow", "fishing-load true true");
        bench.Step("tap 314 380", "fishing-load false false", "tap ModalBack", "gone LowLoadRow", "fishing-setting vodo_low_load_mode 0");
        bench.Step("tap ButtonSetting", "see LowLoadRow", "tap 314 380", "fishing-load true true");
    }

    /// <summary>A card for each reward, then the list of them.</summary>
    [Piece("Fishing/Rewards")]
    private static async Task Rewards(Bench bench)
    {
        await ArriveAsync(bench);
        await bench.DoAsync("tap MainMenuButton", "tap ButtonSeasonPass", "see Rank_1", "tap ModalClose", "see EmoteButton");
        var rewards = FishingMenuSteps.Game().Resolve<SeasonPassManager>().GetRewardFree(1);
        FishingMenuSteps.Game().Resolve<SynchronizedViewManager>().OpenGetSeasonPassRewardView(rewards, rewards, bench.Lifetime).Forget();
        bench.Step("see TextQuantity", "tap ImageOutOfView", "see RewardListClose");
        bench.Step(
            "The paper is as long as its list",
            () =>
                bench.WaitForAsync(static () =>
                {
                    var list = App.Scene.Get<RewardItemListPresenter>()!.Owner.GetBelow<RowList>()!;
                    return Math.Abs(list.Owner.Rect.Area.Height - list.Count * list.SizeOf(0)) < 1;
                })
        );
    }

    /// <summary>Shown to users who come back and haven't fished on that day.</summary>
    [Piece("Fishing/News")]
    private static async Task News(Bench bench)
    {
        await bench.DoAsync("servers fishing-days 2");
        await GoToHarbourAsync(bench);
        var game = FishingMenuSteps.Game();
        var views = game.Resolve<SynchronizedViewManager>();
        var reasons = game.Resolve<HideViewReasonManager>();
        // The news from the arrival may still be closing, and news never opens over anything else.
        await bench.WaitForAsync(() => views.GetView("LargeBannerView") == null && !reasons.IsActiveIfIgnoreReasons());
        var news = await game.Resolve<BannerManager>().GetList(BannerDisplayPlace.MarinaLarge, bench.Lifetime);
        bench.EndSetup();
        await views.OpenView("LargeBannerView", new BannerBindData(BannerDisplayPlace.MarinaLarge, news));
        bench.Source = FishingViewPieces.FileOf("LargeBannerView");
        bench.Step("tap BannerRight", "tap BannerClose", "gone BannerClose");
    }

    /// <summary>Any response of the servers announces the maintenance.</summary>
    [Piece("Fishing/Before a maintenance")]
    private static async Task Maintenance(Bench bench)
    {
        await ArriveAsync(bench);
        bench.Step("servers fishing-maintenance 900 60", "tap MainMenuButton", "tap ButtonRanking", "see MaintenanceCountDown");
    }

    [Piece("Fishing/An area is opened")]
    private static async Task Celebration(Bench bench)
    {
        await ArriveAsync(bench);
        // The new spot comes before the complete picture book. The servers are told when each has been closed.
        bench.Step("celebrate-area 1", "text AreaLocationUnlockLocationName Pier", "tap DirectingOk", "served picturebook/unlock/location 15");
        bench.Step("text PictureBookCompleteAreaName Sunny", "tap DirectingClose", "served picturebook/reward/receive 15");
        bench.Step("gone PictureBookCompleteAreaName", "celebrate-area 1", "see DirectingOk", "key Escape");
        bench.Step("text PictureBookCompleteAreaName Sunny", "see DirectingClose", "key Escape", "gone PictureBookCompleteAreaName");
    }

    [Piece("Fishing/Trip")]
    private static async Task Trip(Bench bench)
    {
        await bench.DoAsync("servers seed 1", "servers fish-land true");
        await SetOutAsync(bench);
        bench.Step("hook 220 450", "landed");
    }

    /// <summary>Switches through areas, spots and phases.</summary>
    [Piece("Fishing/Areas")]
    private static Task Areas(Bench bench) => ShowAsync(bench, "Areas");

    /// <summary>Shadows under the water; one begins to fight.</summary>
    [Piece("Fishing/A fight")]
    private static async Task Fight(Bench bench)
    {
        await ShowAsync(bench, "Fish");
        bench.Step("key A", "wait 1");
    }

    private static async Task ShowAsync(Bench bench, string scene)
    {
        var template = await App.Bundles.LoadAsync<ObjectTemplate>($"{MyResources.Root}MultiGames/Vodo/Debug/{scene}.prefab", bench.Lifetime);
        await bench.ClearSceneAsync();
        new Container().Instantiate(template);
    }

    /// <summary>Goes on a trip, until one can cast.</summary>
    public static async Task SetOutAsync(Bench bench)
    {
        await ArriveAsync(bench);
        await bench.DoAsync("tap LocationSelectButton", "tap StartButton", "anglers Ready");
    }

    private static bool CanSee(string name)
    {
        try
        {
            return AppDriver.FindVisible(name) != null;
        }
        catch (InvalidOperationException)
        {
            return false;
        }
    }

    /// <summary>Goes to the harbour, for pieces that begin there.</summary>
    public static async Task ArriveAsync(Bench bench)
    {
        await GoToHarbourAsync(bench);
        bench.EndSetup();
    }

    private static async Task GoToHarbourAsync(Bench bench)
    {
        await bench.DoAsync("servers fishing-open");
        await bench.GoLiveAsync();
        await bench.PlayAsync(Game);
        // An advertisement comes first, unless its picture can't be loaded.
        await bench.WaitForAsync(static () => CanSee("BannerClose") || CanSee("EmoteButton"));
        if (AppDriver.Shows("BannerClose"))
            await bench.DoAsync("tap BannerClose");
        // Only a player's first arrival is explained.
        await bench.WaitForAsync(static () => AppDriver.Shows("InvitationTutorialOk") || CanSee("EmoteButton"));
        if (AppDriver.Shows("InvitationTutorialOk"))
            await bench.DoAsync("tap InvitationTutorialOk");
        await bench.DoAsync("see EmoteButton");
    }
}
