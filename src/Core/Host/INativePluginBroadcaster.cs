namespace Tesmira.Core;

/// <summary>The user's answers to what the host asked them, and what the host's own views do.</summary>
public interface INativePluginBroadcaster
{
    /// <summary>True when the camera may be used.</summary>
    Observable<bool> CameraPermission { get; }

    /// <summary>True when the microphone may be used.</summary>
    Observable<bool> RecordAudioPermission { get; }

    /// <summary>True when the host's web view of a live game opens, false when it closes or cannot open.</summary>
    Observable<bool> LiveGameWebView { get; }
}
