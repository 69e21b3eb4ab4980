using System.Text.Json;

namespace Tesmira.Desktop;

/// <summary>
/// The app around the view, as small as a desktop allows: it signs the user in, says what to open, and hears what the view tells.
/// </summary>
internal sealed class HostApp : IDisposable
{
    private const float SecondsBetweenTries = 1;
    private static readonly TimeSpan PatienceWithDownload = TimeSpan.FromSeconds(0.8);
    private static readonly AppLocal<Place> Here = new(() => new Place());
    private readonly HostOptions _options;
    private readonly HostLog _log;
    private readonly CancellationTokenSource _end = new();
    private readonly Subject<HostEvent> _heard = new();
    private readonly Subject<string> _said = new();
    private readonly ReactiveProperty<string?> _trouble = new();
    private bool _isMuted;
    private ServerSession? _session;
    private ServerLink? _link;
    private (string Type, string Param) _launchOption = ("", "");

    private HostApp(HostOptions options)
    {
        _options = options;
        Settings = HostSettings.Load(options.SettingsFile);
        Settings.Language = options.Language ?? Settings.Language;
        Settings.Region = options.Region ?? Settings.Region;
        Settings.GraphicQuality = options.GraphicQuality ?? Settings.GraphicQuality;
        _log = new HostLog(options.UserFolder);
        App.Lifecycle.Quitting.Subscribe(_ => Dispose());
        App.Frame.Watch(static () => App.Screen.Largest)
            .Where(static _ => RawNativeMessageReceiver.Instance != null)
            .Subscribe(_ => Tell("VantorView", "NotifySizeChanged"));
    }

    /// <summary>The host of the running app, or null for a scene without one.</summary>
    public static HostApp? Running => Here.Value.Host;

    /// <summary>The host of the running app.</summary>
    public static HostApp Current => Running ?? throw new InvalidOperationException("This app runs without a host.");

    public HostSettings Settings { get; }

    /// <summary>What keeps the host from signing the user in, in words for the user; null when nothing does.</summary>
    public ReadOnlyReactiveProperty<string?> Trouble => _trouble;

    /// <summary>For pictures that the view hands over; only this user's programs write there.</summary>
    public string PictureFolder => Directory.CreateDirectory(Path.Combine(_options.UserFolder, "pictures")).FullName;

    /// <summary>Every event of the view, in order.</summary>
    public Observable<HostEvent> Heard => _heard;

    /// <summary>
    /// The view shows a window that stays. A Download window with nothing to fetch is gone again at once, so it counts only after a
    /// moment; what the host shows meanwhile makes way then.
    /// </summary>
    public Observable<Unit> Opened =>
        _heard
            .Where(static heard => heard is { Name: "Screen", Action: "Notify" } or { Name: "VantorView", Action: "Close" })
            .Select(static heard =>
                heard.Name == "VantorView" ? Observable.Never<Unit>()
                : heard.Text("screenName") == "AssetDownload" ? Observable.Timer(PatienceWithDownload)
                : Observable.Return(Unit.Default)
            )
            .Switch();

    /// <summary>Short messages for the user.</summary>
    public Observable<string> Said => _said;

    /// <summary>The servers behind the host, once they answer.</summary>
    public ServerLink Servers => _link ?? throw new InvalidOperationException("The local servers do not answer yet.");

    /// <summary>Begins its work beside the app that has just started.</summary>
    public static HostApp Start(HostOptions options)
    {
        var host = new HostApp(options);
        Here.Value.Host = host;
        host.KeepServersAsync(host._end.Token).Forget();
        return host;
    }

    /// <summary>The document that the view asks for: who is signed in, where the servers are, what to open.</summary>
    public string FetchAppDataJson() =>
        JsonSerializer.Serialize(
            new
            {
                Session = new
                {
                    SessionId = _session?.SessionId ?? "",
                    SessionToken = _session?.SessionToken ?? "",
                    pumloId = _session?.PumloId ?? "",
                    Xuid = _session?.Xuid ?? "",
                    DeviceKey = _session?.DeviceKey ?? "",
                },
                Configuration = new
                {
                    IsDebug = Settings.ShowDetails,
                    Environment = DeploymentTarget.Development,
                    DebugAppGatewayServerUrl = _session is null ? "" : _session.Address + "gateway/",
                    Settings.GraphicQuality,
                    Settings.TargetFrameRate,
                },
                NativeState = new
                {
                    Coin = _session?.Coin ?? 0,
                    Settings.Region,
                    Settings.Language,
                    MicMuted = _isMuted,
                },
                LaunchOption = new { _launchOption.Type, _launchOption.Param },
                ExperimentalSettings = new { AllowSuperHighFrameRate = true },
            }
        );

    /// <summary>Opens the view with a launch option; an empty one opens Home.</summary>
    /// <param name="param">Its details as JSON.</param>
    public void Launch(string launchOption, string param = "")
    {
        _launchOption = (launchOption, param);
        Tell("Vantor", "Launch");
    }

