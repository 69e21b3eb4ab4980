using System.Collections.Concurrent;
using System.Text.Json.Nodes;

namespace Tesmira.LocalServers;

/// <summary>The texts that the servers themselves write for users, in the language of each user's program.</summary>
internal sealed class Texts
{
    private const string Fallback = "en";
    private readonly Dictionary<string, JsonObject> _tables;
    private readonly ConcurrentDictionary<string, string> _languages = [];

    /// <summary>The table "translations": by the English text, then by the language.</summary>
    private readonly Dictionary<string, Dictionary<string, string>> _translations;

    public Texts(ServerOptions options)
    {
        _tables = Directory
            .GetDirectories(Path.Combine(options.ContentFolder, "built-in", "Tesmira", "Localize"))
            .ToDictionary(
                language => Path.GetFileName(language),
                language => JsonNode.Parse(File.ReadAllText(Path.Combine(language, "string.json")))!.AsObject()
            );
        _translations = MasterTable.Read<Dictionary<string, string>>(options, "translations").ToDictionary(row => row[Fallback]);
    }

    /// <summary>Remembers the language of the user's program. A language without a table changes nothing.</summary>
    public void SetLanguage(User user, string language)
    {
        if (_tables.ContainsKey(language))
            _languages[user.Id] = language;
    }

    /// <summary>For texts of the content's tables, which hold English and Japanese, such as "Cake|ケーキ", or one text for all languages.</summary>
    public string Choose(User user, string translations) =>
        _translations.GetValueOrDefault(translations.Split('|')[0])?.GetValueOrDefault(LanguageOf(user)) ?? Choose(LanguageOf(user), translations);

    /// <param name="language">As a program or a browser names it: "ja", "ja-JP,en;q=0.5".</param>
    public static string Choose(string language, string translations) =>
        translations.Split('|') is [_, var japanese] && language.StartsWith("ja", StringComparison.Ordinal) ? japanese : translations.Split('|')[0];

    public string LanguageOf(User user) => _languages.GetValueOrDefault(user.Id, Fallback);

    /// <summary>The language of ours in which somebody reads whose program or browser names theirs like this: "de", "de-AT,en;q=0.5".</summary>
    public string NearestTo(string language) =>
        _tables.Keys.FirstOrDefault(known => language.StartsWith(known, StringComparison.OrdinalIgnoreCase)) ?? Fallback;

    /// <param name="name">Replaces "%s".</param>
    public string For(User user, string key, string name = "") => For(LanguageOf(user), key).Replace("%s", name);

    public string For(string language, string key) => (string)_tables[language][key]!;

    /// <summary>The message that tells the user about a refusal; may be empty.</summary>
    public string Of(User user, RefusedException refused) => refused.Text is { } key ? For(user, key) : "";
}
