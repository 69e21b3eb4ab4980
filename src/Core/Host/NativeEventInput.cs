using System.Text.Json.Nodes;

namespace Tesmira.Core;

/// <summary>One event that the host sent: what it is about, what happened, and the details.</summary>
public sealed partial class NativeEventInput
{
    public const string NameKey = "name";
    public const string ActionKey = "action";
    public const string ParamKey = "param";

    public required Name EventName { get; init; }
    public required Action EventAction { get; init; }

    /// <summary>Plain values as <see cref="JsonParameters"/> reads them; empty for an event without details.</summary>
    public IReadOnlyDictionary<string, object?> Param { get; init; } = new Dictionary<string, object?>();

    /// <summary>Reads an event; null for JSON that is not an event. Text that is no JSON object throws.</summary>
    public static NativeEventInput? Parse(string jsonString)
    {
        if (JsonNode.Parse(jsonString) is not { } node)
            return null;
        var json = node.AsObject();
        if (!TryRead(json[NameKey], out Name name) || !TryRead(json[ActionKey], out Action action))
            return null;
        return new NativeEventInput
        {
            EventName = name,
            EventAction = action,
            Param = json[ParamKey] is JsonObject param ? JsonParameters.Read(param) : new Dictionary<string, object?>(),
        };
    }

    /// <summary>The elements of a parameter that is a JSON array, without nulls; empty for anything else.</summary>
    public static List<T> ToList<T>(object? paramArrayObject) =>
        paramArrayObject is JsonArray array
            ? [.. array.Where(element => element is not null).Select(element => (T)JsonParameters.Plain(element)!)]
            : [];

    private static bool TryRead<T>(JsonNode? node, out T value)
        where T : struct, Enum
    {
        value = default;
        return node is JsonValue text && text.TryGetValue(out string? word) && IsWord(word) && Enum.TryParse(word, ignoreCase: true, out value);
    }

    /// <summary>Enum.TryParse would also accept numbers and lists of names.</summary>
    private static bool IsWord(string text) => text.Length > 0 && text.All(char.IsAsciiLetterOrDigit) && !char.IsAsciiDigit(text[0]);
}
