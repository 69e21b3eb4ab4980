/*
 * Declares the events that features can log, as static definitions built once with
 * EventLogDefinitionBuilder. Small factories at the end fix the event name and item name; a
 * declaration then adds context values, and Build binds the caller's argument if there is one. On
 * logging, a missing Must value or a false condition drops the event, while a missing Optional
 * value only leaves out its parameter. Filters such as NotZero and NotNullOrEmpty are what make an
 * unset value count as missing.
 */
using Values = Tesmira.Core.EventEnvironmentValues;

namespace Tesmira.Core;

/// <summary>The events that features log through <see cref="EventLogger"/>.</summary>
public static class EventLogs
{
    /// <summary>
    /// These three fields must stay above the events: static initializers run in textual order, and
    /// an event declared earlier would capture null and fail when logged. An id of 0, which is also
    /// what an unset one reads as, counts as missing.
    /// </summary>
    private static readonly IEventValueDefinition<int> LiveId = Values.MediaId.NotZero();
    private static readonly IEventValueDefinition<int> GameId = Values.PlayingGameId.NotZero();
    /// <summary>
    /// Outside a started match the role is empty text and so counts as missing: WorldAppearAvatar
    /// is then not sent, while RecordEnd can still go out without it.
    /// </summary>
    private static readonly IEventValueDefinition<string> WorldRole = EventComputedValues.MyWorldRole.NotNullOrEmpty();

    // Avatar and tracking

    public static readonly EventLogDefinition EmotePromotionSkipButton = SelectContent("emote_promotion_skip_button").Build();
    /// <summary>
    /// Off air this still goes out, with on_air as a raw false, because IsOnAir always has a value.
    /// </summary>
    public static readonly EventLogDefinition<IReadOnlyList<int>?> AvatarGestureEmote = new EventLogDefinitionBuilder("avatar_gesture_emote")
        .MustUseRawValue("on_air", EventComputedValues.IsOnAir)
        .Build<IReadOnlyList<int>?>(
            static (arguments, ids) =>
            {
                // A null or short list is filled up with 0: [7] sends 7 and 0, null sends 0 twice.
                arguments.SetRawValue("gesture_emote_id", ids?.ElementAtOrDefault(0) ?? 0);
                arguments.SetRawValue("sub_gesture_emote_id", ids?.ElementAtOrDefault(1) ?? 0);
            }
        );
    public static readonly EventLogDefinition<int> WholeEmoteItem = SelectContent("whole_emote_item").Build<int>("whole_emote_id");
    public static readonly EventLogDefinition<string> FaceTrackingStart = ViewItem("face_tracking_method_with_gpu_model")
        .Must("face_tracking_type", Values.FaceTrackingType.NotNullOrEmpty())
        .Build<string>("gpu_model");
    /// <summary>
    /// SetValue would turn a bool into the text "True" or "False", so it is mapped to a number
    /// first and sent as "1" or "0".
    /// </summary>
    public static readonly EventLogDefinition<bool> HandTrackingToggle = SelectContent("hand_tracking_toggle")
        .Build<bool>(static (arguments, on) => arguments.SetValue("on", on ? 1 : 0));

    // Closet and gacha

    public static readonly EventLogDefinition ClosetAvatarReset = InCloset("avatar_reset");
    public static readonly EventLogDefinition LiveClosetAvatarReset = InCloset("streaming_closet_avatar_reset");
    public static readonly EventLogDefinition LiveClosetSave = InCloset("streaming_closet_save");
    public static readonly EventLogDefinition<string> AvatarGachaDrawCoinOne = SelectContent("gacha_draw_coin_one").Build<string>("gacha_group_id");
    public static readonly EventLogDefinition<string> AvatarGachaDrawCoin10Ren = SelectContent("gacha_draw_coin_10ren")
        .Build<string>("gacha_group_id");
    public static readonly EventLogDefinition<string> AvatarGachaDrawTicketOne = SelectContent("gacha_draw_ticket_one")
        .Build<string>("gacha_group_id");
    /// <summary>
    /// Shares its content type with AvatarGachaDrawCoinOne; only the argument's name,
    /// furniture_gacha_id against gacha_group_id, tells the two apart once sent. The same holds for
    /// the next two events and their avatar counterparts.
    /// </summary>
    public static readonly EventLogDefinition<long> FurnitureGachaDrawCoinOne = SelectContent("gacha_draw_coin_one")
        .Build<long>("furniture_gacha_id");
    public static readonly EventLogDefinition<long> FurnitureGachaDrawCoin10Ren = SelectContent("gacha_draw_coin_10ren")
        .Build<long>("furniture_gacha_id");
    public static readonly EventLogDefinition<long> FurnitureGachaDrawTicketOne = SelectContent("gacha_draw_ticket_one")
        .Build<long>("furniture_gacha_id");
    public static readonly EventLogDefinition GachaList = SelectContent("GachaList").Build();
    public static readonly EventLogDefinition<int> ShowroomChangeButton = SelectContent("showroom_change_button").Build<int>("index");

