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
    private string? _languageSetting;
    private string _resourceRootPath = DefaultLocalizeResourceRootPath;
    private string _language = "";
    private string _region = "";
    private IDeviceUtil? _deviceUtil;

    /// <summary>The languages that have a table; the first serves all others.</summary>
    public static IReadOnlyList<string> AvailableLanguageList { get; } =
    ["ja", "en", "es", "pt-BR", "id", "fr", "ru", "de", "zh-Hant", "th", "ms", "ko"];

    private static Localizer Instance => Here.Value;

    /// <summary>Takes the host's region and language. False when the language's table cannot be read; the old one then stays.</summary>
    public static bool Setup(string? region, string? language, IDeviceUtil? deviceUtil, string resourceRootPath = DefaultLocalizeResourceRootPath) =>
        Instance.SetupActual(region, language, deviceUtil, resourceRootPath);

    public static string GetString(string label) => Instance.Find(label) ?? "";

    /// <summary>The text with its arguments in it. A key that only has plural forms takes the one for the first argument.</summary>
    public static string GetFormattedString(string label, params object?[] args)
    {
        var text = Instance.Find(label, args) ?? "";
        try
        {
            return string.Format(CultureInfo.CurrentCulture, text, args);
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

    public static string GetRegion() => Instance._region;

    /// <summary>Whether purchases must show their legal notice.</summary>
    public static bool ShouldShowTokushou() => Instance._region == RegionJapan;

    private bool SetupActual(string? region, string? language, IDeviceUtil? deviceUtil, string resourceRootPath)
    {
        _deviceUtil = deviceUtil;
        _resourceRootPath = resourceRootPath;
        _region = string.IsNullOrEmpty(region) ? RegionJapan : region;
        var setting = string.IsNullOrEmpty(language) ? AvailableLanguageList[0] : language;
        if (setting == _languageSetting)
            return true;
        _languageSetting = setting;
        _language = AvailableLanguageList.Contains(setting) ? setting : AvailableLanguageList[0];
        _missing.Clear();
        if (LocalizeStringMaster.Load(resourceRootPath + _language + "/string") is not { } master)
        {
            // The next start tries again.
            _languageSetting = null;
            return false;
        }
        _master = master;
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

    private string ImagePath(string name) => $"{_resourceRootPath}{_language}/Images/{name}";
}
