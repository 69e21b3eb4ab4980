using Tesmira.Fishing;

namespace Tesmira.Desktop;

/// <summary>Journey steps that play the fishing game with a finger and check the anglers.</summary>
internal static class AnglerSteps
{
    private const float TimeoutSeconds = 60;
    private static readonly string[] ObstructingButtons = ["DialogOk", "DirectingCloseButton"];

    private static Container Game => FishingMenuSteps.Game();
    private static FishingPresenter Presenter => Game.Resolve<FishingPresenter>();
    private static FishermanBehaviour? Own => Presenter.FishermanOf(Presenter.GetPumloId());
    private static bool CanCast => Own is { IsAbleCastAction: true } && !AppDriver.Shows("UiBlocker");
    private static bool HasBite => App.Scene.GetAll<FishBehaviour>().Any(static fish => fish.IsNibbling);

    /// <summary>The angler fights from the strike on, but the fish only after the server has accepted the strike. Late ones are refused.</summary>
    private static bool HasHooked =>
        Own is { IsFighting: true } && App.Scene.GetAll<FishBehaviour>().Any(static fish => fish.GetState() == FishBehaviour.State.Fight);

    /// <summary>The states of all anglers, in the order of their places on the boat.</summary>
    [Step("anglers")]
    public static Task Anglers(Journey journey, string states) =>
        journey.UntilAsync(() =>
        {
            var shown = string.Join(' ', Game.Resolve<PlayerManager>().GetFishingPlayersPumloIds().Select(Presenter.GetFishingState));
            return shown == states && Presenter.IsReadyToFishing ? true : throw new InvalidOperationException($"The anglers are: {shown}.");
        });

    [Step("fishing-phase")]
    public static Task Phase(Journey journey, string phase) =>
        FishUntil(journey, () => $"{Game.Resolve<LocationManager>().CurrentPhaseCategory}" == phase && Presenter.CanPlay, null);

    /// <summary>The footer's medal count has reached the servers' number, or for a viewer the owner's number.</summary>
    [Step("medals-settled")]
    public static async Task MedalsSettled(Journey journey)
    {
        long? held = Game.Resolve<PlayerManager>().IsPlayer ? (await Game.Resolve<VodoAPIAdapter>().GetUserData(default)).Medal : null;
        await SightSteps.Text(journey, "MedalText", $"{held ?? Game.Resolve<MedalManager>().BringMedalOfHost.CurrentValue:N0}");
    }

    /// <summary>
    /// Casts, and reels the float in before anything can bite. Meanwhile the finger is lifted while the game makes the player wait, which must stop
    /// the reel too.
    /// </summary>
    [Step("reel-in")]
    public static async Task ReelIn(Journey journey, float x, float y)
    {
        await FishUntil(journey, () => CanCast, null);
        await AppDriver.HoldAsync(Journey.PointAt(x, y));
        await FishUntil(journey, () => Own!.IsState(FishermanState.Move), null);
        var players = Game.Resolve<PlayerManager>();
        players.SetWaitPlayerState().Forget();
        await AppDriver.LetGoAsync();
        players.FishingPlayerState = FishingPlayerState.CanPlay;
        await FishUntil(journey, () => Own!.IsState(FishermanState.Sea), null);
        await AppDriver.HoldAsync(Journey.PointAt(x, y));
        await FishUntil(journey, () => CanCast, null);
        await AppDriver.LetGoAsync();
    }

    /// <summary>A float lies on the water, and no hint, face or notice covers it or the place of its sign.</summary>
    [Step("float-free")]
    public static Task FloatFree(Journey journey) =>
        journey.UntilAsync(static () =>
        {
            var floats = App.Scene.GetAll<BuoyBehaviour>().Select(static buoy => buoy.OnScreen).OfType<Rect>().ToList();
            if (floats.Count == 0)
                throw new InvalidOperationException("There is no float on the water.");
            var covers = App.Scene.GetAll<OffFloats>().Concat<Component>(App.Scene.GetAll<Toast>());
            var cover = covers.FirstOrDefault(cover => floats.Exists(buoy => buoy.Overlaps(cover.Owner.Rect.OnScreen())));
            return cover == null ? true : throw new InvalidOperationException($"'{cover.Name}' lies over a float.");
        });

