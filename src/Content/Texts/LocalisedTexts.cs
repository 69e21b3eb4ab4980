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
    private static readonly JsonSerializerOptions Readable = new() { Encoder = JavaScriptEncoder.UnsafeRelaxedJsonEscaping };

    public override IReadOnlyList<string> Sources => [Folder, "src/Content/Texts", "src/Core/Localisation"];

    public override void Make(ProjectFolder project, ContentOutput output)
    {
        var tables = Localizer.AvailableLanguageList.ToDictionary(language => language, language => Read(project, language));
        var first = Localizer.AvailableLanguageList[0];
        var faults = new List<string>();
        foreach (var key in KeysOfCode())
        foreach (var (language, table) in tables)
            if (!table.TryGetPropertyValue(key, out var text) || IsEmpty(text))
                faults.Add($"{language}.json lacks \"{key}\", which code asks for.");
            else if (tables[first][key] is { } original && !Places(original).SetEquals(Places(text!)))
                faults.Add($"{language}.json has other places for values in \"{key}\" than {first}.json.");
        if (faults.Count > 0)
            throw new ContentException(string.Join('\n', faults));
        foreach (var (language, table) in tables)
            output.BuiltIn(
                $"{Localizer.DefaultLocalizeResourceRootPath}{language}/string.json",
                JsonSerializer.SerializeToUtf8Bytes(table, Readable)
            );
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
