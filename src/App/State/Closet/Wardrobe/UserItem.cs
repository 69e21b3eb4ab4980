using System.Text.Json.Serialization;

namespace Tesmira.Features;

/// <summary>An item in one of its colours.</summary>
public interface IPartsSetIdAndColor
{
    int PartsSetId { get; }

    /// <summary>"1" to "10".</summary>
    string ColorId { get; }
}

/// <summary>An item that the user owns, in one of its colours.</summary>
public sealed record UserItem : IPartsSetIdAndColor
{
    [JsonPropertyName("id")]
    public int PartsSetId { get; init; }

    [JsonPropertyName("color")]
    public string ColorId { get; init; } = "";

    [JsonPropertyName("acquired_at")]
    public string? AcquiredAt { get; init; }

    /// <summary>The indices of the colours that the user owns, by item.</summary>
    public static ILookup<int, int> CreateColorsDict(IEnumerable<UserItem> items) =>
        items
            .Select(item => (item.PartsSetId, Index: int.TryParse(item.ColorId, out var number) ? number - 1 : -1))
            .Where(item => item.Index is >= 0 and < PartsSet.MaxColors)
            .ToLookup(item => item.PartsSetId, item => item.Index);
}
