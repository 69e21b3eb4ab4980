/*
 * Opens harbour views through the running game's container, and polls settings, effects and the
 * camera until they match. A check throws an InvalidOperationException while the state is wrong,
 * and UntilAsync then looks again. The steps that open views wait for the game first, while the
 * check of a setting reads only the app's preferences.
 */
using Tesmira.Fishing;

namespace Tesmira.Desktop;

/// <summary>Journey steps for what the harbour shows only on request, for its settings and its free camera.</summary>
internal static class HarbourSteps
{
    /// <summary>Celebrates an area's first spot and its complete picture book.</summary>
    [Step("celebrate-area")]
    public static async Task Celebrate(Journey journey, int areaId)
    {
        var game = await journey.UntilAsync(FishingMenuSteps.Game);
        var view = (await game.Resolve<SynchronizedViewManager>().OpenView<MarinaDirectingPresenter>())!;
        var harbour = game.Resolve<MarinaDataRepository>();
        var queue = game.Resolve<MarinaDirectingManager>();
        // Single throws unless exactly one area has this id, and nothing retries it here.
        var area = harbour.SynchronizedMarinaAreaEntityList.CurrentValue!.Single(area => area.AreaId == areaId);
        var spot = harbour.GetLocationEntityByIndex(0)!;
        queue.Enqueue(new PictureBookComplete(areaId, area.AreaNameKey, ItemId: 1, null, Amount: 20_000));
        queue.Enqueue(new AreaLocationUnlock(areaId, spot.AreaLocationIndex, spot.LocationId, spot.NameLangKey));
        // Starts only once both entries are queued. It isn't awaited, so the step can complete
        // while the celebration still plays.
        view.StartDirecting().Forget();
    }

    /// <summary>Completes when the explanation is shown, or has been declined.</summary>
    [Step("explain-return")]
    public static async Task ExplainReturn(Journey journey)
    {
        var views = (await journey.UntilAsync(FishingMenuSteps.Game)).Resolve<SynchronizedViewManager>();
        await (await views.OpenView<ReturnToMarinaTutorialPresenter>())!.ShowTutorial();
    }

    /// <summary>
    /// A key that was never stored reads as -1, so it can't pass for a stored 0.
    /// </summary>
    [Step("fishing-setting")]
    public static Task Setting(Journey journey, string key, int value) => Expect(journey, key, () => App.Preferences.Get(key, -1), value);

    [Step("fishing-load")]
    public static async Task Load(Journey journey, string blur, string tracking)
    {
        var avatars = (await journey.UntilAsync(FishingMenuSteps.Game)).Resolve<MultiGameAvatarService>();
        await Expect(journey, "The blur", () => App.Scene.Get<MobilePostEffect>()!.GetTargetPostEffect("Bokeh")!.Active, bool.Parse(blur));
        // The flag is inverted: "true" expects ShouldDisableTracker to be false.
        await Expect(journey, "Face tracking", () => !avatars.ShouldDisableTracker.Value, bool.Parse(tracking));
    }

    /// <summary>Waits until the camera is no farther than this in front of the boat.</summary>
    [Step("fishing-camera-within")]
    public static Task CameraWithin(Journey journey, float distance) =>
        journey.UntilAsync(() =>
        {
            // In front of the boat Z is negative: at Z = -3 the distance is 3, which passes a
            // limit of 3 but not of 2.
            var actual = -FishingMenuSteps.Game().Resolve<Camera>().Owner.Position.Z;
            return actual <= distance ? true : throw new InvalidOperationException($"The camera is {actual} away.");
        });

    /// <summary>
    /// Takes a function, not a value, so that each look reads afresh.
    /// </summary>
    private static Task Expect<T>(Journey journey, string what, Func<T> read, T expected) =>
        journey.UntilAsync(() => Equals(read(), expected) ? true : throw new InvalidOperationException($"{what} is {read()}."));
}
