namespace Tesmira.Core;

/// <summary>What the user lets the program do with their device.</summary>
public interface IAppPermission
{
    bool HasCameraPermission();

    bool HasRecordAudioPermission();

    /// <summary>Asks the user. The answer comes through <see cref="INativePluginBroadcaster.CameraPermission"/>.</summary>
    void RequestCameraPermission();

    /// <summary>Asks the user. The answer comes through <see cref="INativePluginBroadcaster.RecordAudioPermission"/>.</summary>
    void RequestRecordAudioPermission();
}
