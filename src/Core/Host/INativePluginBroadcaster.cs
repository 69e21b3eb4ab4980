namespace Tesmira.Core;

/// <summary>The user's answers to what the host asked them.</summary>
public interface INativePluginBroadcaster
{
    /// <summary>True when the microphone may be used.</summary>
    Observable<bool> RecordAudioPermission { get; }

    /// <summary>True when the host has opened a web game, false when it has closed it or cannot show it.</summary>
    Observable<bool> LiveGameWebView { get; }
}
