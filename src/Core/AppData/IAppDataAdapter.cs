namespace Tesmira.Core;

/// <summary>The source of the app data. An adapter asks the host once, when it is created.</summary>
public interface IAppDataAdapter
{
    NativeSession Session { get; }
    NativeConfiguration Configuration { get; }
    NativeState NativeState { get; }
    LaunchOption LaunchOption { get; }
    ExperimentalSettings ExperimentalSettings { get; }
    RemoteConfig RemoteConfig { get; }
}
