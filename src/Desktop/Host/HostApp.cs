using System.Net;
using System.Net.Http;
using System.Text.Json;
using System.Text.Json.Nodes;

namespace Tesmira.Desktop;

/// <summary>
/// The app around the view, as small as a desktop allows: it signs the user in, says what to open, and passes events both ways. Each
/// <see cref="HostHandler"/> responds to some of them.
/// </summary>
internal sealed partial class HostApp : IDisposable
{
    /// <summary>The servers notice by themselves that a user has gone, so closing the program waits no longer than this to tell them.</summary>
    private const float LeaveTimeoutSeconds = 3;

    private static readonly TimeSpan DownloadWindowDelay = TimeSpan.FromSeconds(0.8);
    private static readonly AppLocal<HostSlot> CurrentSlot = new(() => new HostSlot());
    private readonly HostLog _log;
    private readonly CancellationTokenSource _end = new();
    private readonly Subject<HostEvent> _viewEvents = new();
    private readonly Subject<ToastMessage> _toasts = new();
    private readonly ReactiveProperty<int> _pendingResponses = new();
    private (string Type, string Param) _launchOption = ("", "");

    private HostApp(HostOptions options)
    {
        Options = options;
        MakePrivate(Path.Combine(options.DataFolder, "users"));
        Settings = HostSettings.Load(options.SettingsFile, out var invalid);
        Settings.Language = options.Language ?? Settings.Language;
        Settings.Region = options.Region ?? Settings.Region;
        Settings.GraphicQuality = options.GraphicQuality ?? Settings.GraphicQuality;
        Localizer.Setup(Settings.Region, Settings.Language, deviceUtil: null);
        if (invalid.Count > 0)
            ShowNotice(Localizer.GetString(Label.HostOddSettings), string.Join('\n', invalid));
        _log = new HostLog(options.UserFolder);
        App.Log.Written.Subscribe(entry => _log.Write("log", entry.ToString()));
        App.Bundles.Downloads.Subscribe(download => _log.Write("bundle", download.ToString()));
        App.Lifecycle.Quitting.Subscribe(_ => Dispose());
        App.Frame.Watch(static () => App.Screen.Largest)
            .Where(static _ => RawNativeMessageReceiver.Instance != null)
            .Subscribe(_ => SendToView("VantorView", "NotifySizeChanged"));
    }

    /// <summary>The host of the running app, or null for a scene without one.</summary>
    public static HostApp? Running => CurrentSlot.Value.Host;

    /// <summary>The host of the running app.</summary>
    public static HostApp Current => Running ?? throw new InvalidOperationException("This app runs without a host.");

    public HostOptions Options { get; }

    public HostSettings Settings { get; }

    /// <summary>
    /// Counts how often the view was opened or closed, or a live ended. Code that waits for a response before it shows something compares this before
    /// and after: if it has changed, the user has gone elsewhere and must not be interrupted.
    /// </summary>
    public int NavigationCount { get; private set; }

    /// <summary>What the view was last opened with.</summary>
    public LaunchOption LaunchOption => new() { Type = _launchOption.Type, Param = _launchOption.Param };

    /// <summary>Whether the view is open or opening.</summary>
    public static bool IsViewOpen => App.Scene.Get<Router>() is { IsCloseState: false };

    /// <summary>Called once when the view has closed. The front page is shown only if this doesn't open the view again.</summary>
    public Action? OpenNext { get; set; }

    public IReadOnlyList<HostHandler> Handlers { get; set; } = [];

    /// <summary>For pictures that the view hands over; only this user's programs write there.</summary>
    public string PictureFolder => Directory.CreateDirectory(Path.Combine(Options.UserFolder, "pictures")).FullName;

    /// <summary>Every event of the view, in order.</summary>
    public Observable<HostEvent> ViewEvents => _viewEvents;

    /// <summary>
    /// Fires when the view shows a window that stays. The front page and the splash screen make way then. A Download window closes at once if there
    /// is nothing to fetch, so it counts only after a moment.
    /// </summary>
    public Observable<Unit> WindowOpened =>
        _viewEvents
            .Where(static viewEvent => viewEvent is { Name: "Screen", Action: "Notify" } or { Name: "VantorView", Action: "Close" })
            .Select(static viewEvent =>
                viewEvent.Name == "VantorView" ? Observable.Never<Unit>()
                : viewEvent.Text("screenName") == "AssetDownload" ? Observable.Timer(DownloadWindowDelay)
                : Observable.Return(Unit.Default)
            )
            .Switch();

    /// <summary>Short messages for the user.</summary>
    public Observable<ToastMessage> Toasts => _toasts;

    /// <summary>How many responses the user is waiting for.</summary>
    public ReadOnlyReactiveProperty<int> PendingResponses => _pendingResponses;

    /// <summary>The notices that the user has yet to read.</summary>
    public Queue<(string Text, string Details)> Notices { get; } = [];

