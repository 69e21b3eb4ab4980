namespace Tesmira.Features;

/// <summary>A device that says and does nothing by itself. Its user allows everything but the camera.</summary>
internal sealed class QuietDevice : IDeviceUtil, IAppPermission, ITrackingCamera
{
    public bool HasCameraPermission() => false;

    public void RequestCameraPermission() { }

    public bool HasRecordAudioPermission() => true;

    public void RequestRecordAudioPermission() { }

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
