/*
 * Parses the host's JSON once and hands out its parts, so later changes at the host don't show
 * here.
 */
namespace Tesmira.Desktop;

/// <summary>The app data from the host, read when this object is created.</summary>
internal sealed class DesktopAppDataAdapter : IAppDataAdapter
{
    private readonly AppData _data = AppData.Parse(HostApp.Current.FetchAppDataJson());

    /// <summary>
    /// Field initializers run before the constructor's body, so the data is already parsed here.
    /// </summary>
    public DesktopAppDataAdapter() => RemoteConfig = new RemoteConfig(_data.RemoteConfig, DateTime.UtcNow);

    public NativeSession Session => _data.Session;
    public NativeConfiguration Configuration => _data.Configuration;
    public NativeState NativeState => _data.NativeState;
    public LaunchOption LaunchOption => _data.LaunchOption;
    public ExperimentalSettings ExperimentalSettings => _data.ExperimentalSettings;
    public RemoteConfig RemoteConfig { get; }
}
