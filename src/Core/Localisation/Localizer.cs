using System.Globalization;

namespace Tesmira.Core;

/// <summary>
/// Texts, plural forms and pictures in the language that the host asked for. A missing key gives an empty text and stands in the
/// log once.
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

    /// <summary>The languages that have a table; the first serves all others.</summary>
    public static IReadOnlyList<string> AvailableLanguageList { get; } =
    ["ja", "en", "es", "pt-BR", "id", "fr", "ru", "de", "zh-Hant", "th", "ms", "ko"];

    private static Localizer Instance => Here.Value;

    /// <summary>Takes the host's region and language. False when the language's table cannot be read; the old one then stays.</summary>
    public static bool Setup(string? region, string? language, IDeviceUtil? deviceUtil) => Instance.SetupActual(region, language, deviceUtil);

    public static string GetString(string label) => Instance.Find(label) ?? "";

    /// <summary>The text with its arguments in it. A key that only has plural forms takes the one for the first argument.</summary>
    public static string GetFormattedString(string label, params object?[] args)
    {
        var text = Instance.Find(label, args) ?? "";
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

    /// <summary>A picture in the user's language, or null.</summary>
    public static Sprite? GetSprite(string spriteName) => App.Assets.Load<Sprite>(Instance.ImagePath(spriteName));

    public static Texture? GetTexture2D(string textureName) => App.Assets.Load<Texture>(Instance.ImagePath(textureName));

    /// <summary>The language in use, as "ja"; empty before the first set-up.</summary>
    public static string GetLanguageString() => Instance._language;

    /// <summary>How the language writes numbers and dates. The system may speak another one.</summary>
    public static CultureInfo Culture => Instance._culture;

    public static string GetRegion() => Instance._region;

    /// <summary>Whether purchases must show their legal notice.</summary>
    public static bool ShouldShowTokushou() => Instance._region == RegionJapan;

    private bool SetupActual(string? region, string? language, IDeviceUtil? deviceUtil)
    {
        _deviceUtil = deviceUtil;
        _region = string.IsNullOrEmpty(region) ? RegionJapan : region;
        var wanted = language != null && AvailableLanguageList.Contains(language) ? language : AvailableLanguageList[0];
        return wanted == _language || TrySpeak(wanted);
    }

    /// <summary>Without its texts a language is not taken up, and the next start tries again.</summary>
    private bool TrySpeak(string language)
    {
        if (LocalizeStringMaster.Load($"{DefaultLocalizeResourceRootPath}{language}/string") is not { } master)
            return false;
        (_master, _language, _culture) = (master, language, CultureInfo.GetCultureInfo(language));
        _missing.Clear();
        LocalizeFont.Setup(language);
        return true;
    }

    private string? Find(string label, ReadOnlySpan<object?> args = default)
    {
        var text = _master.Find(label) ?? _master.FindPlural(label, PluralOf(args));
        if (text is null && _missing.Add(label))
            App.Log.Warning($"There is no text \"{label}\" in \"{_language}\".");
        return text;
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
