namespace Tesmira.Desktop;

/// <summary>The host's own word, since a desktop asks the user nothing.</summary>
internal sealed class DesktopAppPermission : IAppPermission
{
    public bool HasCameraPermission() => HostApp.Current.Settings.MayUseCamera == true;

    public void RequestCameraPermission() => HostApp.Current.Get<CameraQuestion>().Show();

    public bool HasRecordAudioPermission() => HostApp.Current.Settings.MayListen;

    public void RequestRecordAudioPermission() => HostApp.Current.Get<MicrophoneQuestion>().Show();
}