    /// <summary>Opens the view to watch a live.</summary>
    public void Watch(LiveOnAir live) => Launch("ClientRenderingViewer", JsonSerializer.Serialize(new { MediaId = live.Id }));

    /// <summary>The lives of others that can be watched now.</summary>
    public async Task<IReadOnlyList<LiveOnAir>> FetchLivesAsync(CancellationToken cancel) =>
        _link is null ? [] : [.. (await _link.FetchLivesAsync(cancel)).Where(live => live.Owner != _session?.PumloId)];

    /// <summary>Whether this is who is signed in.</summary>
    public bool IsUser(string pumloId) => pumloId == _session?.PumloId;

    /// <summary>Lets the servers do something for the user. Throws when they cannot be reached or refuse.</summary>
    public Task CallAsUserAsync(string path, object body, CancellationToken cancel) => Servers.CallAsync(_session!, path, body, cancel);

    /// <summary>Sends the view an event.</summary>
    public void Tell(string name, string action) => Tell($$"""{"name":"{{name}}","action":"{{action}}"}""");

    /// <inheritdoc cref="Tell(string, string)"/>
    public void Tell(string json)
    {
        var receiver = RawNativeMessageReceiver.Instance;
        if (receiver == null)
            throw new InvalidOperationException("The view does not listen yet.");
        receiver.SendEventFromNativeContext(json);
    }

    /// <summary>Shows the user a short message.</summary>
    public void Say(string message) => _said.OnNext(message);

    /// <summary>Takes what the view sends.</summary>
    public void Hear(string kind, string json)
    {
        _log.Write(kind, json);
        var heard = HostEvent.Parse(kind, json);
        _heard.OnNext(heard);
        switch (heard.Name, heard.Action)
        {
            case ("Url" or "WebView", "Open"):
                Browser.Open(heard.Text("url"));
                break;
            case ("GraphicSettings", "Edit"):
                Keep(settings =>
                {
                    settings.GraphicQuality = (GraphicQuality)heard.Number("graphicQuality");
                    settings.TargetFrameRate = (TargetFrameRate)heard.Number("targetFrameRate");
                });
                break;
            case ("Toast", "Show"):
                Say(heard.Text("message"));
                break;
            case ("Mic", "Mute"):
                _isMuted = heard.Truth("muted");
                Tell("State", "Updated");
                break;
        }
    }

    /// <summary>Changes the settings for good. The file may have changed meanwhile, and what holds for this run only does not belong there.</summary>
    public void Keep(Action<HostSettings> change)
    {
        var kept = HostSettings.Load(_options.SettingsFile);
        change(Settings);
        change(kept);
        kept.Save(_options.SettingsFile);
    }

    public void Dispose()
    {
        _end.Cancel();
        _link?.Dispose();
    }

    /// <summary>Signs in and opens the view. Servers that had to be started anew have another address, so the view hears of them.</summary>
    private async Task KeepServersAsync(CancellationToken cancel)
    {
        for (var isFirst = true; ; isFirst = false)
        {
            await SignInAsync(cancel);
            await App.Frame.Until(() => RawNativeMessageReceiver.Instance != null, cancel);
            if (isFirst)
                Launch("");
            else
                Tell("State", "Updated");
            await _link!.WaitForEndAsync(cancel);
        }
    }

    /// <summary>Tries until it works. What keeps it from working stands in <see cref="Trouble"/>, and once in the log.</summary>
    private async Task SignInAsync(CancellationToken cancel)
    {
        Localizer.Setup(Settings.Region, Settings.Language, deviceUtil: null);
        while (true)
        {
            var trouble = StorageCheck.TroubleOf(_options.UserFolder) ?? await TrySignInAsync(cancel);
            if (trouble is not null && trouble != _trouble.Value)
                App.Log.Warning(trouble);
            _trouble.Value = trouble;
            if (trouble is null)
                return;
            await App.Frame.Delay(SecondsBetweenTries, cancel, Clock.Real);
        }
    }

    /// <summary>Gives what to tell the user, or null when it worked.</summary>
    private async Task<string?> TrySignInAsync(CancellationToken cancel)
    {
        _link?.Dispose();
        _link = null;
        try
        {
            var link = await ServerLink.OpenAsync(_options.DataFolder, cancel);
            _session = await link.SignInAsync(_options.User, _session is null ? _options.Coins : null, _options.IsDebug, cancel);
            foreach (var command in _options.ServerCommands)
                await link.BehaveAsync(command);
            _link = link;
            return null;
        }
        catch (Exception error) when (error is not OperationCanceledException)
        {
            if (_trouble.Value is null)
                App.Log.Warning(error.Message);
            return Localizer.GetString(Label.HostNoServers);
        }
    }

    private sealed class Place
    {
        public HostApp? Host;
    }
}
