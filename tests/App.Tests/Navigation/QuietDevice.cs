namespace Tesmira.Features;

/// <summary>A device that says and does nothing by itself. Its user allows everything but the camera.</summary>
internal sealed class QuietDevice : IDeviceUtil, IAppPermission, ITrackingCamera
{
    public bool HasCameraPermission() => false;

    public void RequestCameraPermission() { }

    /// <summary>What the user answers when they are asked for their microphone; null when they have allowed it before.</summary>
    public bool? AllowsMicrophone { get; set; }

    public bool HasRecordAudioPermission() => AllowsMicrophone is null;

    public void RequestRecordAudioPermission() =>
        RawNativeMessageReceiver.Instance!.OnPermissionResult(AllowsMicrophone == true ? "recordAudio 1" : "recordAudio 0");

    public void Start() { }

    public void Stop() { }

    public void SetAutoAdjust(bool auto) { }

    public string? GetTrackingData() => null;

    public void NativeDebugLog(string log) { }

    public void ShowToast(string message, ToastStyle style) { }

    public string FormatDate(string date, DateFormat format) => date;

    public string GetPluralType(int number) => IDeviceUtil.PluralTypeDefault;

    public string FormatOrdinalString(int number) => $"{number}";

    public void Vibrate(int milliseconds, int amplitude) { }

    public void VibrateWaveform(WaveformVibrations waveform, int repeat) { }

    public void StopVibrate() { }

    public string GetThermalState() => "";
}
