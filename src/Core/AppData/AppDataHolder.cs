using System.Text.Json;

namespace Tesmira.Core;

public interface IAppPumloIdHolder
{
    /// <summary>The signed-in user's id.</summary>
    string PumloId { get; }
}

/// <summary>The host's data as it was read last.</summary>
public sealed class AppDataHolder : IAppPumloIdHolder
{
    private const string Masked = "***";

    private readonly ReactiveProperty<NativeState> _nativeState;
    private readonly ReactiveProperty<ExperimentalSettings> _experimentalSettings;
    private readonly ReactiveProperty<RemoteConfig> _remoteConfig;
    private readonly Subject<Unit> _onUpdated = new();
    private IAppDataAdapter _adapter;

    public AppDataHolder(IAppDataAdapter adapter, IConfiguration configuration)
    {
        _adapter = adapter;
        _nativeState = new ReactiveProperty<NativeState>(adapter.NativeState);
        _experimentalSettings = new ReactiveProperty<ExperimentalSettings>(adapter.ExperimentalSettings);
        _remoteConfig = new ReactiveProperty<RemoteConfig>(adapter.RemoteConfig);
        LaunchOption = adapter.LaunchOption;
        Initialize(adapter, configuration, updateLaunchOption: true);
    }

    public string SessionId => _adapter.Session.SessionId;
    public string SessionToken => _adapter.Session.SessionToken;
    public string PumloId => _adapter.Session.PumloId;
    public string Xuid => _adapter.Session.Xuid;
    public string DeviceKey => _adapter.Session.DeviceKey;
    public NativeState State => _adapter.NativeState;
    public NativeConfiguration NativeConfiguration => _adapter.Configuration;
    public ReadOnlyReactiveProperty<NativeState> NativeState => _nativeState;
    public ReadOnlyReactiveProperty<ExperimentalSettings> ExperimentalSettings => _experimentalSettings;
    public ReadOnlyReactiveProperty<RemoteConfig> RemoteConfig => _remoteConfig;
    public LaunchOption LaunchOption { get; set; }

    /// <summary>Emits after each reading of the host's data.</summary>
    public Observable<Unit> OnUpdated => _onUpdated;

    public bool IsPumloLogin => PumloId != "" && SessionToken != "";

    /// <summary>Adopts what the adapter has read. Subscribers are notified each time, whether something changed or not.</summary>
    public void Initialize(IAppDataAdapter adapter, IConfiguration configuration, bool updateLaunchOption)
    {
        _adapter = adapter;
        configuration.SetConfiguration(adapter.Configuration);
        if (updateLaunchOption)
            LaunchOption = adapter.LaunchOption;
        _nativeState.OnNext(adapter.NativeState);
        _experimentalSettings.OnNext(adapter.ExperimentalSettings);
        _remoteConfig.OnNext(adapter.RemoteConfig);
        _onUpdated.OnNext(Unit.Default);
    }

    /// <summary>The text without the session's token and keys, for what developers are shown.</summary>
    public string MaskSecrets(string text) =>
        ((string[])[SessionToken, SessionId, DeviceKey])
            .Where(static secret => secret != "")
            .Aggregate(text, static (rest, secret) => rest.Replace(secret, Masked));

    /// <summary>All sections, for a developer to read. The session's secrets are masked.</summary>
    public override string ToString()
    {
        var session = new NativeSession
        {
            SessionId = Masked,
            SessionToken = Masked,
            PumloId = PumloId,
            Xuid = Xuid,
            DeviceKey = Masked,
        };
        (string Name, object Record)[] records =
        [
            ("Session", session),
            ("NativeConfiguration", NativeConfiguration),
            ("NativeState", State),
            ("LaunchOption", LaunchOption),
            ("ExperimentalSettings", _adapter.ExperimentalSettings),
        ];
        return string.Concat(records.Select(section => $"[{section.Name}]\n{JsonSerializer.Serialize(section.Record)}\n\n"))
            + $"[RemoteConfig]\n{_adapter.RemoteConfig}\n\n";
    }
}

/// <summary>Reads the host's data again. Needs a new instance each time, since the adapter only asks the host when it is created.</summary>
public sealed class AppDataInitializer(AppDataHolder appDataHolder, IAppDataAdapter appDataAdapter, IConfiguration configuration)
{
    public void Initialize(bool updateLaunchOption) => appDataHolder.Initialize(appDataAdapter, configuration, updateLaunchOption);

    public sealed class Factory : Factory<AppDataInitializer>;
}