    /// <summary>Casts at the point and strikes at each nibble, until a fish is on the line.</summary>
    [Step("hook")]
    public static Task Hook(Journey journey, float x, float y) => FishUntil(journey, () => HasHooked, Journey.PointAt(x, y));

    /// <summary>Taps five times a second without a pause, as people do in a fight and still after it, until the angler is in that state.</summary>
    [Step("tap-until")]
    public static async Task TapUntil(Journey journey, string state, float x, float y)
    {
        var deadline = new Deadline(TimeoutSeconds);
        while ($"{Own?.GetState()}" != state)
        {
            if (deadline.HasPassed)
                throw new InvalidOperationException($"It does not happen; the angler is: {Own?.GetState()}.");
            await AppDriver.TapAsync(Journey.PointAt(x, y));
            await App.Frame.Delay(0.2f);
        }
    }

    /// <summary>A board or a celebration shows a catch.</summary>
    [Step("landed")]
    public static Task Landed(Journey journey) => FishUntil(journey, () => App.Scene.GetAll<FishResult>().Any(), null);

    /// <summary>Celebrates that the watched player has caught this fish, of this length.</summary>
    [Step("celebrate-fish")]
    public static void Celebrate(int fishId, int cm)
    {
        var results = Game.Resolve<FishResultPresenter>();
        results.SetCloseEventCallback(results.RequestBellwickCancel);
        results.OpenBellwickFishResult(MakeCatch(fishId, cm), default).Forget();
    }

    /// <summary>A rare catch of the watched player, to see how it is shown.</summary>
    internal static FishCatch MakeCatch(int fishId, int cm) =>
        new()
        {
            UserId = Game.Resolve<PlayerManager>().GetMonitorPlayerPumloId(),
            IsCatch = true,
            Success = true,
            LatestMedalNum = 5000,
            FishInfo = new CaughtFish
            {
                FishId = fishId,
                NameLangKey = $"fish_name_{fishId}",
                Rarity = CaughtFish.CelebrateMinRarity,
                Size = cm,
                Weight = 10 * cm,
                MedalNum = 500,
                IsPicturebookNew = true,
            },
        };

    /// <summary>Saves screenshots at equal intervals, as NAME-1.png and so on. The game stands still while one is taken.</summary>
    [Step("film")]
    public static async Task Film(Journey journey, string name, int count, float seconds)
    {
        for (var i = 1; i <= count; i++)
        {
            App.Time.Scale = 0;
            await journey.SavePictureAsync($"{name}-{i}.png");
            App.Time.Scale = 1;
            await App.Frame.Delay(seconds / count);
        }
    }

    /// <summary>At least so many fish are swimming in front of the boat.</summary>
    [Step("shadows")]
    public static Task Shadows(Journey journey, int count) =>
        journey.UntilAsync(() =>
            App.Scene.GetAll<FishBehaviour>().Count(static fish => fish.IsSwiming) is var seen && seen >= count
                ? true
                : throw new InvalidOperationException($"{seen} fish swim.")
        );

    [Step("end-fishing")]
    public static void EndFishing() => Game.Resolve<PlayerManager>().EndFishing();

    /// <summary>The hint for an idle owner and the celebration of a rare fish may come at any time, and are tapped away.</summary>
    private static async Task FishUntil(Journey journey, Func<bool> isDone, Vector2? aim)
    {
        var deadline = new Deadline(TimeoutSeconds);
        while (!await journey.UntilAsync(isDone))
        {
            if (deadline.HasPassed)
                throw new InvalidOperationException($"It does not happen; the angler is: {Own?.GetState()}.");
            if (Array.Find(ObstructingButtons, AppDriver.Shows) is { } name && App.Scene.Find(name)?.Get<Button>() is { CanInteract: true } button)
                button.Click();
            else if (aim is { } point && (CanCast || HasBite))
                await AppDriver.TapAsync(point);
            await App.Frame.Next();
        }
    }
}
