/*
 * Subscribes in its constructor to the host's launch, close and update events and turns them into
 * action. An opening marks the router as open, reads the app data, sets up the language, waits for
 * closed windows to go, and then starts with the download or the requested window. Closing cancels
 * an opening that still waits, through the token source that Open creates.
 */
namespace Tesmira.Features;

/// <summary>Opens and closes the view whenever the host asks for it.</summary>
public sealed class OpenAvatarNavigator
{
    private static readonly TimeSpan DownloadMaxAge = TimeSpan.FromHours(1);
    private readonly AppDataHolder _appDataHolder;
    private readonly AppDataInitializer.Factory _appDataInitializerFactory;
    private readonly DownloadService _downloadService;
    private readonly IDeviceUtil _deviceUtil;
    private readonly AbstractPresenterFactory _windows;
    private CancellationTokenSource? _openCts;

    public OpenAvatarNavigator(
        NativeEventInputBroadcaster broadcaster,
        AppLifecycleService appLifecycleService,
        AppDataHolder appDataHolder,
        AppDataInitializer.Factory appDataInitializerFactory,
        DownloadService downloadService,
        IDeviceUtil deviceUtil,
        AbstractPresenterFactory windows
    )
    {
        _appDataHolder = appDataHolder;
        _appDataInitializerFactory = appDataInitializerFactory;
        _downloadService = downloadService;
        _deviceUtil = deviceUtil;
        _windows = windows;
        ConfigurationCdn.Follow(appDataHolder);
        On(broadcaster.NativeEventInputVantor, NativeEventInput.Action.Launch, Open);
        On(broadcaster.NativeEventInputVantorView, NativeEventInput.Action.RequestClose, Close);
        // Passes false so that an update in the middle of a session leaves the launch option
        // alone.
        On(broadcaster.NativeEventInputState, NativeEventInput.Action.Updated, () => ReadAppData(updateLaunchOption: false));
        // Closing the view cancels an opening that is still running.
        appLifecycleService.OnClosing.Subscribe(_ => CancellationTokenSourceHelper.SafeRelease(ref _openCts));
    }

    /// <summary>Opens the view; while it is open this does nothing.</summary>
    public void Open()
    {
        var router = RootNavigator.GetRouter();
        if (!router.IsCloseState)
            return;
        // Set before the asynchronous part, so a second launch event during the wait finds the
        // view open and is ignored.
        router.MarkAsOpen();
        TryOpenAsync(router, CancellationTokenSourceHelper.Recreate(ref _openCts)).Forget();
    }

    public void Close() => RootNavigator.GetRouter().GoToVantorCloseState(startFromDownload: true);

    /// <summary>If opening fails, closes the view, so that the host can try again.</summary>
    private async Task TryOpenAsync(Router router, CancellationToken cancellationToken)
    {
        // Cancellation passes by the filter: it comes from a closing, and closing again would send
        // the host a second close event.
        try
        {
            await OpenAsync(router, cancellationToken);
        }
        catch (Exception error) when (error is not OperationCanceledException)
        {
            App.Log.Error(error);
            Close();
        }
    }

    private async Task OpenAsync(Router router, CancellationToken cancellationToken)
    {
        // Must come first, since the region, language and launch option used below are taken from
        // the holder afterwards.
        ReadAppData(updateLaunchOption: true);
        var state = _appDataHolder.State;
        Localizer.Setup(state.Region, state.Language, _deviceUtil);
        // Windows that were just closed are there until the end of the frame; the new ones wait for that.
        if (router.HasAliveWindow)
            await App.Frame.Next(cancellationToken);
        // StartFromDownload is true until the first closing, and then whatever the last closing
        // passed; Close here passes true. The age and the entry point therefore matter only after
        // a closing that passed false.
        if (router.StartFromDownload || ShouldStartFromDownload())
            router.GoToAssetDownload();
        else
            router.Open(_appDataHolder.LaunchOption);
    }

    /// <summary>
    /// With a last success at 10:00, an opening at 10:59 may skip the download, while one at 11:00
    /// starts with it. An entry point can demand it at any age; an option without an entry point
    /// can't.
    /// </summary>
    private bool ShouldStartFromDownload() =>
        DateTime.Now - _downloadService.LastAssetDownloadSucceeded >= DownloadMaxAge
        || _windows.FindEntryPoint(_appDataHolder.LaunchOption) is (_, { BeginsWithDownload: true });

    private void ReadAppData(bool updateLaunchOption) => _appDataInitializerFactory.Create().Initialize(updateLaunchOption);

    private static void On(Observable<NativeEventInput> events, NativeEventInput.Action action, Action react) =>
        events.Where(input => input.EventAction == action).Subscribe(_ => react());
}
