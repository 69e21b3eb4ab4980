/*
 * Builds analytics events as dictionaries and returns them without sending anything; it keeps no
 * state. The public Make methods choose an item name and a subject, then go through MakeSwitched
 * for things that turn on or off, or straight to Make for a world switch. Make puts the common
 * fields first and hands all of them to NativeEventOutput under the name WorldEvent. Numbers and
 * flags are turned into text on the way.
 */
using Event = System.Collections.Generic.Dictionary<string, object?>;
using Role = Tesmira.Worlds.WorldMatchMemberRole;

namespace Tesmira.Worlds;

/// <summary>The events for the host's analytics about objects in a world. A user without a role is a viewer.</summary>
public static class NativeEventWorldEventLog
{
    public const string WorldEvent = "world_event";

    public static Event MakeWorldEventEnter(int gameId, int mediaId, string gimmickId, int viewerCount, Role? role) =>
        MakeSwitched("world_gimmick", gameId, mediaId, gimmickId, viewerCount, role, on: true);

    public static Event MakeWorldEventExit(int gameId, int mediaId, string gimmickId, int viewerCount, Role? role) =>
        MakeSwitched("world_gimmick", gameId, mediaId, gimmickId, viewerCount, role, on: false);

    public static Event MakeWorldWebViewEventEnter(
        int gameId,
        int mediaId,
        string gimmickId,
        int viewerCount,
        Role? role,
        bool browserTypeIn,
        string url
    ) => MakeSwitched("world_view_web", gameId, mediaId, gimmickId, viewerCount, role, on: true, Browser(browserTypeIn), ("url", url));

    public static Event MakeWorldWebViewEventExit(
        int gameId,
        int mediaId,
        string gimmickId,
        int viewerCount,
        Role? role,
        bool browserTypeIn,
        string url
    ) => MakeSwitched("world_view_web", gameId, mediaId, gimmickId, viewerCount, role, on: false, Browser(browserTypeIn), ("url", url));

    /// <summary>
    /// The video's id travels as gimmick_id, while media_id remains that of the live. Both
    /// viewerCount and videoMediaId are integers, so swapping them would still compile.
    /// </summary>
    public static Event MakeWorldVideoEventPlay(int gameId, int mediaId, int viewerCount, int videoMediaId, Role? role) =>
        MakeSwitched("world_video_screen", gameId, mediaId, $"{videoMediaId}", viewerCount, role, on: true);

    public static Event MakeWorldVideoEventStop(int gameId, int mediaId, int viewerCount, int videoMediaId, Role? role) =>
        MakeSwitched("world_video_screen", gameId, mediaId, $"{videoMediaId}", viewerCount, role, on: false);

    /// <summary>
    /// Has next_game_id in place of gimmick_id and carries no "on" field, since a switch has no
    /// matching end.
    /// </summary>
    public static Event MakeWorldSwitchEvent(int gameId, int mediaId, int nextGameId, int viewerCount, Role? role) =>
        Make("world_switch", gameId, mediaId, ("next_game_id", $"{nextGameId}"), viewerCount, [("world_role", RoleText(role))]);

    /// <summary>
    /// The texts differ from the enum's names, so an owner is reported as "host". A role not listed
    /// throws, and then no event is made.
    /// </summary>
    public static string RoleText(Role? role) =>
        role switch
        {
            null => "viewer",
            Role.Owner => "host",
            Role.CollabUser => "guest",
            Role.Visitor => "visitor",
            _ => throw new ArgumentOutOfRangeException(nameof(role)),
        };

    private static (string, string) Browser(bool isInWorld) => ("browser_type", isInWorld ? "in_world_browser" : "external_browser");

    /// <summary>
    /// For example, MakeWorldEventExit(7, 42, "door", 3, null) yields game_id "7", media_id "42",
    /// gimmick_id "door", viewer_count "3", item_name "world_gimmick", on "0" and world_role
    /// "viewer". Extra pairs follow the role.
    /// </summary>
    private static Event MakeSwitched(
        string item,
        int gameId,
        int mediaId,
        string gimmickId,
        int viewerCount,
        Role? role,
        bool on,
        params (string, string)[] more
    ) => Make(item, gameId, mediaId, ("gimmick_id", gimmickId), viewerCount, [("on", on ? "1" : "0"), ("world_role", RoleText(role)), .. more]);

    private static Event Make(string item, int gameId, int mediaId, (string, string) subject, int viewerCount, (string, string)[] more)
    {
        (string Key, string Value)[] values =
        [
            ("game_id", $"{gameId}"),
            ("media_id", $"{mediaId}"),
            subject,
            ("viewer_count", $"{viewerCount}"),
            ("item_name", item),
            .. more,
        ];
        // ToDictionary throws on a repeated key, so neither the subject nor the extra pairs may
        // reuse a common field's name. Values are widened to object? because the event's
        // dictionary type requires it.
        return NativeEventOutput.MakeUserEventLog(WorldEvent, values.ToDictionary(static pair => pair.Key, static object? (pair) => pair.Value));
    }
}
