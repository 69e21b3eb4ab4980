/*
 * Turns JSON from the view into events that handlers filter by name and action, then read by key.
 */
using System.Text.Json.Nodes;

namespace Tesmira.Desktop;

/// <summary>An event that the view sent.</summary>
internal sealed record HostEvent(string Name, string Action, JsonObject Param)
{
    public static HostEvent Parse(string kind, string json)
    {
        // Malformed JSON throws; valid JSON that isn't an object counts as empty.
        var node = JsonNode.Parse(json) as JsonObject ?? [];
        return kind == nameof(NativeInterfaceOutput.nativeEvent)
            ? new HostEvent((string?)node["name"] ?? "", (string?)node["action"] ?? "", node["param"] as JsonObject ?? [])
            : new HostEvent(kind, "", node);
    }

    /// <summary>
    /// A missing or null key gives "", but a number or object throws.
    /// </summary>
    public string Text(string key) => (string?)Param[key] ?? "";

    public int Number(string key) => (int?)Param[key] ?? 0;

    public bool Flag(string key) => (bool?)Param[key] ?? false;
}
