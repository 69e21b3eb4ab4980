namespace Tesmira.Features;

/// <summary>A device that says and does nothing by itself. Its user allows everything.</summary>
internal sealed class QuietDevice : IDeviceUtil, IAppPermission
{
    public bool HasRecordAudioPermission() => true;

    public void RequestRecordAudioPermission() { }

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
