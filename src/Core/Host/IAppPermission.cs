namespace Tesmira.Core;

/// <summary>What the user lets the program do with their device.</summary>
public interface IAppPermission
{
    bool HasCameraPermission();

    bool HasRecordAudioPermission();

    /// <summary>Asks the user. The answer comes through <see cref="NativePluginBroadcaster.CameraPermission"/>.</summary>
    void RequestCameraPermission();

    /// <summary>Asks the user. The answer comes through <see cref="NativePluginBroadcaster.RecordAudioPermission"/>.</summary>
    void RequestRecordAudioPermission();
}
