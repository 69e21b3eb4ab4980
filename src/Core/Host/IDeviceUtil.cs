using System.Globalization;

namespace Tesmira.Core;

/// <summary>What only the host can do for us: toasts, vibration, and texts by the device's own language rules.</summary>
public interface IDeviceUtil
{
    /// <summary>The plural form of languages that know only one.</summary>
    const string PluralTypeDefault = "other";

    void NativeDebugLog(string log);

    /// <summary>Shows a short message; an empty one shows nothing.</summary>
    void ShowToast(string message, ToastStyle style);

    /// <summary>The date as the device writes it; a text that is not a date is returned unchanged.</summary>
    string FormatDate(string date, DateFormat format);

    /// <summary>"zero", "one", "two", "few", "many" or "other", according to the rules of the host's language.</summary>
    string GetPluralType(int number);

    /// <summary>"1st" in English, and so on.</summary>
    string FormatOrdinalString(int number);

    void Vibrate(int milliseconds, int amplitude);

    /// <param name="repeat">The index of the step from which it repeats; -1 plays it once.</param>
    void VibrateWaveform(WaveformVibrations waveform, int repeat);

    void StopVibrate();

    /// <summary>How hot the device is, as a word; empty if it is unknown.</summary>
    string GetThermalState();
}

/// <summary>Sent to the host by name. Ours shows every toast in dark blue, with a tick for <see cref="blue"/>.</summary>
public enum ToastStyle
{
#pragma warning disable IDE1006 // these are the words that the host knows
    pink,
    blue,
    red,
#pragma warning restore IDE1006
}

/// <summary>The parts of a date to show, sent to the host by number.</summary>
public enum DateFormat
{
    MonthDayHourMinute = 1,
    YearMonthDayHourMinute = 2,
}

/// <summary>A vibration in steps. Sent to the host as JSON with these names.</summary>
public readonly record struct WaveformVibrations(IReadOnlyList<WaveformVibrations.Vibration> vibrations)
{
    public readonly record struct Vibration(int milliseconds, int amplitude);
}

public static class IDeviceUtilExtensions
{
    /// <summary>Formats a moment given in seconds since 1970.</summary>
    public static string FormatDate(this IDeviceUtil deviceUtil, long unixTime, DateFormat format) =>
        deviceUtil.FormatDate(
            DateTimeOffset.FromUnixTimeSeconds(unixTime).ToString("yyyy-MM-dd'T'HH:mm:sszzz", CultureInfo.InvariantCulture),
            format
        );
}
