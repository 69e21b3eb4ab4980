using System.Text.Json;
using System.Text.Json.Nodes;

namespace Tesmira.Core;

/// <summary>The texts of one language: plain ones, and those with plural forms.</summary>
public sealed class LocalizeStringMaster
{
    public static readonly LocalizeStringMaster Empty = new([]);
    private readonly Dictionary<string, string> _texts = [];
    private readonly Dictionary<string, Dictionary<string, string>> _plurals = [];

    private LocalizeStringMaster(JsonObject table)
    {
        foreach (var (key, value) in table)
        {
            if (value is JsonObject forms)
                _plurals[key] = forms.ToDictionary(form => form.Key, form => LokaliseUtil.Convert(form.Value?.GetValue<string>(), isPlural: true));
            else if (value is JsonValue text && text.TryGetValue(out string? single))
                _texts[key] = LokaliseUtil.Convert(single, isPlural: false);
        }
    }

    /// <summary>Reads the table; null when it is missing, empty or no JSON.</summary>
    public static LocalizeStringMaster? Load(string path)
    {
        var file = App.Assets.Load<TextAsset>(path);
        if (file == null)
            return null;
        try
        {
            return JsonNode.Parse(file.Text) is JsonObject { Count: > 0 } table ? new LocalizeStringMaster(table) : null;
        }
        catch (JsonException error)
        {
            App.Log.Error($"The texts in {path} cannot be read: {error.Message}");
            return null;
        }
    }

    public IReadOnlyCollection<string> GetKeys() => _texts.Keys;

    public string? Find(string label) => _texts.GetValueOrDefault(label);

    /// <summary>The text in this plural form, or in "other" if it has none of this kind.</summary>
    public string? FindPlural(string label, string pluralType) =>
        _plurals.TryGetValue(label, out var forms)
            ? forms.GetValueOrDefault(pluralType) ?? forms.GetValueOrDefault(IDeviceUtil.PluralTypeDefault)
            : null;
}
