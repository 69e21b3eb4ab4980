using System.Globalization;

namespace Tesmira.Core;

/// <summary>
/// Texts, plural forms and images in the language that the host has set. A missing key returns an empty text and is logged
/// once.
/// </summary>
public sealed class Localizer
{
    public const string DefaultLocalizeResourceRootPath = "Tesmira/Localize/";
    public const string RegionJapan = "JP";
    private static readonly AppLocal<Localizer> Here = new(() => new Localizer());
    private readonly HashSet<string> _missing = [];
    private LocalizeStringMaster _master = LocalizeStringMaster.Empty;
    private string _language = "";
    private string _region = "";
    private CultureInfo _culture = CultureInfo.InvariantCulture;
    private IDeviceUtil? _deviceUtil;

    /// <summary>The languages that have a table; the first is used for all others.</summary>
    public static IReadOnlyList<string> AvailableLanguageList { get; } =
    ["ja", "en", "es", "pt-BR", "id", "fr", "ru", "de", "zh-Hant", "th", "ms", "ko"];

    private static Localizer Instance => Here.Value;

    /// <summary>Sets the host's region and language. False when the language's table cannot be read; the old one then stays.</summary>
    /// <param name="deviceUtil">Knows the plural rules; null keeps the previous one.</param>
    public static bool Setup(string? region, string? language, IDeviceUtil? deviceUtil) => Instance.SetupActual(region, language, deviceUtil);

    /// <summary>Forgets language, region and texts.</summary>
    public static void Clear()
    {
        Instance._master = LocalizeStringMaster.Empty;
        Instance._language = "";
        Instance._region = "";
    }

    public static string GetString(string label) => TryGetString(label, out var text) ? text : Instance.ReportMissing(label);

    public static bool TryGetString(string label, out string text) => HasText(Instance._master.Find(label), out text);

    /// <summary>The plural form for the number in the first argument, not yet formatted.</summary>
    public static bool TryGetPluralString(string label, out string text, params object?[] args) =>
        HasText(Instance._master.FindPlural(label, Instance.PluralOf(args)), out text);

    public static void SetText(TextGraphic? text, string label)
    {
        if (text != null)
            text.Text = GetString(label);
    }

    public static void SetFormattedStringText(TextGraphic? text, string label, params object?[] args)
    {
        if (text != null)
            text.Text = GetFormattedString(label, args);
    }

    /// <summary>The text with its arguments inserted. A key that only has plural forms uses the one for the first argument.</summary>
    public static string GetFormattedString(string label, params object?[] args)
    {
        if (!TryGetString(label, out var text) && !TryGetPluralString(label, out text, args))
            return Instance.ReportMissing(label);
        try
        {
            return string.Format(Culture, text, args);
        }
        catch (FormatException)
        {
            App.Log.Warning($"The text \"{label}\" asks for other values than it gets.");
            return text;
        }
    }

    /// <summary>A text with a value behind it, such as "Followers: 12", and the colon as the language writes it.</summary>
    public static string GetLabelledValue(string label, string value)
    {
        var colon = GetLanguageString() switch
        {
            "ja" or "zh-Hant" => "：",
            "fr" => "\u00A0: ",
            _ => ": ",
        };
        return GetString(label) + colon + value;
    }

    /// <summary>An image in the user's language, or null.</summary>
    public static Sprite? GetSprite(string spriteName) => App.Assets.Load<Sprite>(Instance.ImagePath(spriteName));

    /// <summary>The language in use, such as "ja"; empty before the first set-up.</summary>
    public static string GetLanguageString() => Instance._language;

    public static bool IsSameLanguage(string language) => language == GetLanguageString();

    /// <summary>The format of numbers and dates, for the app's language and the user's region. The system's own may differ.</summary>
    public static CultureInfo Culture => Instance._culture;

    /// <summary>Null for an unknown culture. In .NET's invariant mode, for systems without ICU, all cultures are unknown.</summary>
    public static CultureInfo? FindCulture(string name)
    {
        try
        {
            return CultureInfo.GetCultureInfo(name, predefinedOnly: true);
        }
        catch (CultureNotFoundException)
        {
            return null;
        }
    }

    /// <param name="share">From 0 to 1.</param>
    public static string FormatPercent(double share) => share.ToString("P0", Culture);

    /// <summary>Fits a badge: above 99 it says only that there are more.</summary>
    public static string FormatBadge(long count) => count > 99 ? "99+" : $"{count}";

    public static string GetRegion() => Instance._region;

    /// <summary>Whether purchases must show their legal notice.</summary>
    public static bool ShouldShowTokushou() => Instance._region == RegionJapan;

    private bool SetupActual(string? region, string? language, IDeviceUtil? deviceUtil)
    {
        _deviceUtil = deviceUtil ?? _deviceUtil;
        _region = string.IsNullOrEmpty(region) ? RegionJapan : region;
        var supported = language != null && AvailableLanguageList.Contains(language) ? language : AvailableLanguageList[0];
        var isLoaded = supported == _language || TryLoadLanguage(supported);
        _culture = CultureOf(_language, _region);
        return isLoaded;
    }

    /// <summary>False if the language's texts can't be loaded: the current language then stays, and the next set-up tries again.</summary>
    private bool TryLoadLanguage(string language)
    {
        if (LocalizeStringMaster.Load($"{DefaultLocalizeResourceRootPath}{language}/string") is not { } master)
            return false;
        _master = master;
        _language = language;
        _missing.Clear();
        LocalizeFont.Setup(language);
        return true;
    }

    /// <summary>Includes the region, since British and American dates differ. An unknown pair gets the language's default format.</summary>
    private static CultureInfo CultureOf(string language, string region) =>
        FindCulture($"{language}-{region}") ?? FindCulture(language) ?? CultureInfo.InvariantCulture;

    private static bool HasText(string? found, out string text)
    {
        text = found ?? "";
        return found is not null;
    }

    private string ReportMissing(string label)
    {
        if (_missing.Add(label))
            App.Log.Warning($"There is no text \"{label}\" in \"{_language}\".");
        return "";
    }

    private string PluralOf(ReadOnlySpan<object?> args)
    {
        if (_deviceUtil is null || args.Length == 0)
            return IDeviceUtil.PluralTypeDefault;
        try
        {
            return _deviceUtil.GetPluralType(Convert.ToInt32(args[0], CultureInfo.InvariantCulture));
        }
        catch (Exception error) when (error is FormatException or InvalidCastException or OverflowException)
        {
            return IDeviceUtil.PluralTypeDefault;
        }
    }

    private string ImagePath(string name) => $"{DefaultLocalizeResourceRootPath}{_language}/Images/{name}";
}
