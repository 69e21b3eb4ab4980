namespace Tesmira.Core;

/// <summary>Where the app data comes from. Each new adapter has asked the host once.</summary>
public interface IAppDataAdapter
{
    NativeSession Session { get; }
    NativeConfiguration Configuration { get; }
    NativeState NativeState { get; }
    LaunchOption LaunchOption { get; }
    ExperimentalSettings ExperimentalSettings { get; }
    RemoteConfig RemoteConfig { get; }
}
