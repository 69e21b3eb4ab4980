/*
 * Switches the scenery between fishing spots and the harbour. Requests from
 * ScreenTransitionManager reach LoadLocation, which cancels a harbour load, puts the new spot in
 * place through OnLoadLocation and completes the request's Loaded source. When the current screen
 * becomes the marina, ShowMarina starts LoadMarinaScreen under a fresh token. Changes of phase
 * come from LocationManager's event to OnChangPhaseView and have no effect until a spot has been
 * loaded.
 */
namespace Tesmira.Fishing;

/// <summary>Shows the scenery of the current screen, a spot or the harbour, and changes it with the phase.</summary>
public sealed class AreaPresenter : Component
{
    /// <summary>
    /// Null until the first spot is loaded. It is kept while the harbour shows.
    /// </summary>
    private LocationController? _locationController;
    private CancellationTokenSource? _marinaLoadCts;

    [Authored]
    private readonly ScreenSpawner _screenSpawner;

    [Inject]
    private readonly LocationManager _locationManager;

    [Inject]
    private readonly PlayerManager _playerManager;

    [Inject]
    private readonly ScreenTransitionManager _screenTransitionManager;

    [Inject]
    private readonly AreaChangePhaseNotification _phaseNotification;

    [Inject]
    private readonly CanvasGroupController _canvasGroupController;

    [Inject]
    private readonly HideViewReasonManager _hideViewReasonManager;

    [Inject]
    private readonly StageObjects _stage;

    [Inject]
    private readonly ScreenTransitionController _cover;

    /// <summary>
    /// Unless immediate, the scenery changes behind the cover: slide in, change, slide out. The
    /// controller is checked again because the slide takes time, and the notification goes out only
    /// if ChangePhase returns true.
    /// </summary>
    public async Task OnChangPhaseView(PhaseCategory phase, bool immediate)
    {
        if (_locationController == null)
            return;
        var cover = immediate ? null : _cover;
        await (cover?.SlideIn() ?? Task.CompletedTask);
        if (_locationController != null && _locationController.ChangePhase(phase, _playerManager.IsOwner))
            _phaseNotification.Send(phase);
        await (cover?.SlideOut() ?? Task.CompletedTask);
    }

    /// <summary>
    /// With a null controller the previous spot stays current. Otherwise the controller is
    /// initialized and placed before its object is activated.
    /// </summary>
    public void OnLoadLocation(int locationIndex, LocationController? controller)
    {
        if (controller == null)
            return;
        _locationController = controller;
        _locationManager.CurrentLocationController = controller;
        controller.Initialize(locationIndex);
        controller.SetLocationTransform(locationIndex, _playerManager.IsOwner);
        _locationManager.SetLocationIndex(locationIndex);
        controller.Owner.Active = true;
    }

    /// <summary>Loads the harbour again, and cancels a load that is still under way.</summary>
    public void ShowMarina()
    {
        _marinaLoadCts?.Cancel();
        // Linked to the component's lifetime, so that the load also stops when the component goes.
        _marinaLoadCts = CancellationTokenSource.CreateLinkedTokenSource(Lifetime);
        LoadMarinaScreen(_marinaLoadCts.Token).Forget();
    }

    public async Task LoadMarinaScreen(CancellationToken cancel)
    {
        var marina = await _screenSpawner.LoadMarinaPrefab(cancel);
        // The harbour has a camera of its own.
        _stage.MainCam.Owner.Active = false;
        _cover.SetEnableLoadingIcon(false);
        // WaitAsync gives up only the waiting when cancelled. The slide itself goes on, but the
        // steps below no longer run.
        await _cover.SlideOut().WaitAsync(cancel);
        if (marina != null)
        {
            marina.Initialize();
            marina.Owner.Active = true;
            await _screenSpawner.OpenWithFadeIn().WaitAsync(cancel);
            await Task.WhenAll(marina.SetupMarinaUI(), marina.SetupMarinaAvatar()).WaitAsync(cancel);
            await marina.CheckAndPlayDirecting().WaitAsync(cancel);
            marina.CompleteMarinaSetup();
        }
        // Reached even without a marina, but not after a cancelled load.
        _cover.FadeIn(0).Forget();
        _hideViewReasonManager.Clear();
    }

    protected override void OnStart()
    {
        _locationManager.OnChangPhaseView += OnChangPhaseView;
        _screenTransitionManager
            .OnAreaLocation.Subscribe(request => LoadLocation(request.AreaId, request.LocationIndex, request.AreaType, request.Loaded).Forget())
            .AddTo(this);
        _screenTransitionManager.CurrentScreenType.Where(screen => screen == ScreenType.Marina).Subscribe(_ => ShowMarina()).AddTo(this);
        _locationManager.EnableArea.Where(_ => _locationController != null).Subscribe(shown => _locationController!.Owner.Active = shown).AddTo(this);
    }

    /// <summary>
    /// The other subscriptions end through AddTo. This plain event has to be detached by hand.
    /// </summary>
    protected override void OnDestroy() => _locationManager.OnChangPhaseView -= OnChangPhaseView;

    private async Task LoadLocation(int areaId, int locationIndex, AreaType areaType, TaskCompletionSource loaded)
    {
        // Cancelled first, so that the harbour's remaining steps don't run over the new spot.
        _marinaLoadCts?.Cancel();
        try
        {
            OnLoadLocation(locationIndex, await _screenSpawner.LoadLocationScreen(areaId, areaType));
        }
        catch (Exception error)
        {
            // Whoever asked for the spot gets the failure through Loaded, as nobody awaits this
            // method.
            loaded.TrySetException(error);
            return;
        }
        // Removes the fade that an interrupted return to the harbour may have left.
        _cover.FadeForceReset();
        _canvasGroupController.SetActive(true);
        // Completed last: those who wait for it find the spot active and the canvas on.
        loaded.TrySetResult();
    }
}
