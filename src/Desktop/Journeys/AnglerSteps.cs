using Tesmira.Fishing;

namespace Tesmira.Desktop;

/// <summary>Plays the fishing game with a finger, and looks at the anglers.</summary>
internal static class AnglerSteps
{
    private const float FishingPatience = 60;

    private static Container Game =>
        Container.Of(App.Scene.Get<Fishing.GameInstaller>()?.Owner ?? throw new InvalidOperationException("The fishing game does not run."));
    private static FishingPresenter Presenter => Game.Resolve<FishingPresenter>();
    private static FishermanBehaviour? Own => Presenter.FishermanOf(Presenter.GetPumloId());
    private static bool CanCast => Own is { IsAbleCastAction: true } && !AppDriver.Shows("UiBlocker");
    private static bool HasBite => App.Scene.GetAll<FishBehaviour>().Any(static fish => fish.IsNibbling);

    /// <summary>The states of all who fish, by their places on the boat.</summary>
    [Step("anglers")]
    public static Task Anglers(Journey journey, string states) =>
        journey.UntilAsync(() =>
        {
            var shown = string.Join(' ', Game.Resolve<PlayerManager>().GetFishingPlayersPumloIds().Select(Presenter.GetFishingState));
            return shown == states && Presenter.IsReadyToFishing ? true : throw new InvalidOperationException($"The anglers are: {shown}.");
        });

    [Step("cast")]
    public static async Task Cast(Journey journey, float x, float y)
    {
        await journey.UntilAsync(() => CanCast ? true : throw new InvalidOperationException($"No cast in the state {Own?.GetState()}."));
        await AppDriver.TapAsync(Journey.PointAt(x, y));
    }

    /// <summary>Casts at the point and strikes at each nibble, until a fish is on the line.</summary>
    [Step("hook")]
    public static async Task Hook(Journey journey, float x, float y)
    {
        bool IsHooked() => Own is { IsFighting: true };
        while (!IsHooked())
        {
            await journey.UntilAsync(
                () => CanCast || HasBite || IsHooked() ? true : throw new InvalidOperationException($"Nothing bites in the state {Own?.GetState()}."),
                FishingPatience
            );
            if (!IsHooked())
                await AppDriver.TapAsync(Journey.PointAt(x, y));
        }
    }

    /// <summary>Pictures at even distances, NAME-1.png and on.</summary>
    [Step("film")]
    public static async Task Film(Journey journey, string name, int count, float seconds)
    {
        for (var i = 1; i <= count; i++)
        {
            await journey.SavePictureAsync($"{name}-{i}.png");
            await App.Frame.Delay(seconds / count);
        }
    }

    [Step("end-fishing")]
    public static void EndFishing() => Game.Resolve<PlayerManager>().EndFishing();
}