    // Live

    public static readonly EventLogDefinition CollabJoin = ViewItem("collab_join").Optional("game_id", GameId).Must("media_id", LiveId).Build();
    /// <summary>
    /// Log this before the media id is reset: with an id of 0 the event is dropped. A missing game
    /// id only leaves out game_id.
    /// </summary>
    public static readonly EventLogDefinition CollabLeave = ViewItem("collab_leave").Optional("game_id", GameId).Must("media_id", LiveId).Build();
    public static readonly EventLogDefinition VantorMultiGame = ViewItem("vantor_multi_game")
        .Must("game_id", GameId)
        .Must("media_id", LiveId)
        .Must("media_user_type", EventComputedValues.MediaUserType.NotNullOrEmpty())
        .Build();
    /// <summary>
    /// The location isn't filtered, so one never written is sent as empty text instead of holding
    /// the event back.
    /// </summary>
    public static readonly EventLogDefinition StreamingLocation = SelectContent("streaming_location")
        .Must("streaming_location", Values.StreamingLocation)
        .Build();
    public static readonly EventLogDefinition CommentDisplayButton = SelectContent("comment_display_button").Must("on", Values.CommentOn).Build();
    public static readonly EventLogDefinition StreamingRoom = SelectContent("StreamingRoom").Build();
    public static readonly EventLogDefinition MoveModeButton = SelectContent("move_mode_button").Build();
    public static readonly EventLogDefinition StreamingModeButton = SelectContent("streaming_mode_button").Build();
    /// <summary>
    /// Dropped when no game id is set, unlike ScreenshotButton, which then goes out without
    /// game_id.
    /// </summary>
    public static readonly EventLogDefinition ShortsCameraButton = SelectContent("shorts_camera_button").Must("game_id", GameId).Build();
    public static readonly EventLogDefinition ScreenshotButton = SelectContent("screenshot_button").Optional("game_id", GameId).Build();
    public static readonly EventLogDefinition RecordButton = SelectContent("record_button").Build();
    /// <summary>
    /// Needs a media id, so a recording that ends without one isn't logged. The caller's float is
    /// sent as text with up to seven significant digits, in the invariant culture.
    /// </summary>
    public static readonly EventLogDefinition<float> RecordEnd = ChangeState("record_end")
        .Optional("game_id", GameId)
        .Must("media_id", LiveId)
        .Optional("users_amount", Values.WorldUsersAmount.NotZero())
        .Optional("world_role", WorldRole)
        .Build<float>("times");

    // Graphics

    public static readonly EventLogDefinition SelectGraphicQuality = SelectContent("graphic_settings")
        .Must("graphic_quality", Values.GraphicQuality.NotNullOrEmpty())
        .Build();
    public static readonly EventLogDefinition SelectTargetFrameRate = SelectContent("graphic_settings")
        .Must("target_fps", Values.TargetFrameRate.NotZero())
        .Build();
    /// <summary>
    /// EventLogger refuses more than 25 parameters and counts optional ones even when they have no
    /// value. The item name and the eight values here make 9, so WriteTo can add at most 16. An
    /// argument that repeats one of these names would replace its value. NotFalse leaves out a
    /// false flag, so is_host from here appears only as the text "True".
    /// </summary>
    public static readonly EventLogDefinition<PerformanceKpi> PerformanceKpi = ViewItem("vantor_performance_kpi")
        .Optional("media_id", LiveId)
        .Optional("is_host", Values.IsHost.NotFalse())
        .Optional("is_collab_guest", Values.IsCollabGuest.NotFalse())
        .Optional("game_id", GameId)
        .Optional("face_tracking_type", Values.FaceTrackingType.NotNullOrEmpty())
        .Optional("world_users_amount", Values.WorldUsersAmount.NotZero())
        .Must("graphic_quality", Values.GraphicQuality.NotNullOrEmpty())
        .Must("target_fps", Values.TargetFrameRate.NotZero())
        .Build<PerformanceKpi>(static (arguments, kpi) => kpi.WriteTo(arguments));

