/*
 * Carries the tap total, the sender's recent taps and the member slots as JSON. The total is a
 * BigInteger, exposed both as text and as a raw JSON number; both properties set the same value,
 * so whichever comes later in the JSON wins. UpdateGameMember rebuilds the slots from a match.
 */
using System.Globalization;
using System.Text.Json;
using System.Text.Json.Serialization;

namespace Tesmira.MiniGames.ZadovadoduVar;

/// <summary>The game's message: the owner sends it as the phase, everybody else as a command.</summary>
public sealed class GameStatus
{
    public string? TotalCountString
    {
        get => TotalCount.ToString(CultureInfo.InvariantCulture);
        set => TotalCount = string.IsNullOrEmpty(value) ? 0 : Parse(value);
    }

    /// <summary>The sender's taps since the last command.</summary>
    public int TapCountSinceLastTime { get; set; }

    /// <summary>The match's owner, then its members.</summary>
    public GameMember[]? Members { get; set; }

    [JsonPropertyName("TotalCount")]
    [JsonConverter(typeof(AnySizeNumber))]
    public BigInteger TotalCount { get; set; }

    public void UpdateGameMember(Match match)
    {
        string?[] ids = [match.Owner?.PumloId, .. (match.Members ?? []).Select(static member => member.PumloId)];
        // Yields exactly MaxMemberNum slots: with owner A and member B, slots 0 and 1 hold A and
        // B, the others a null id. Surplus ids are dropped.
        Members = [.. Enumerable.Range(0, MultiGameUtil.MaxMemberNum).Select(index => new GameMember(0, ids.ElementAtOrDefault(index)))];
    }

    /// <summary>
    /// NumberStyles.None accepts digits only; a sign, space, exponent or quote throws a
    /// FormatException.
    /// </summary>
    private static BigInteger Parse(string text) => BigInteger.Parse(text, NumberStyles.None, CultureInfo.InvariantCulture);

    private sealed class AnySizeNumber : JsonConverter<BigInteger>
    {
        public override BigInteger Read(ref Utf8JsonReader reader, Type type, JsonSerializerOptions options) =>
            Parse(JsonElement.ParseValue(ref reader).GetRawText());

        public override void Write(Utf8JsonWriter writer, BigInteger value, JsonSerializerOptions options) =>
            writer.WriteRawValue(value.ToString(CultureInfo.InvariantCulture));
    }
}

public sealed record GameMember(int CommandIndex, string? PumloId);
