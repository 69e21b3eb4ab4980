/*
 * Builds the messages for "view_item" events and for events with a name of their own. Each method
 * keeps no state: it turns its arguments into pairs of key and value and returns the dictionary
 * that NativeEventOutput makes of them. The pairs take one of two paths. ViewItem leads to
 * WithTexts, which converts values to text and drops nulls, while a direct call of WithValues
 * keeps numbers, booleans and nulls as they are. Moving an event to the other path therefore
 * changes the types that its receiver gets. The error message takes neither path, as it is a
 * system event.
 */
using System.Globalization;
using HostMessage = System.Collections.Generic.Dictionary<string, object?>;

namespace Tesmira.Core;

/// <summary>
/// The values are used as indexes into MediaUserTypes, so both must keep the same order:
/// CollabGuest is 1 and is sent as "collab_guest". A new member needs its text at the same
/// position, or its events go out without a user type.
/// </summary>
public enum MediaUserType
{
    Streamer,
    CollabGuest,
    Viewer,
}

// Events for what the user saw ("view_item"), and those with an event name of their own.
public static partial class NativeEventUserEventLog
{
    /// <summary>
    /// Parameters after the twelfth are dropped without an error, so the keys end at "param12".
    /// </summary>
    private const int MaxLiveGameActionParamSize = 12;

    private static readonly string[] MediaUserTypes = ["streamer", "collab_guest", "viewer"];

    /// <summary>
    /// Calls WithValues although this is a "view_item" event, so percent, bytes and start time stay
    /// numbers. It has to add the item name itself, which ViewItem does for the others.
    /// </summary>
    public static HostMessage MakeViewItemAssetDownloadPercent(bool isInLive, int percent, long bytes, long startTime) =>
        WithValues(
            "view_item",
            ("item_name", "asset_download_percent"),
            ("in_live", isInLive ? 1 : 0),
            ("percent", percent),
            ("bytes", bytes),
            ("start_time", startTime)
        );

    public static HostMessage MakeViewItemFirstStreamInstructionYoutube(int mediaId) =>
        ViewItem("first_stream_instruction_youtube", ("live_id", mediaId));

    public static HostMessage MakeViewItemFirstStreamInstructionGame(int mediaId) => ViewItem("first_stream_instruction_game", ("live_id", mediaId));

    public static HostMessage MakeViewItemChangeGachaRarityPattern(string gachaResultPattern, string rarity) =>
        ViewItem("change_gacha_rarity_pattern", ("item_id", gachaResultPattern), ("item_id2", rarity));

    /// <summary>
    /// A user type outside the enum yields null from ElementAtOrDefault instead of an exception,
    /// and WithTexts then leaves the key out. The game id is left out in the same way when it is 0
    /// or less.
    /// </summary>
    public static HostMessage MakeViewItemVantorMultiGame(int mediaId, MediaUserType mediaUserType, int gameId) =>
        ViewItem(
            "vantor_multi_game",
            ("media_id", mediaId),
            ("media_user_type", MediaUserTypes.ElementAtOrDefault((int)mediaUserType)),
            Game(gameId)
        );

    public static HostMessage MakeViewItemCollabJoin(int mediaId, int gameId) => ViewItem("collab_join", ("media_id", mediaId), Game(gameId));

    public static HostMessage MakeViewItemCollabLeave(int mediaId, int gameId) => ViewItem("collab_leave", ("media_id", mediaId), Game(gameId));

    public static HostMessage MakeViewItemEmoteList() => ViewItem("emote_list");

    public static HostMessage MakeViewItemExportClusterRestrictDetect(int partsSetId, string colorId) =>
        ViewItem("export_cluster_restrict_detect", ("parts_set_id", partsSetId), ("color_id", colorId));

    /// <summary>
    /// Rounded to one decimal, which is kept even when it is zero: 29.97 is sent as "30.0".
    /// </summary>
    public static HostMessage MakeViewItemMediaPipeAverageFps(float fps) => ViewItem("media_pipe_average_fps", ("fps", Fixed(fps, 1)));

