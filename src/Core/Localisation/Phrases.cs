using System.Text.Json;

namespace Tesmira.Core;

/// <summary>
/// Entries of lists, such as a game's themes. They are sent between devices of all languages, so each holds Japanese and English,
/// as "りんご / Apple"; a table has the other languages of the English text.
/// </summary>
public static class Phrases
{
    public const string TablePath = "Tesmira/Phrases";

    /// <summary>By English text, then by language.</summary>
    private static readonly AppLocal<Task<Dictionary<string, Dictionary<string, string>>>> Translations = new(ReadAsync);

    /// <summary>Reads the table in the background. Await this before the first phrase, which would wait for it within its frame.</summary>
    public static Task PrepareAsync() => Translations.Value;

    /// <summary>English stands in for a language that the phrase doesn't have.</summary>
    public static string InOwnLanguage(this string? entry) =>
        (entry ?? "").Split(" / ", 2) switch
        {
            [var japanese, _] when Localizer.IsSameLanguage("ja") => japanese,
            [_, var english] => TranslationsOf(english).GetValueOrDefault(Localizer.GetLanguageString(), english),
            var whole => whole[0],
        };

    public static IEnumerable<string> InAllLanguages(this string entry)
    {
        var texts = entry.Split(" / ", 2);
        return texts.Concat(TranslationsOf(texts[^1]).Values);
    }

    private static Dictionary<string, string> TranslationsOf(string english) => Translations.Value.Result.GetValueOrDefault(english) ?? [];

    private static Task<Dictionary<string, Dictionary<string, string>>> ReadAsync()
    {
        var file = App.Assets.Load<TextAsset>(TablePath);
        return Task.Run(() => file == null ? [] : JsonSerializer.Deserialize<Dictionary<string, Dictionary<string, string>>>(file.Bytes.Span) ?? []);
    }
}
