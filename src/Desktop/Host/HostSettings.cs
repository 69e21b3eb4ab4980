using System.Globalization;
using System.Text.Json;
using System.Text.Json.Serialization;

namespace Tesmira.Desktop;

/// <summary>What a phone's own settings would hold, in a file that anybody can read and change: "settings.json" of the user.</summary>
internal sealed class HostSettings
{
    private static readonly JsonSerializerOptions Format = new(JsonSerializerDefaults.Web)
    {
        WriteIndented = true,
        Converters = { new JsonStringEnumConverter() },
    };

    /// <summary>As "ja" or "pt-BR"; the system's language at first.</summary>
    public string Language { get; set; } = SystemLanguage();
    public string Region { get; set; } = SystemRegion();
    public GraphicQuality GraphicQuality { get; set; } = GraphicQuality.High;
    public TargetFrameRate TargetFrameRate { get; set; } = TargetFrameRate.FPS60;

    /// <summary>Whether the user has let lives hear their microphone.</summary>
    public bool MayListen { get; set; }

    /// <summary>Reads the file, and makes it first if it is missing; a damaged one gives the system's own settings.</summary>
    public static HostSettings Load(string file)
    {
        if (!File.Exists(file))
            new HostSettings().Save(file);
        try
        {
            return JsonSerializer.Deserialize<HostSettings>(File.ReadAllText(file), Format) ?? new HostSettings();
        }
        catch (Exception error) when (error is JsonException or IOException)
        {
            App.Log.Warning($"{file} cannot be read, so the usual settings hold: {error.Message}");
            return new HostSettings();
        }
    }

    public void Save(string file)
    {
        try
        {
            Directory.CreateDirectory(Path.GetDirectoryName(file)!);
            File.WriteAllText(file + ".new", JsonSerializer.Serialize(this, Format));
            File.Move(file + ".new", file, overwrite: true);
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            App.Log.Warning($"The settings could not be saved: {error.Message}");
        }
    }

    private static string SystemLanguage()
    {
        var culture = CultureInfo.CurrentUICulture;
        return Localizer.AvailableLanguageList.FirstOrDefault(language => language == culture.Name || language == culture.TwoLetterISOLanguageName)
            ?? (
                culture.TwoLetterISOLanguageName switch
                {
                    "zh" => "zh-Hant",
                    "pt" => "pt-BR",
                    _ => "en",
                }
            );
    }

    private static string SystemRegion()
    {
        var culture = CultureInfo.CurrentCulture;
        return culture.IsNeutralCulture || culture.Name == "" ? "US" : new RegionInfo(culture.Name).TwoLetterISORegionName;
    }
}