    // Rooms and worlds

    public static readonly EventLogDefinition RoomDecoration = SelectContent("RoomDecoration").Build();
    public static readonly EventLogDefinition RoomFurnitureInventory = SelectContent("RoomFurnitureInventory").Build();
    public static readonly EventLogDefinition RoomPutAwayAllButton = SelectContent("put_away_all_button").Build();
    public static readonly EventLogDefinition<string> RoomDecorateCameraMode = ViewItem("decorate_camera_mode").Build<string>("item_id");
    public static readonly EventLogDefinition<long> RoomFurnitureAction = SelectContent("furniture_action").Build<long>("item_id");
    public static readonly EventLogDefinition<(long ItemId, int Index)> RoomFurnitureRide = SelectContent("furniture_ride")
        .Build<(long ItemId, int Index)>(
            static (arguments, values) =>
            {
                arguments.SetValue("item_id", values.ItemId);
                arguments.SetValue("index", values.Index);
            }
        );
    /// <summary>
    /// The distance is measured by the stored function at the moment of logging. Without one it
    /// reads as 0, and the event is still sent.
    /// </summary>
    public static readonly EventLogDefinition AmountMovedInRoom = SelectContent("leave_room").Must("walk_distance", Values.AmountMoved).Build();
    /// <summary>
    /// The role comes from the caller here, not from the context, so the event isn't tied to a
    /// started match. The viewer count isn't filtered, so 0 viewers are sent as "0".
    /// </summary>
    public static readonly EventLogDefinition<(string GimmickId, string WorldRole, bool On)> WorldGimmick = WorldEvent("world_gimmick")
        .Must("game_id", GameId)
        .Must("viewer_count", Values.ViewerCount)
        .Build<(string GimmickId, string WorldRole, bool On)>(
            static (arguments, values) =>
            {
                arguments.SetValue("gimmick_id", values.GimmickId);
                arguments.SetValue("world_role", values.WorldRole);
                arguments.SetValue("on", values.On ? 1 : 0);
            }
        );
    public static readonly EventLogDefinition WorldAppearAvatar = WorldEvent("appear_avatar")
        .Must("game_id", GameId)
        .Must("world_role", WorldRole)
        .Build();
    /// <summary>
    /// The game id is an argument here, so the event can be sent when the context has no game id;
    /// the role must still be there.
    /// </summary>
    public static readonly EventLogDefinition<(int GameId, float Duration)> WorldDisappearAvatar = WorldEvent("disappear_avatar")
        .Must("world_role", WorldRole)
        .Build<(int GameId, float Duration)>(
            static (arguments, values) =>
            {
                arguments.SetValue("game_id", values.GameId);
                arguments.SetValue("duration_time", values.Duration);
            }
        );

    /// <summary>
    /// This event names its item under content_type, while the other factories use item_name.
    /// </summary>
    private static EventLogDefinitionBuilder SelectContent(string eventItemName) => new("select_content", "content_type", eventItemName);

    private static EventLogDefinitionBuilder ViewItem(string eventItemName) => new("view_item", "item_name", eventItemName);

    private static EventLogDefinitionBuilder ChangeState(string eventItemName) => new("change_state", "item_name", eventItemName);

    /// <summary>World events are only sent during a live.</summary>
    private static EventLogDefinitionBuilder WorldEvent(string eventItemName) =>
        new EventLogDefinitionBuilder("world_event", "item_name", eventItemName).If(EventComputedValues.IsOnAir).Must("media_id", LiveId);

    /// <summary>
    /// An empty or unset service name leaves out the parameter, not the event.
    /// </summary>
    private static EventLogDefinition InCloset(string eventItemName) =>
        SelectContent(eventItemName).Optional("service_name", Values.ServiceName.NotNullOrEmpty()).Build();
}
