/*
 * Makes one piece for each view file found on disk, except the views that open by themselves. The
 * names come from the files and the way to each view from a table, so the two must agree. A piece
 * sets up the player on the servers, arrives in the harbour, walks to its view and waits until the
 * view manager has it. Its one step then checks that Escape closes the view.
 */
using Tesmira.Fishing;

namespace Tesmira.Workshop;

/// <summary>The views that open in the harbour, each opened as a player does. A new view needs an entry in <see cref="StepsToView"/>.</summary>
internal static class FishingViewPieces
{
    /// <summary>
    /// Counted from two levels above the content folder. The search for views and the source path
    /// of a piece both build on it.
    /// </summary>
    private const string Folder = "content/bundled/MultiGames/Vodo/Prefabs/Views";

    /// <summary>Views that open by themselves. Most of them have pieces of their own.</summary>
    private static readonly string[] ViewsWithoutSteps =
    [
        "InGameView",
        "LargeBannerView",
        "MaintenanceView",
        "MarinaUIView",
        "RewardAcquisitionPerformanceView",
        "RewardItemListView",
    ];

    /// <summary>
    /// The keys are file names up to the first dot. The steps run in order from the harbour, so a
    /// view behind another repeats the whole way there.
    /// </summary>
    private static readonly Dictionary<string, string[]> StepsToView = new()
    {
        ["CollabBonusResultListView"] = ["tap MainMenuButton", "tap ButtonCollabResult"],
        ["InvitationTargetSelectView"] = ["tap MainMenuButton", "tap ButtonInvitation"],
        ["InvitationTutorialView"] = ["fishing-view InvitationTutorialView"],
        ["ItemDetailView"] = ["reveal ItemInventoryButton", "tap ItemInventoryButton"],
        ["MainMenuView"] = ["tap MainMenuButton"],
        ["MedalChargeView"] = ["tap MedalImageOn"],
        ["MedalPurchaseView"] = ["tap MedalImageOn", "tap ButtonBuyMedals"],
        ["MedalPurchaseFinalConfirmationView"] = ["tap MedalImageOn", "tap ButtonBuyMedals", "tap Buy_1"],
        ["MedalPurchaseCompletedView"] = ["tap MedalImageOn", "tap ButtonBuyMedals", "tap Buy_1", "tap PurchaseOk"],
        ["MedalQuickChargeView"] = ["fishing-view MedalQuickChargeView"],
        ["MedalQuickPurchaseView"] = ["fishing-view MedalQuickPurchaseView"],
        ["MedalShortageView"] = ["fishing-view MedalShortageView"],
        ["PictureBookView"] = ["tap MainMenuButton", "tap ButtonPictureBook"],
        ["PlayerStatusSettingView"] = ["reveal ParameterButton", "tap ParameterButton"],
        ["RankingListView"] = ["tap MainMenuButton", "tap ButtonRanking"],
        ["RewardDetailView"] = ["tap MainMenuButton", "tap ButtonSeasonPass", "tap IconFree"],
        ["SeasonPassMainView"] = ["tap MainMenuButton", "tap ButtonSeasonPass"],
        ["SettingView"] = ["tap MainMenuButton", "tap ButtonSetting"],
        ["WantedListView"] = ["tap MainMenuButton", "see ButtonSetting", "reveal ButtonWantedList", "tap ButtonWantedList"],
    };

    [Piece("Fishing/Views/*", Each = nameof(Views))]
    private static async Task View(Bench bench, string view)
    {
        // Has to come before the arrival, so that the game already finds this state when it
        // starts.
        await bench.DoAsync("servers coins 600", "servers full-bank", "servers status-points 3", "servers fishing-items 12");
        await FishingPieces.ArriveAsync(bench);
        // A view file with neither an entry here nor a place in the list of exceptions ends in a
        // KeyNotFoundException.
        await bench.DoAsync(StepsToView[view]);
        bench.Source = FileOf(view);
        var game = FishingMenuSteps.Game();
        var views = game.Resolve<SynchronizedViewManager>();
        var dialog = game.Resolve<CommonDialog>();
        await bench.WaitForAsync(() => views.GetView(view) != null);
        bench.Step(
            "Escape closes it",
            async () =>
            {
                using var idle = new IdleDetector();
                await idle.WaitAsync();
                // If a dialog asked whether to try again, Escape would end the game.
                await bench.WaitForAsync(() => !dialog.IsShowingDialog.CurrentValue);
                await AppDriver.PressAsync(Key.Escape);
                await bench.WaitForAsync(() => views.GetView(view) == null);
            }
        );
    }

    public static string FileOf(string view) => $"{Folder}/{view}.prefab.xml";

    /// <summary>
    /// "SettingView.prefab.xml" gives "SettingView". Subfolders aren't searched, and a new file in
    /// the folder becomes a piece without being listed.
    /// </summary>
    private static IEnumerable<string> Views =>
        Directory
            .EnumerateFiles(Path.Combine(AppSetup.ContentFolder, "../..", Folder), "*View.prefab.xml")
            .Select(static file => Path.GetFileName(file).Split('.')[0])
            .Except(ViewsWithoutSteps);
}
