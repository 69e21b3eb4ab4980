using System.Globalization;
using System.Reflection;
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

    /// <summary>Such as "ja" or "pt-BR"; the system's language at first.</summary>
    public string Language { get; set; } = SystemLanguage();
    public string Region { get; set; } = SystemRegion();
    public GraphicQuality GraphicQuality { get; set; } = GraphicQuality.High;
    public TargetFrameRate TargetFrameRate { get; set; } = TargetFrameRate.FPS60;

    /// <summary>The volume of all sound, from 0 to 1.</summary>
    public float Volume { get; set; } = 1;

    /// <summary>Whether the user has let lives hear their microphone.</summary>
    public bool MayListen { get; set; }

    /// <summary>Whether the user has said that they are 18 or older.</summary>
    public bool IsAdult { get; set; }

    /// <summary>Whether the user has taken a profile photo; until then their icon follows their look.</summary>
    public bool HasOwnIcon { get; set; }

    /// <summary>Whether the camera may move the user's avatar; null until they have been asked.</summary>
    [JsonIgnore(Condition = JsonIgnoreCondition.WhenWritingNull)]
    public bool? MayUseCamera { get; set; }

    /// <summary>Whether the user has been told that this machine has no camera.</summary>
    public bool KnowsOfNoCamera { get; set; }

    /// <summary>Whether the user has been in a gacha, which explains its colours at the first visit.</summary>
    public bool KnowsGachas { get; set; }

    /// <summary>Whether the view's face tracker replaces the host's while hand tracking is off.</summary>
    public bool MediaPipeFaceTracking { get; set; }

    /// <summary>Reads the file, and makes it if it is missing. An invalid setting gets its default; a copy of the file is kept then.</summary>
    /// <param name="invalid">The invalid settings, for the user to read.</param>
    public static HostSettings Load(string file, out List<string> invalid)
    {
        var settings = new HostSettings();
        invalid = [];
        try
        {
            if (File.Exists(file))
            {
                invalid = settings.ReadSettings(File.ReadAllText(file));
                if (invalid.Count == 0)
                    return settings;
                var copy = Path.ChangeExtension(file, $"damaged-{DateTime.Now:yyyyMMdd-HHmmss}.json");
                File.Copy(file, copy, overwrite: true);
                invalid.Add(copy);
            }
            settings.Save(file);
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            invalid.Add(error.Message);
        }
        return settings;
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

    /// <summary>Reads each setting separately, so that one mistake doesn't lose the others. Returns the invalid ones.</summary>
    private List<string> ReadSettings(string json)
    {
        if (TryRead(json, typeof(Dictionary<string, JsonElement>)) is not Dictionary<string, JsonElement> entries)
            return ["settings.json"];
        List<string> invalid = [];
        foreach (var (name, text) in entries)
        {
            if (typeof(HostSettings).GetProperty(name, BindingFlags.Public | BindingFlags.Instance | BindingFlags.IgnoreCase) is not { } setting)
                continue;
            if (TryRead(text.GetRawText(), setting.PropertyType) is { } value && IsValid(setting.Name, value))
                setting.SetValue(this, value);
            else
                invalid.Add($"\"{name}\": {text.GetRawText()}");
        }
        return invalid;
    }

    private static object? TryRead(string json, Type type)
    {
        try
        {
            return JsonSerializer.Deserialize(json, type, Format);
        }
        catch (JsonException)
        {
            return null;
        }
    }

    private static bool IsValid(string name, object value) =>
        (name, value) switch
        {
            (nameof(Language), string language) => Localizer.AvailableLanguageList.Contains(language),
            (nameof(Region), string region) => region.Length is 2 or 3 && region.All(char.IsAsciiLetterOrDigit),
            (nameof(Volume), float volume) => volume is >= 0 and <= 1,
            (_, Enum choice) => Enum.IsDefined(choice.GetType(), choice),
            _ => true,
        };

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
