/*
 * Keeps one table of texts for the running game and serves it through static methods that share a
 * single instance. Initialize picks the language, empties the table and loads the game's string
 * file; the getters and the sprite paths then depend on that language and service name.
 * GameLocalizeText fills a text component from the table when it is created, so the table should
 * be loaded before such objects appear.
 */
using System.Text.Json;

namespace Tesmira.Features;

/// <summary>The running game's own texts and images, in one of its languages. A missing label returns an empty text.</summary>
public sealed class GameLocalizer
{
    public const string LocalizeBasePath = "Additional/Localizations/";
    private static readonly AppLocal<GameLocalizer> Here = new(() => new GameLocalizer());

    private readonly Dictionary<string, string> _stringMaster = [];
    private MultiGameResourceManager? _resourceManager;
    private string _serviceName = "";
    private string _language = "";

    private static GameLocalizer Instance => Here.Value;

    /// <summary>The languages that a game has texts in, English first.</summary>
    public static IReadOnlyList<string> LanguagesOf(string serviceName) =>
        [
            .. Localizer
                .AvailableLanguageList.Where(language => MyResources.CheckAssetBundle(MultiGameResources.PathOf(serviceName, TextsOf(language))))
                .OrderByDescending(static language => language == "en"),
        ];

    /// <param name="acceptLanguageList">The first is the fallback if the game lacks the app's language.</param>
    public static async Task Initialize(
        string serviceName,
        MultiGameResourceManager resourceManager,
        IReadOnlyList<string> acceptLanguageList,
        CancellationToken cancellationToken
    )
    {
        // The app's language wins if the game accepts it. With ["ja", "en"] an app in English gets
        // "en" and one in Korean gets "ja"; an empty list gives "en".
        var language = acceptLanguageList.FirstOrDefault(Localizer.IsSameLanguage) ?? (acceptLanguageList is [var first, ..] ? first : "en");
        Instance._resourceManager = resourceManager;
        Instance._serviceName = serviceName;
        Instance._language = language;
        // Cleared before the load, so that texts of the previous game can't show meanwhile. Until
        // the load ends, lookups return empty texts, but sprites can already be loaded.
        Instance._stringMaster.Clear();
        // Retries until it succeeds, so only cancellation ends a load that keeps failing. Null
        // means the game has no such file, and the table stays empty.
        var table = await resourceManager.LoadWithEndlessRetryAsync<TextAsset>(serviceName, TextsOf(language), cancellationToken);
        try
        {
            if (table != null)
                MergeLocalizeStringDictionary(JsonSerializer.Deserialize<Dictionary<string, string>>(table.Text) ?? []);
        }
        catch (JsonException error)
        {
            // Parsing fails before anything is merged, so a broken file leaves an empty table and
            // the game goes on.
            App.Log.Warning($"The texts of '{serviceName}' cannot be read: {error.Message}");
        }
    }

    /// <summary>
    /// A label that already exists is overwritten. Call it after Initialize has finished, which
    /// would otherwise clear or overwrite the added texts.
    /// </summary>
    public static void MergeLocalizeStringDictionary(IEnumerable<KeyValuePair<string, string>> table)
    {
        foreach (var (label, text) in table)
            Instance._stringMaster[label] = LokaliseUtil.Convert(text, isPlural: false);
    }

    public static string GetLanguageString() => Instance._language;

    /// <summary>
    /// Tells a missing label from one whose text is empty: both give "", but only the second
    /// returns true.
    /// </summary>
    public static bool TryGetString(string label, out string text)
    {
        text = GetString(label);
        return Instance._stringMaster.ContainsKey(label);
    }

    public static string GetString(string label) => Instance._stringMaster.GetValueOrDefault(label, "");

    /// <summary>If the arguments don't match the text's placeholders, the text is returned unformatted.</summary>
    public static string GetFormattedString(string label, params object?[] args)
    {
        try
        {
            return string.Format(Localizer.Culture, GetString(label), args);
        }
        catch (FormatException)
        {
            return GetString(label);
        }
    }

    /// <summary>
    /// For texts with doubled braces: "{{0}}" becomes "{0}" and takes the first argument, where
    /// plain formatting would print "{0}". Unlike GetFormattedString, a mismatch throws
    /// FormatException to the caller.
    /// </summary>
    public static string GetFormattedStringExcludeDuplicateCurlyBraces(string label, params object?[] args) =>
        string.Format(Localizer.Culture, GetString(label).Replace("{{", "{").Replace("}}", "}"), args);

    /// <summary>
    /// An empty label leaves the shown text alone, whereas an unknown label blanks it.
    /// </summary>
    public static void SetText(TextGraphic? text, string? label)
    {
        if (text != null && !string.IsNullOrEmpty(label))
            text.Text = GetString(label);
    }

    public static void SetFormattedStringText(TextGraphic? text, string label, params object?[] args)
    {
        if (text != null)
            text.Text = GetFormattedString(label, args);
    }

    public static string TextsOf(string language) => $"{LocalizeBasePath}{language}/string.json";

    public static string GetSpriteFilePath(string path) => $"{LocalizeBasePath}{Instance._language}/Images/{path}";

    public static Task<Sprite?> GetSpriteAsync(string assetName, CancellationToken cancellationToken) =>
        GetSpriteAsync(assetName, ".png", cancellationToken);

    public static Task<Sprite?> GetSpriteAsync(string assetName, string fileExtension, CancellationToken cancellationToken) =>
        GetAsset<Sprite>(GetSpriteFilePath(assetName + fileExtension), cancellationToken);

    /// <summary>
    /// Before Initialize there is no resource manager, and the result is a completed task with
    /// null.
    /// </summary>
    public static Task<T?> GetAsset<T>(string assetName, CancellationToken cancellationToken)
        where T : EngineObject =>
        Instance._resourceManager?.LoadAssetAsync<T>(Instance._serviceName, assetName, cancellationToken) ?? Task.FromResult<T?>(null);
}

/// <summary>Fills the text on the same object from the running game's texts.</summary>
public sealed class GameLocalizeText : Component
{
    [Authored]
    private string _label = "";

    /// <summary>
    /// The label is kept because SetFormattedText looks its text up again.
    /// </summary>
    public void UpdateLabel(string newLabel)
    {
        _label = newLabel;
        GameLocalizer.SetText(Owner.Get<TextGraphic>(), newLabel);
    }

    public void SetFormattedText(params object?[] args) => GameLocalizer.SetFormattedStringText(Owner.Get<TextGraphic>(), _label, args);

    /// <summary>
    /// Runs once on creation, and nothing here refills the text if the table changes later.
    /// </summary>
    protected override void OnCreate() => UpdateLabel(_label);
}
