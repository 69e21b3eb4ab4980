namespace Tesmira.Features;

/// <summary>A texture with lettering has its language at the end of its name, such as "AS0001_Words_ja".</summary>
public static class AvatarImageTextureUtil
{
    private const string DefaultLanguage = "en";

    public static string GetLanguageSuffix(string name) =>
        Localizer.AvailableLanguageList.FirstOrDefault(language => name.EndsWith("_" + language, StringComparison.Ordinal)) ?? "";

    public static bool IsSupportedLanguage(IEnumerable<string>? names, string language) =>
        language != "" && names?.Any(name => GetLanguageSuffix(name) == language) == true;

    public static string ExcludeLanguageSuffixes(string name) => GetLanguageSuffix(name) == "" ? name : name[..name.LastIndexOf('_')];

    public static string ReplaceLanguageSuffix(string name, string language) =>
        Localizer.AvailableLanguageList.Contains(language) && GetLanguageSuffix(name) != "" ? $"{ExcludeLanguageSuffixes(name)}_{language}" : name;

    public static List<string> CreateSupportedTextureNameList(AvatarImageParameter parameter, string language) =>
        [
            .. parameter
                .AvatarImageLayerList.SelectMany(layer => layer.BackgroundTextureNameList.Concat(layer.ForegroundTextureNameList))
                .Select(name => ReplaceLanguageSuffix(name, language)),
        ];

    /// <summary>The name of the same texture in the user's language, or in English if it doesn't exist in that.</summary>
    public static string Localize(string name, AvatarImageExportOptions options) =>
        ReplaceLanguageSuffix(
            name,
            IsSupportedLanguage(options.SupportedTextures, options.LocalizeLanguage) ? options.LocalizeLanguage : DefaultLanguage
        );
}
