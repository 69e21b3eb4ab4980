/*
 * Reads and writes rewards as short texts and names them for replies. ParseAll cuts a joined text
 * at each "+" and sends the pieces through Parse, which the JSON converter uses as well, so both
 * ways in accept the same grammar. ToReply adds the language keys, which are derived from the
 * category and id.
 */
using System.Text.Json;
using System.Text.Json.Serialization;
using System.Text.RegularExpressions;

namespace Tesmira.LocalServers;

/// <summary>Something that an angler is given. Tables write it as "500 MEDAL" or "1 ITEM#2", and join several with "+".</summary>
[JsonConverter(typeof(Converter))]
internal sealed partial record Reward(string Category, int Id, long Amount)
{
    public const string Medal = "MEDAL";
    public const string StatusPoint = "STATUS_POINT";
    public const string Item = "ITEM";
    public const string Boat = "SHIP_SKIN";

    public string NameKey =>
        Category switch
        {
            Medal => "fishing_medal",
            StatusPoint => "status_point",
            Item => $"item_name_{Id}",
            _ => $"ship_name_{Id}",
        };

    /// <summary>
    /// Medals and points append a suffix, while the others swap the middle of the key: "1 ITEM#2"
    /// has the name key "item_name_2" and so the text key "item_flavor_text_2".
    /// </summary>
    public string TextKey => Category is Medal or StatusPoint ? NameKey + "_flavor_text" : NameKey.Replace("_name_", "_flavor_text_");

    public static Reward[] ParseAll(string text) =>
        [.. text.Split('+', StringSplitOptions.TrimEntries | StringSplitOptions.RemoveEmptyEntries).Select(Parse)];

    public static long MedalsIn(IEnumerable<Reward> rewards) => rewards.Where(reward => reward.Category == Medal).Sum(reward => reward.Amount);

    public object ToReply() =>
        new
        {
            item_category = Category,
            item_id = Id,
            amount = Amount,
            item_name_lang_key = NameKey,
            item_flavor_text_lang_key = TextKey,
        };

    /// <summary>
    /// A reward without "#" gets id 1, so "500 MEDAL" equals "500 MEDAL#1".
    /// </summary>
    private static Reward Parse(string text) =>
        Written().Match(text) is { Success: true, Groups: var parts }
            ? new Reward(parts[2].Value, parts[3].Success ? int.Parse(parts[3].Value) : 1, long.Parse(parts[1].Value))
            : throw new JsonException($"\"{text}\" is no reward such as \"500 MEDAL\" or \"1 ITEM#2\".");

    /// <summary>
    /// Only these four categories pass, which is why NameKey can treat whatever is left as a boat.
    /// </summary>
    [GeneratedRegex($@"^(\d+) ({Medal}|{StatusPoint}|{Item}|{Boat})(?:#(\d+))?$")]
    private static partial Regex Written();

    private sealed class Converter : JsonConverter<Reward>
    {
        public override Reward Read(ref Utf8JsonReader reader, Type type, JsonSerializerOptions options) => Parse(reader.GetString()!);

        /// <summary>
        /// The id is written even where the table left it out; Read takes that longer form back as
        /// an equal reward.
        /// </summary>
        public override void Write(Utf8JsonWriter writer, Reward reward, JsonSerializerOptions options) =>
            writer.WriteStringValue($"{reward.Amount} {reward.Category}#{reward.Id}");
    }
}
