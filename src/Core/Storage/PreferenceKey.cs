/*
 * Collects the texts under which settings are stored, so that reader and writer of a value agree
 * on its key. Changing a text leaves values already saved under the old one unread. The texts
 * follow no single style and can differ from the constant's name, so go by the text when looking
 * through stored data. Each must stay distinct, or two settings would overwrite each other.
 */
namespace Tesmira.Core;

/// <summary>The keys of <see cref="Preference"/>. A key that ends with "_" is a prefix, followed by the user's id or name.</summary>
public static class PreferenceKey
{
    public const string LastSelectedCategory = "TESMIRA_AVATAR_CLOSET_LAST_SELECTED_CATEGORY";
    public const string AdjustedTransformCache = "adjusted_transform_cache";
    public const string LastMediaGiftId = "last_media_gift_id";
    public const string WaitingMediaGiftIds = "waiting_media_gift_ids";
    public const string LastMediaId = "last_media_id";
    public const string LastMediaCloseTime = "last_media_close_time";
    /// <summary>
    /// Ends in "KEY" without an underscore, so it is complete and takes no suffix, unlike the
    /// similar RoomTriedOnItemSetKeyPrefix.
    /// </summary>
    public const string GachaDisplayedGachaIds = "TESMIRA_AVATAR_DISPLAYED_GACHA_IDS_KEY";
    /// <summary>
    /// With the id 42 the full key is "draw_receipts_42". The bare prefix is what to pass to
    /// FindKeys.
    /// </summary>
    public const string DrawReceiptsPrefix = "draw_receipts_";
    public const string LiveSettingTextToSpeech = "LIVE_SETTING_TEXT_TO_SPEECH";
    public const string LiveSettingMicBoost = "LIVE_SETTING_MIC_BOOST";
    public const string LiveSettingCommentSize = "LIVE_SETTING_COMMENT_SIZE";
    public const string WorldSettingPlayBgmToggle = "world_setting_play_bgm_toggle";
    public const string WorldSettingShowNameToggle = "world_setting_show_name_toggle";
    public const string WorldSettingMediaVolume = "world_setting_media_volume";
    public const string IsShowedLiveGachaAttention = "is_showed_live_gacha_attention";
    public const string GachaCountInMedia = "gacha_count_in_media";
    public const string AutoTweetSettingPrefix = "auto_tweet_setting_";
    public const string CollabEnable = "collab_enable";
    public const string CollabMaxParticipant = "collab_max_participant";
    public const string RandomCollab = "random_collab";
    public const string CustomRtmpEnable = "custom_rtmp_enable";
    public const string CustomRtmpShowAvatar = "custom_rtmp_show_avatar";
    public const string CustomRtmpTestLive = "custom_rtmp_test_live";
    public const string LivePrepareAgeRestricted = "live_prepare_age_restricted";
    public const string LivePrepareTypedLiveTitleOnce = "live_prepare_typed_live_title_once";
    /// <summary>
    /// The topic's id and name are separate entries, so writing one leaves the other as it was.
    /// </summary>
    public const string LiveSettingsLiveTopicId = "live_settings_live_topic_id";
    public const string LiveSettingsLiveTopicName = "live_settings_live_topic_name";
    /// <summary>
    /// This whole key is also the beginning of the next one, so a search by prefix for it would
    /// match both.
    /// </summary>
    public const string StreamingLocation = "streaming_location";
    public const string StreamingLocationKind = "streaming_location_kind";
    /// <summary>
    /// The text lacks the "first open" of the constant's name, and so does the one below.
    /// </summary>
    public const string DebugDiagnosticsFirstOpen = "debug_diagnostics";
    public const string DebugLogFirstOpen = "debug_log";
    public const string DebugEnableErrorNotification = "debug_enable_error_notification";
    public const string DebugPerformanceCheckUIViewState = "debug_performance_check_ui_view_state";
    public const string DebugMarketUiMode = "debug_market_ui";
    public const string DebugAvatarListSearchName = "debug_avatar_list_search_name";
    public const string DebugAvatarListSearchKeyword = "debug_avatar_list_search_keyword";
    public const string DebugFurnitureInventory = "debug_furniture_inventory";
    public const string DebugForceTowerMaxFifty = "debug_force_tower_max_fifty";
    public const string IsDisplayedLiveClosetFirstNotice = "is_displayed_live_closet_first_notice";
    public const string IsDisplayedLiveClosetLookChangeNotice = "is_displayed_live_closet_look_change_notice";
    public const string IsDisplayedGachaResultExchangeNotice = "is_displayed_gacha_result_exchange_notice";
    public const string LiveGameLastInviteCode = "live_game_last_invite_code";
    public const string ShouldHandTracking = "should_hand_tracking";
    /// <summary>
    /// This and the next two share a beginning but are separate entries. Code that replaces the
    /// stored board has to write each of them, or old and new values mix.
    /// </summary>
    public const string WhiteBoardIsShow = "last_stored_white_board_data_is_show";
    public const string WhiteBoardMediaId = "last_stored_white_board_data_media_id";
    public const string WhiteBoardPayload = "last_stored_white_board_data_payload";
    public const string RequestGestureEmoteTutorialUserList = "request_gesture_emote_tutorial_user_list";
    public const string WasRoomStreaming = "was_room_streaming";
    public const string RoomTriedOnItemSetKeyPrefix = "TESMIRA_AVATAR_TRIED_ON_ROOM_ITEM_SET_KEY_";
    /// <summary>
    /// A full key can be the beginning of another: with the suffixes 1 and 12, searching by prefix
    /// for the first also matches the second. Read a single user's value by its exact key.
    /// </summary>
    public const string RoomCameraPositionPrefix = "room_camera_position_";
    public const string RoomMyAvatarPositionPrefix = "room_my_avatar_position_";
    /// <summary>
    /// The name doesn't say so, but the underscore at the end marks this as a prefix too, so it
    /// needs a suffix before use.
    /// </summary>
    public const string RoomRidableItemSyncHint = "room_ridable_item_sync_hint_";
}
