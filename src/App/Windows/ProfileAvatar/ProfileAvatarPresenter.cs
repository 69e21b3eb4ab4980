/*
 * Fetches the room, pushes the room's window on top of its own and switches the main camera off
 * while that is shown. Setup runs once from OnStart and stops early if the launch option names no
 * profile or the room's version isn't available. After that, the subscriptions pass full screen,
 * interface visibility and close requests between host, services and router. OnDestroy gives back
 * what setup took.
 */
namespace Tesmira.Features;

/// <summary>Shows the avatar of the user whom the host names, in their room. It draws nothing itself: the room's window lies over it.</summary>
public sealed class ProfileAvatarPresenter : AbstractPresenter
{
    [Inject]
    private readonly ErrorHandler _errorHandler;

    [Inject]
    private readonly ProfileAvatarService _profileAvatarService;

    [Inject]
    private readonly INativeInterfaceOutput _host;

    [Inject]
    private readonly NativeEventInputBroadcaster _broadcaster;

    [Inject]
    private readonly AppLifecycleService _appLifecycleService;

    [Inject]
    private readonly ScreenshotService _screenshotService;

    [Inject]
    private readonly AvatarGesture _avatarGesture;

    [Inject]
    private readonly IConfiguration _configuration;

    [Inject]
    private readonly RoomService _roomService;

    [Inject]
    private readonly AppDataHolder _appDataHolder;

    /// <summary>
    /// The camera that setup switched off. Null until then, so closing during the fetch leaves the
    /// cameras alone.
    /// </summary>
    private Camera? _mainCamera;

    protected override void OnStart() => SetupAsync(Lifetime).Forget();

    protected override void OnDestroy()
    {
        ResetMainCamera();
        _profileAvatarService.Release();
        _screenshotService.ResetCamera();
    }

    private async Task SetupAsync(CancellationToken cancel)
    {
        if (ProfileAvatarLaunchOption.GetProfilePumloId(_appDataHolder.LaunchOption) == "")
        {
            App.Log.Warning("The host names nobody whose profile to show.");
            Router.GoToVantorCloseState(startFromDownload: false);
            return;
        }
        await FetchRoomAsync(cancel);
        if (!_roomService.IsAvailableVersion(_configuration.Version))
            return;
        // Comes before the push, because the room's name for the host depends on this flag.
        _profileAvatarService.SetIsFullScreen(false);
        _broadcaster
            .NativeEventInputProfileAvatarDetails.Where(static input => input.EventAction == NativeEventInput.Action.SetFullScreen)
            .Subscribe(_ => _profileAvatarService.SetIsFullScreen(true))
            .AddTo(this);
        Router.Push(WindowType.Room);
        // Kept in the field so that the same camera is switched on again, whichever is the main
        // one by then.
        _mainCamera = App.Scene.MainCamera;
        if (_mainCamera != null)
            _mainCamera.Enabled = false;
        // Gives the camera back as soon as closing begins; OnDestroy does it again, which changes
        // nothing.
        _appLifecycleService.OnClosing.Take(1).Subscribe(_ => ResetMainCamera()).AddTo(this);
        // Skips the value held at subscription, so the host hears only of changes: hidden true
        // sends visible false.
        _avatarGesture
            .ShouldUiHidden.Skip(1)
            .Subscribe(isHidden => _host.SendEvent(NativeEventOutput.MakeStatusBarSetVisibleEvent(!isHidden)))
            .AddTo(this);
        _profileAvatarService.OnCloseRequested.Subscribe(_ => Router.GoToVantorCloseState(startFromDownload: false)).AddTo(this);
    }

    /// <summary>Retries without an error dialog, whose button the host's sheet would cover. The loading display shows the failure.</summary>
    private async Task FetchRoomAsync(CancellationToken cancel)
    {
        // One wait spans all attempts and ends with the method, also when it is cancelled.
        using var wait = MyResources.Waits.Begin();
        await NetworkUtil.SilentRetryAsync(TryAsync, _errorHandler, cancel);

        async Task<APIResponse<LiveGameForPrepare?>> TryAsync(CancellationToken end)
        {
            var response = await _roomService.TryFetchRoomLiveGameAsync(end);
            // Marks the wait as failed but still returns the response, from which the retry helper
            // learns the outcome.
            if (!response.Ok)
                wait.Fail();
            return response;
        }
    }

    private void ResetMainCamera()
    {
        if (_mainCamera != null)
            _mainCamera.Enabled = true;
    }
}
