namespace Tesmira.Desktop;

/// <summary>Camera and microphone permissions as the host's settings hold them, since a desktop system doesn't ask the user.</summary>
internal sealed class DesktopAppPermission : IAppPermission
{
    public bool HasCameraPermission() => HostApp.Current.Settings.MayUseCamera == true;

    public void RequestCameraPermission() => HostApp.Current.Get<CameraQuestion>().Show();

    public bool HasRecordAudioPermission() => HostApp.Current.Get<MicrophoneQuestion>().IsAnswered;

    public void RequestRecordAudioPermission() => HostApp.Current.Get<MicrophoneQuestion>().Show();
}
