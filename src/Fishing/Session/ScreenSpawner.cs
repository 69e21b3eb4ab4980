/*
 * Swaps the prefab that fills the screen, either for the harbour or for a fishing area. Both
 * loaders register a reason to hide views, clear the old screen and spawn the new one through
 * Spawn. The harbour loader fades the cover out itself and leaves the fade-in and the clearing of
 * the hide reasons to OpenWithFadeIn, which has to follow it. The area loader does no fading of
 * the cover and clears the hide reasons itself.
 */
namespace Tesmira.Fishing;

/// <summary>Replaces the current screen with the harbour or a spot.</summary>
public sealed class ScreenSpawner : Component
{
    [Inject]
    private readonly SynchronizedViewManager _viewManager;

    [Inject]
    private readonly VodoResourceManager _resourceManager;

    [Inject]
    private readonly BoatManager _boatManager;

    [Inject]
    private readonly PlayerManager _playerManager;

    [Inject]
    private readonly PlayerAvatars _playerAvatars;

    [Inject]
    private readonly HideViewReasonManager _hideViewReasonManager;

    [Inject]
    private readonly LocationManager _locationManager;

    [Inject]
    private readonly ScreenTransitionManager _screens;

    [Inject]
    private readonly SplashPresenter _splashPresenter;

    [Inject]
    private readonly ScreenTransitionController _cover;

    /// <summary>
    /// False until the first call of ClearScreen, which therefore removes nothing.
    /// </summary>
    private bool _onceLoaded;

    /// <returns>Null when the player has gone fishing meanwhile.</returns>
    public async Task<MarinaPresenter?> LoadMarinaPrefab(CancellationToken token)
    {
        _screens.IsDoingSlide = false;
        _hideViewReasonManager.Add(HideViewReason.NowTransition, () => _viewManager.GetView<MarinaAvatarPresenter>() != null);
        // Loads while the old screen fades out.
        var loaded = _resourceManager.LoadAssets<ObjectTemplate>("Prefabs/MarinaPrefab.prefab", Lifetime);
        // The token ends only this wait. The loading is bound to the component's lifetime and goes
        // on, and the old screen has not been cleared yet.
        await Task.WhenAll(_cover.FadeOut(1), loaded).WaitAsync(token);
        ClearScreen();
        var marina = await Spawn("MarinaPrefab");
        // The status is checked after the spawning because it may change during the waits. A
        // missing monitor player also fails the comparison, so the harbour is destroyed and null
        // returned.
        if (_playerManager.GetMonitorPlayer()?.MatchStatus == MatchStatus.None)
            return marina.Require<MarinaPresenter>();
        marina.Destroy();
        return null;
    }

    /// <returns>Null when the game has ended meanwhile.</returns>
    public async Task<LocationController?> LoadLocationScreen(int areaId, AreaType areaType)
    {
        _screens.IsDoingSlide = false;
        _hideViewReasonManager.Add(
            HideViewReason.NowTransition,
            () => _locationManager.CurrentLocationController != null && _locationManager.CurrentLocationController.Owner.Active
        );
        ClearScreen();
        // The type is put in capitals: area 3 of a type named Lake would give Area_LAKE_3, loaded
        // from the Area folder.
        var name = $"Area_{areaType.ToString().ToUpperInvariant()}_{areaId}";
        SceneObject area;
        try
        {
            area = await Spawn("Area/" + name);
        }
        catch (OperationCanceledException)
        {
            // Only a cancellation becomes null. A missing prefab still throws from Spawn, and in
            // both cases the old screen may already be gone.
            return null;
        }
        _splashPresenter.FadeoutSplash().Forget();
        area.Name = name;
        _playerManager.GetFishingPlayersPumloIds().ForEach(id => _playerAvatars.ShowAvatar(id));
        _playerManager.GetMarinaPlayersPumloIds().ForEach(id => _playerAvatars.HideAvatar(id));
        _boatManager.PlayOnTheBoat().Forget();
        _hideViewReasonManager.Clear();
        return area.Require<LocationController>();
    }

    public async Task OpenWithFadeIn()
    {
        // If the component ends during the fades, the wait throws and the hide reasons stay.
        await Task.WhenAll(_splashPresenter.FadeoutSplash(), _cover.FadeIn(1)).WaitAsync(Lifetime);
        _hideViewReasonManager.Clear();
    }

    /// <summary>Removes the last screen, but nothing the first time: a viewer may already have the owner's shared views open.</summary>
    private void ClearScreen()
    {
        if (_onceLoaded)
            _resourceManager.ClearScreenChildren();
        _onceLoaded = true;
    }

    private async Task<SceneObject> Spawn(string path)
    {
        // Bound to the component's lifetime and not to a caller's token, so a caller that stops
        // waiting does not stop the spawning.
        var screen = await _resourceManager.InstantiatePrefabToScreen(path, Lifetime);
        return screen != null ? screen : throw new InvalidOperationException($"The screen '{path}' is missing.");
    }
}
