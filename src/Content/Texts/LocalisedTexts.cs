using System.Reflection;
using System.Text.Encodings.Web;
using System.Text.Json;
using System.Text.Json.Nodes;
using System.Text.RegularExpressions;
using Tesmira.Core;

namespace Tesmira.Content;

/// <summary>
/// The texts of all languages, one file each. Every key that code asks for must be in every language, with the same places for
/// values.
/// </summary>
internal sealed partial class LocalisedTexts : Generator
{
    private const string Folder = "content/texts";

    /// <summary>Tools for developers speak these two.</summary>
    private static readonly string[] DebugLanguages = ["ja", "en"];
    private static readonly JsonSerializerOptions Readable = new() { Encoder = JavaScriptEncoder.UnsafeRelaxedJsonEscaping };

    public override IReadOnlyList<string> Sources => [Folder, "src/Content/Texts", "src/Core/Localisation"];

    public override void Make(ProjectFolder project, ContentOutput output)
    {
        MakeTable(project, output, "", Localizer.AvailableLanguageList, Localizer.DefaultLocalizeResourceRootPath);
        MakeTable(project, output, "debug/", DebugLanguages, "Tesmira/DebugViewLocalize/");
    }

    /// <summary>The keys that every language has a text for, in the tables among these files.</summary>
    public static HashSet<string> KeysIn(IEnumerable<MadeFile> files) =>
        files
            .Where(file => file.Path.Contains(Localizer.DefaultLocalizeResourceRootPath) && file.Path.EndsWith("/string.json"))
            .Select(file => JsonNode.Parse(File.ReadAllText(file.File))!.AsObject().Select(text => text.Key).ToHashSet())
            .Aggregate((HashSet<string>?)null, (common, keys) => common == null ? keys : [.. common.Intersect(keys)])
        ?? [];

    private static void MakeTable(ProjectFolder project, ContentOutput output, string folder, IReadOnlyList<string> languages, string root)
    {
        var tables = languages.ToDictionary(language => folder + language, language => Read(project, folder + language));
        var first = tables.First();
        var asked = folder == "" ? KeysOfCode() : first.Value.Select(text => text.Key);
        var faults = new List<string>();
        foreach (var key in asked)
        foreach (var (language, table) in tables)
            if (!table.TryGetPropertyValue(key, out var text) || IsEmpty(text))
                faults.Add($"{language}.json lacks \"{key}\", which code asks for.");
            else if (first.Value[key] is { } original && !Places(original).SetEquals(Places(text!)))
                faults.Add($"{language}.json has other places for values in \"{key}\" than {first.Key}.json.");
        if (faults.Count > 0)
            throw new ContentException(string.Join('\n', faults));
        foreach (var (language, table) in tables)
            output.BuiltIn($"{root}{language[folder.Length..]}/string.json", JsonSerializer.SerializeToUtf8Bytes(table, Readable));
    }

    private static JsonObject Read(ProjectFolder project, string language)
    {
        var path = Path.Combine(project.Root, Folder, language + ".json");
        try
        {
            return JsonNode.Parse(File.ReadAllText(path))!.AsObject();
        }
        catch (Exception error) when (error is IOException or JsonException or InvalidOperationException)
        {
            throw new ContentException($"{Folder}/{language}.json cannot be read: {error.Message}");
        }
    }

    private static IEnumerable<string> KeysOfCode() =>
        typeof(Label).GetFields(BindingFlags.Public | BindingFlags.Static).Select(field => (string)field.GetRawConstantValue()!);

    private static bool IsEmpty(JsonNode? text) => text is null || FormsOf(text).Any(form => form == "");

    /// <summary>Which values a text shows; each plural form must show the same.</summary>
    private static HashSet<string> Places(JsonNode text) =>
        [.. FormsOf(text).Select(form => string.Join(' ', Place().Matches(form).Select(place => place.Value.Replace('d', 's')).Distinct().Order()))];

    private static IEnumerable<string> FormsOf(JsonNode text) =>
        text is JsonObject forms ? forms.Select(form => form.Value!.GetValue<string>()) : [text.GetValue<string>()];

    [GeneratedRegex(@"%(\d+\$)?[sd]")]
    private static partial Regex Place();
}