    /// <summary>Creates the host of the running app, and begins to sign the user in.</summary>
    public static HostApp Start(HostOptions options)
    {
        var host = new HostApp(options);
        CurrentSlot.Value.Host = host;
        host.StaySignedInAsync(host._end.Token).Forget();
        return host;
    }

    /// <summary>The one handler or screen of this class.</summary>
    public T Get<T>()
        where T : HostHandler
    {
        // Without LINQ, since some ask in every frame.
        for (var i = 0; i < Handlers.Count; i++)
            if (Handlers[i] is T handler)
                return handler;
        throw new InvalidOperationException($"There is no {typeof(T).Name}.");
    }

    /// <summary>The app data that the view requests: who is signed in, where the servers are, what to open.</summary>
    public string FetchAppDataJson()
    {
        var document = new
        {
            Session = new
            {
                SessionId = _session?.SessionId ?? "",
                SessionToken = _session?.SessionToken ?? "",
                // The view spells this one key with a small letter.
                pumloId = _session?.PumloId ?? "",
                Xuid = _session?.Xuid ?? "",
                DeviceKey = _session?.DeviceKey ?? "",
            },
            Configuration = new
            {
                Options.IsDebug,
                Environment = Options.IsDebug ? DeploymentTarget.Development : DeploymentTarget.Production,
                ServerUrl = _session?.Address ?? "",
                Settings.GraphicQuality,
                Settings.TargetFrameRate,
                AvatarImageHashKeys = _session?.HashKeys ?? new(),
            },
            NativeState = new
            {
                Coin = _profile.Value?.Coin ?? 0,
                CoinCampaignStatus = _profile.Value?.Sale?.Status ?? 0,
                CountDownCoinCampaignEndTime = _profile.Value?.Sale?.EndTime ?? 0,
                ShowViewerUi = true,
                Settings.Region,
                Settings.Language,
            },
            LaunchOption = new { _launchOption.Type, _launchOption.Param },
            ExperimentalSettings = new { AllowSuperHighFrameRate = true },
            RemoteConfig = new
            {
                feature_show_color_exchangeable_gacha_notice = $"{!Settings.KnowsGachas && _profile.Value?.HasDrawn != true}",
                // Who has yet to choose the colours of a draw is asked at the next gacha, not whenever they want to dress.
                feature_check_gacha_undetermined_item_in_closet = "False",
            },
        };
        var appData = (JsonObject)JsonSerializer.SerializeToNode(document)!;
        foreach (var handler in Handlers)
            handler.AddAppData(appData);
        return appData.ToJsonString();
    }

    /// <summary>
    /// Opens the view with a launch option; an empty one opens Home. Does nothing while the view is open or opening, for example when somebody taps
    /// two tiles.
    /// </summary>
    /// <param name="param">Its details as JSON.</param>
    public void Launch(string launchOption, string param = "")
    {
        if (IsViewOpen)
            return;
        _launchOption = (launchOption, param);
        CountNavigation();
        SendToView("Vantor", "Launch");
    }

    /// <summary>The same with details as an object, such as <c>new { MediaId = 7 }</c>.</summary>
    public void Launch(string launchOption, object param) => Launch(launchOption, JsonSerializer.Serialize(param));

    /// <summary>Goes on to something else. If the view is open, it closes first.</summary>
    public void LeaveViewFor(Action next)
    {
        if (!IsViewOpen)
        {
            next();
            return;
        }
        OpenNext = next;
        SendToView("VantorView", "RequestClose");
    }

    /// <summary>Sends the view an event.</summary>
    /// <param name="param">For example <c>new { percentage = 40 }</c>.</param>
    public void SendToView(string name, string action, object? param = null) =>
        SendToView(
            JsonSerializer.Serialize(
                new
                {
                    name,
                    action,
                    param,
                }
            )
        );

    /// <summary>Sends the view an event that is already JSON.</summary>
    public void SendToView(string json)
    {
        var receiver = RawNativeMessageReceiver.Instance;
        if (receiver == null)
            throw new InvalidOperationException("The view does not listen yet.");
        receiver.SendEventFromNativeContext(json);
    }

    /// <summary>Makes the view read its app data again.</summary>
    public void SendStateUpdated() => SendToView("State", "Updated");

    /// <summary>Shows the user a short message.</summary>
    public void ShowToast(string message) => _toasts.OnNext(new(message));

    /// <summary>Tells the user something that no longer matters once the view has closed, such as how their call stands.</summary>
    public void ShowToastInView(string message) => _toasts.OnNext(new(message, End: ToastEnd.WithView));

    /// <summary>Tells the user something about the page of the view on which they are.</summary>
    public void ShowToastOnPage(string message) => _toasts.OnNext(new(message, End: ToastEnd.WithPage));

    /// <summary>Tells the user why a request to the servers failed.</summary>
    public void ShowToast(HttpRequestException error) => ShowToast(ReasonOf(error));

