using System.Text.Encodings.Web;
using System.Text.Json;
using System.Text.Json.Nodes;
using System.Text.RegularExpressions;
using Tesmira.Core;

namespace Tesmira.Content;

/// <summary>
/// Turns the texts, kept by feature with all languages of a key together, into one table for each language. Every key must have
/// every language, with the same placeholders. The space before a sign, such as "?" in French, becomes a non-breaking one. Phrases of
/// lists become one table; what it lacks is shown in English.
/// </summary>
internal sealed partial class LocalisedTexts : Generator
{
    private const string Folder = "content/texts";

    private static readonly string[] LanguagesOfTools = ["ja", "en"];
    private static readonly JsonSerializerOptions Readable = new()
    {
        Encoder = JavaScriptEncoder.UnsafeRelaxedJsonEscaping,
        AllowDuplicateProperties = false,
    };

    public override IReadOnlyList<string> Sources => [Folder];

    public override void Make(ProjectFolder project, ContentOutput output)
    {
        foreach (var (language, table) in ReadTables(project, "app", Localizer.AvailableLanguageList))
            output.WriteBuiltIn($"{Localizer.DefaultLocalizeResourceRootPath}{language}/string.json", table);
        foreach (var (language, table) in ReadTables(project, "debug", LanguagesOfTools))
            output.WriteBuiltIn($"Tesmira/DebugViewLocalize/{language}/string.json", table);
        var games = Path.Combine(project.Root, Folder, "games");
        foreach (var game in Directory.Exists(games) ? Directory.GetDirectories(games).Select(Path.GetFileName) : [])
        foreach (var (language, table) in ReadTables(project, "games/" + game))
            output.WriteBundled("texts/" + game, $"{AssetPaths.Root}MultiGames/{game}/Additional/Localizations/{language}/string.json", table);
        output.WriteBuiltIn(Phrases.TablePath + ".json", ReadPhrases(project));
    }

    /// <summary>The keys that every language has a text for, in the tables among these files.</summary>
    public static HashSet<string> KeysIn(IEnumerable<MadeFile> files) =>
        files
            .Where(file => file.Path.Contains(Localizer.DefaultLocalizeResourceRootPath) && file.Path.EndsWith("/string.json"))
            .Select(file => JsonNode.Parse(File.ReadAllText(file.File))!.AsObject().Select(text => text.Key).ToHashSet())
            .Aggregate((HashSet<string>?)null, (common, keys) => common == null ? keys : [.. common.Intersect(keys)])
        ?? [];

    /// <summary>The files of one folder as one table for each language.</summary>
    /// <param name="languages">Null for all that any of the texts has.</param>
    private static Dictionary<string, byte[]> ReadTables(ProjectFolder project, string folder, IReadOnlyList<string>? languages = null)
    {
        var files = FilesOf(project, folder, "*.json").ToDictionary(file => file, file => Read(Path.Combine(project.Root, file), file));
        languages ??= [.. files.Values.SelectMany(texts => texts.Values).SelectMany(text => text.Keys).Distinct()];
        var tables = languages.ToDictionary(language => language, _ => new JsonObject());
        var fileOfKey = new Dictionary<string, string>();
        var faults = new List<string>();
        foreach (var (file, entries) in files)
        {
            foreach (var (key, texts) in entries)
            {
                if (!fileOfKey.TryAdd(key, file))
                    faults.Add($"{file}: \"{key}\" stands in {fileOfKey[key]} too.");
                foreach (var language in languages)
                    if (texts.GetValueOrDefault(language) is not { } text || IsEmpty(text))
                        faults.Add($"{file}: \"{key}\" lacks {language}.");
                    else if (texts.GetValueOrDefault(languages[0]) is { } first && !PlaceholdersIn(first).SetEquals(PlaceholdersIn(text)))
                        faults.Add($"{file}: \"{key}\" has other placeholders in {language} than in {languages[0]}.");
                    else
                        tables[language][key] = UseNonBreakingSpaces(text);
            }
        }
        if (faults.Count > 0)
            throw new ContentException(string.Join('\n', faults));
        return tables.ToDictionary(table => table.Key, table => JsonSerializer.SerializeToUtf8Bytes(table.Value, Readable));
    }

    /// <summary>The rows of all lists' files: for each English text, those in the other languages.</summary>
    private static byte[] ReadPhrases(ProjectFolder project)
    {
        var phrases = new JsonObject();
        foreach (var file in FilesOf(project, "phrases", "*.csv"))
        foreach (var (line, row) in CsvRows.ReadNumbered(Path.Combine(project.Root, file)))
        {
            var translations = row.Where(text => text.Key != "en")
                .Select(text => KeyValuePair.Create(text.Key, (JsonNode?)UseNonBreakingSpaces(text.Value)));
            if (!phrases.TryAdd(row["en"], new JsonObject(translations)))
                throw new ContentException($"{file}:{line}: \"{row["en"]}\" has a row already.");
        }
        return JsonSerializer.SerializeToUtf8Bytes(phrases, Readable);
    }

    private static IEnumerable<string> FilesOf(ProjectFolder project, string folder, string pattern) =>
        Directory
            .GetFiles(Path.Combine(project.Root, Folder, folder), pattern)
            .Order(StringComparer.Ordinal)
            .Select(path => Path.GetRelativePath(project.Root, path));

    private static Dictionary<string, Dictionary<string, JsonNode?>> Read(string path, string file)
    {
        try
        {
            return JsonSerializer.Deserialize<Dictionary<string, Dictionary<string, JsonNode?>>>(File.ReadAllText(path), Readable) ?? [];
        }
        catch (JsonException error)
        {
            throw new ContentException($"{file}:{error.LineNumber + 1}: {error.Message}");
        }
    }

    private static JsonNode UseNonBreakingSpaces(JsonNode text) =>
        text is JsonObject forms
            ? new JsonObject(forms.Select(form => KeyValuePair.Create(form.Key, (JsonNode?)UseNonBreakingSpaces(form.Value!))))
            : SpaceBeforeSign().Replace(text.GetValue<string>(), "\u00A0");

    private static bool IsEmpty(JsonNode text) => FormsOf(text).Any(form => form == "");

    /// <summary>Which values a text shows; each plural form must show the same.</summary>
    private static HashSet<string> PlaceholdersIn(JsonNode text) =>
        // A number may be %d in one language and %s in another.
        [
            .. FormsOf(text)
                .Select(form => string.Join(' ', Placeholder().Matches(form).Select(match => match.Value.Replace('d', 's')).Distinct().Order())),
        ];

    private static IEnumerable<string> FormsOf(JsonNode text) =>
        text is JsonObject forms ? forms.Select(form => form.Value!.GetValue<string>()) : [text.GetValue<string>()];

    [GeneratedRegex(@" (?=[?!:;»…]|%(?![\dsd]))")]
    private static partial Regex SpaceBeforeSign();

    [GeneratedRegex(@"%(\d+\$)?[sd]")]
    private static partial Regex Placeholder();
}
