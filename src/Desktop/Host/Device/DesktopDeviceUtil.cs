/*
 * Chooses wording by the localizer's current language, and passes toasts and vibrations to the
 * host as events. The language is read at each call, so a change of language takes effect with the
 * next text.
 */
using System.Globalization;

namespace Tesmira.Desktop;

/// <summary>Formats dates, plurals and ordinals in the host's language. A desktop has no vibration and reports no temperature.</summary>
internal sealed class DesktopDeviceUtil(INativeInterfaceOutput nativeInterfaceOutput) : IDeviceUtil
{
    private static string Language => Localizer.GetLanguageString();

    public void NativeDebugLog(string log) => App.Log.Info(log);

    public void ShowToast(string message, ToastStyle style)
    {
        if (message != "")
            nativeInterfaceOutput.SendEvent(NativeEventOutput.MakeToastShowEvent(message, style));
    }

    public string FormatDate(string date, DateFormat format)
    {
        // Text that can't be read as a date comes back unchanged. A date without an offset counts
        // as local time.
        if (!DateTimeOffset.TryParse(date, CultureInfo.InvariantCulture, out var moment))
            return date;
        var culture = Localizer.Culture;
        // Just the one format shows the year; any other gets month and day. The time of day
        // follows in both cases.
        var day = format == DateFormat.YearMonthDayHourMinute ? culture.DateTimeFormat.ShortDatePattern : culture.DateTimeFormat.MonthDayPattern;
        var text = moment.ToLocalTime().ToString($"{day} {culture.DateTimeFormat.ShortTimePattern}", culture);
        // The narrow space before "a. m." can hardly be seen.
        return text.Replace('\u202F', ' ');
    }

    /// <summary>
    /// Returns a category name, not a text. Zero differs by language: "other" in English, but "one"
    /// in French. Languages not listed have a single form.
    /// </summary>
    public string GetPluralType(int number) =>
        Language switch
        {
            "en" or "de" or "es" => number == 1 ? "one" : "other",
            "fr" or "pt-BR" => number is 0 or 1 ? "one" : "other",
            "ru" => RussianPlural(Math.Abs(number)),
            _ => "other",
        };

    /// <summary>
    /// Unlisted languages get the bare number.
    /// </summary>
    public string FormatOrdinalString(int number) =>
        Language switch
        {
            "en" => number + EnglishEnding(Math.Abs(number)),
            "fr" => number == 1 ? "1er" : $"{number}e",
            "es" => $"{number}.º",
            "pt-BR" => $"{number}º",
            "de" => $"{number}.",
            "ru" => $"{number}-й",
            "id" or "ms" => $"ke-{number}",
            _ => number.ToString(CultureInfo.InvariantCulture),
        };

    public void Vibrate(int milliseconds, int amplitude) =>
        nativeInterfaceOutput.SendEvent(NativeEventOutput.MakeVibrationEvent(milliseconds, amplitude));

    public void VibrateWaveform(WaveformVibrations waveform, int repeat) =>
        nativeInterfaceOutput.SendEvent(NativeEventOutput.MakeVibrationWaveformEvent(waveform, repeat));

    public void StopVibrate() => nativeInterfaceOutput.SendEvent(NativeEventOutput.MakeStopVibrationEvent());

    public string GetThermalState() => "NOT_SUPPORTED";

    /// <summary>
    /// The teens are tested first, since their last digit would mislead: 11 is "many" though 21 is
    /// "one", and 12 is "many" though 22 is "few".
    /// </summary>
    private static string RussianPlural(int number) =>
        (number % 10, number % 100) switch
        {
            (_, >= 11 and <= 14) => "many",
            (1, _) => "one",
            (2 or 3 or 4, _) => "few",
            _ => "many",
        };

    /// <summary>
    /// As in Russian, the order of the cases matters: 21 gives "st", but 11 and 111 must meet the
    /// first case to give "th".
    /// </summary>
    private static string EnglishEnding(int number) =>
        (number % 10, number % 100) switch
        {
            (_, >= 11 and <= 13) => "th",
            (1, _) => "st",
            (2, _) => "nd",
            (3, _) => "rd",
            _ => "th",
        };
}
