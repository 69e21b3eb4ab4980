namespace Tesmira.Core;

/// <summary>Reads the host's permission results: a name, a space, and "1" when it was granted.</summary>
public sealed class NativePluginBroadcaster(IRawNativeMessageBroadcaster broadcaster) : INativePluginBroadcaster
{
    public Observable<bool> RecordAudioPermission { get; } =
        broadcaster
            .OnPermissionResult.Select(static result => result.Split(' '))
            .Where(static words => words is ["recordAudio", _, ..])
            .Select(static words => words[1] == "1");

    public Observable<bool> LiveGameWebView { get; } = broadcaster.OnLiveGameWebViewEnter.Select(static _ => true).Merge(broadcaster.OnLiveGameWebViewExit.Merge(broadcaster.OnLiveGameWebViewNotSupported).Select(static _ => false));
}