    /// <summary>
    /// All arguments are floats, so the compiler does not notice swapped ones. The left hand comes
    /// before the right in the parameters, but after it in the pairs.
    /// </summary>
    public static HostMessage MakeViewItemMediaPipeHolisticAverageFps(
        float solverFps,
        float vantorFps,
        float headTrackingDuration,
        float leftHandTrackingDuration,
        float rightHandTrackingDuration,
        float handTrackingDuration
    ) =>
        ViewItem(
            "media_pipe_holistic_tracking_log",
            ("solver_average_fps", Fixed(solverFps, 1)),
            ("vantor_average_fps", Fixed(vantorFps, 1)),
            ("head_tracking_duration", Fixed(headTrackingDuration, 2)),
            ("right_hand_tracking_duration", Fixed(rightHandTrackingDuration, 2)),
            ("left_hand_tracking_duration", Fixed(leftHandTrackingDuration, 2)),
            ("hand_tracking_duration", Fixed(handTrackingDuration, 2))
        );

    public static HostMessage MakeViewItemMediaPipeResolution(int width, int height) =>
        ViewItem("media_pipe_camera_resolution", ("width", width), ("height", height));

    /// <summary>An error was shown. Sent as a system event, not as a user event.</summary>
    public static HostMessage MakeViewItemShowErrorMessage(string? errorCode, string? errorMessage, string? url) =>
        NativeEventOutput.MakeSystemEventLog(
            "view_item",
            new Dictionary<string, object?>
            {
                ["item_name"] = "show_error_message",
                ["item_id"] = errorCode ?? "",
                ["item_id2"] = errorMessage ?? "",
                ["item_id3"] = "dialog",
                ["item_id4"] = url ?? "",
                ["item_id5"] = "true",
            }
        );

    /// <summary>
    /// Keys are numbered by position, and nulls keep their place because WithValues does not
    /// filter: 5, null and "x" become param1 = 5, param2 = null and param3 = "x". A null match id
    /// likewise stays in the message as a null value.
    /// </summary>
    public static HostMessage MakeLiveGameAction(
        int gameId,
        int periodId,
        string? matchId,
        int liveId,
        string contentType,
        params IEnumerable<object?> parameters
    ) =>
        WithValues(
            "live_game_action",
            [
                ("game_id", gameId),
                ("period_id", periodId),
                ("match_id", matchId),
                ("live_id", liveId),
                ("content_type", contentType),
                .. parameters.Take(MaxLiveGameActionParamSize).Select(static (value, i) => ($"param{i + 1}", value)),
            ]
        );

    /// <summary>
    /// A null list, or one that is too short, gives 0 for the missing ids: [7] is sent as 7 and 0.
    /// Ids after the second are ignored.
    /// </summary>
    public static HostMessage MakeAvatarGestureEmote(IReadOnlyList<int>? idList, bool onAir) =>
        WithValues(
            "avatar_gesture_emote",
            ("gesture_emote_id", idList?.ElementAtOrDefault(0) ?? 0),
            ("sub_gesture_emote_id", idList?.ElementAtOrDefault(1) ?? 0),
            ("on_air", onAir)
        );

    public static HostMessage MakeExporterClusterUpload(string pumloIdHash, int result, string error) =>
        WithValues("exporter_cluster_upload", ("pumlo_id_hash", pumloIdHash), ("result", result), ("error", error));

    public static HostMessage MakeCommentCommand(string command, string message) =>
        WithValues("comment_command", ("command", command), ("message", message));

    public static HostMessage MakeStreamSettingsMicBoost(int rate, bool isInitial) =>
        WithValues("stream_settings_mic_boost", ("rate", rate), ("is_initial", isInitial));

    public static HostMessage MakeStreamSettingsSpeech(bool enabled) => WithValues("stream_settings_speech", ("enabled", enabled));

    public static HostMessage MakeStreamSettingsCommentSize(int commentSize) =>
        WithValues("stream_settings_comment_size", ("comment_size", commentSize));

    /// <summary>
    /// The item name goes first, and WithTexts lets a later pair replace an earlier one with the
    /// same key, so callers must not pass "item_name" again.
    /// </summary>
    private static HostMessage ViewItem(string itemName, params ReadOnlySpan<(string Key, object? Value)> param) =>
        WithTexts("view_item", [("item_name", itemName), .. param]);

    /// <summary>Uses a decimal point in every locale: the figures are for a server, not for the user.</summary>
    private static string Fixed(float value, int decimals) => value.ToString($"F{decimals}", CultureInfo.InvariantCulture);
}