    /// <summary>The reason as a text for the user, for callers that don't show it as a toast.</summary>
    public static string ReasonOf(HttpRequestException error) =>
        error.StatusCode switch
        {
            // A server that has nothing to say to the user leaves its message empty.
            HttpStatusCode.BadRequest => error.Message is { Length: > 0 } message ? message : Localizer.GetString(Label.ServerErrorErrorRetryMessage),
            HttpStatusCode.InsufficientStorage => Localizer.GetString(Label.StorageFull),
            null => Localizer.GetString(Label.ServerErrorNetworkError),
            _ => Localizer.GetString(Label.ServerErrorErrorRetryMessage),
        };

    /// <summary>Shows the user a short message with a tick, when what they wanted is done.</summary>
    public void ShowDoneToast(string message) => _toasts.OnNext(new(message, IsDone: true));

    /// <summary>The same for something that was saved. A button opens its folder.</summary>
    public void ShowSavedToast(string message, string folder) => _toasts.OnNext(new(message, IsDone: true, folder));

    /// <summary>Says what the user has given, beside the people onto whom it falls.</summary>
    public void ShowGiftToast(string message) => _toasts.OnNext(new(message, IsDone: true, IsOfGift: true));

    /// <summary>
    /// Shows that a response is on its way until it arrives. Throws an <see cref="OperationCanceledException"/> if the user has gone elsewhere by
    /// then.
    /// </summary>
    public async Task<T> AwaitWithSpinnerAsync<T>(Task<T> task)
    {
        var countBefore = NavigationCount;
        _pendingResponses.Value++;
        try
        {
            var response = await task;
            ThrowIfGoneSince(countBefore);
            return response;
        }
        finally
        {
            if (NavigationCount == countBefore)
                _pendingResponses.Value--;
        }
    }

    /// <summary>The same for what opens a sheet. It waits for whoever has begun to write meanwhile, since the sheet would take their next keys.</summary>
    public async Task<T> AwaitToOpenAsync<T>(Task<T> task)
    {
        var countBefore = NavigationCount;
        var response = await AwaitWithSpinnerAsync(task);
        if (!Interruption.IsWriting)
            return response;
        // A press on the send button has already left the field.
        await App.Frame.Until(static () => !Interruption.IsWriting && !Interruption.IsPressing, _end.Token);
        ThrowIfGoneSince(countBefore);
        // They may begin the next comment just now.
        App.Ui.GuardFirstMoment();
        return response;
    }

    /// <summary>Shows the user something that stays until it is read.</summary>
    public void ShowNotice(string text, string details = "")
    {
        App.Log.Warning($"{text} {details}");
        Notices.Enqueue((text, details));
    }

    /// <summary>Receives an event from the view.</summary>
    public void ReceiveFromView(string kind, string json)
    {
        _log.Write(kind, json);
        var viewEvent = HostEvent.Parse(kind, json);
        if (viewEvent is { Name: "VantorView", Action: "Close" } or { Name: "ClientRenderingStreamer", Action: "Finish" })
            CountNavigation();
        _viewEvents.OnNext(viewEvent);
    }

    /// <summary>Changes the settings and saves them. Applies the change to the file as it is now, without the options for this run.</summary>
    public void ChangeSettings(Action<HostSettings> change)
    {
        var saved = HostSettings.Load(Options.SettingsFile, out _);
        change(Settings);
        change(saved);
        saved.Save(Options.SettingsFile);
    }

    /// <summary>
    /// The last tasks when the program ends: finishes what is being saved, and tells the servers that the user has gone.
    /// </summary>
    public static Task FinishAsync()
    {
        var leaving = Task.WhenAll(Current.Handlers.Select(static handler => handler.LeaveOnQuitAsync()));
        return Task.WhenAll(App.UnsavedWork.SaveAsync(), leaving.Within(LeaveTimeoutSeconds));
    }

    public void Dispose()
    {
        _end.Cancel();
        _link?.Dispose();
    }

    /// <summary>Called when the user goes elsewhere. They no longer wait for responses that are still to come.</summary>
    private void CountNavigation()
    {
        NavigationCount++;
        _pendingResponses.Value = 0;
    }

    private void ThrowIfGoneSince(int navigationCount)
    {
        if (NavigationCount != navigationCount)
            throw new OperationCanceledException("The user has gone elsewhere.");
    }

    private static void MakePrivate(string folder)
    {
        try
        {
            Directory.CreateDirectory(folder);
            if (!OperatingSystem.IsWindows())
                File.SetUnixFileMode(
                    folder,
                    File.GetUnixFileMode(folder) & (UnixFileMode.UserRead | UnixFileMode.UserWrite | UnixFileMode.UserExecute)
                );
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            // StorageCheck tells the user about a folder that can't be written, before signing in.
        }
    }

    private sealed class HostSlot
    {
        public HostApp? Host;
    }
}
