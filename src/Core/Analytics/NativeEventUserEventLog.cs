/*
 * Builds the "select_content" messages, and holds the helpers that the class's other events share.
 * A public method picks a content type and its extra pairs, SelectContent puts the content type in
 * front, WithTexts converts the values to text, and NativeEventOutput wraps the result, which is
 * returned to the caller. Nothing is kept between calls, so their order does not matter. The
 * strings are what the receiver sees, so renaming a method is harmless to it, while changing a key
 * or content type is not. A helper that has nothing to report gives a null value, which WithTexts
 * then drops.
 */
using HostMessage = System.Collections.Generic.Dictionary<string, object?>;

namespace Tesmira.Core;

/// <summary>Events about what the user does, ready for the host. This file has those for what the user chose.</summary>
public static partial class NativeEventUserEventLog
{
    /// <summary>
    /// Takes any content type, without checking it against the fixed ones below: passing "cancel"
    /// gives the same message as MakeSelectContentCancel.
    /// </summary>
    public static HostMessage MakeSelectContent(string contentType) => SelectContent(contentType);

    public static HostMessage MakeSelectContentShowGachaListButton() => SelectContent("show_gacha_list_button");

    public static HostMessage MakeSelectContentShowGachaAvatarShopListButton() => SelectContent("show_gacha_avatar_shop_list_button");

    public static HostMessage MakeSelectContentShowCoinListButton() => SelectContent("show_coin_list_button");

    public static HostMessage MakeSelectContentAvatarCamera() => SelectContent("avatarcamera");

    public static HostMessage MakeSelectContentAvatarCameraEdit() => SelectContent("avatarcamera_edit");

    public static HostMessage MakeSelectContentFirstStreamInstructionClose() => SelectContent("first_stream_instruction_close");

    public static HostMessage MakeSelectContentProfileIcon() => SelectContent("profile_icon");

    public static HostMessage MakeSelectContentCancel() => SelectContent("cancel");

    public static HostMessage MakeSelectContentProfileIconCreated() => SelectContent("profile_icon_created");

    public static HostMessage MakeSelectContentProfileIconRetake() => SelectContent("profile_icon_retake");

    public static HostMessage MakeSelectContentLiveGameIcon() => SelectContent("live_game_icon");

    public static HostMessage MakeSelectContentGachaDrawConfirmDialogCancel() => SelectContent("gacha_draw_confirm_dialog_cancel");

    public static HostMessage MakeSelectContentGachaDrawResultDialogCancel() => SelectContent("gacha_draw_result_dialog_cancel");

    public static HostMessage MakeSelectContentGachaDrawResultDialogNext() => SelectContent("gacha_draw_result_dialog_next");

    public static HostMessage MakeSelectContentGachaDrawResultDialogSkip() => SelectContent("gacha_draw_result_dialog_skip");

    public static HostMessage MakeSelectContentGachaDrawResultDialogTopRightClose() => SelectContent("gacha_draw_result_dialog_top_right_close");

    public static HostMessage MakeSelectContentAvatarShopPurchase() => SelectContent("avatar_shop_purchase");

    /// <summary>
    /// The content type is just "closet", without a hint of the sign-up, so the message cannot be
    /// told from another one with that content type. The same holds for "skip" below.
    /// </summary>
    public static HostMessage MakeSelectContentSignUpClosetButton() => SelectContent("closet");

    public static HostMessage MakeSelectContentSignUpSkipButton() => SelectContent("skip");

    /// <summary>
    /// A null item id is dropped by WithTexts, which leaves a message with the content type alone.
    /// </summary>
    public static HostMessage MakeSelectContentWithItemId(string contentType, string itemId) => SelectContent(contentType, ("item_id", itemId));

    public static HostMessage MakeSelectContentWithItemId2(string contentType, string itemId, string itemId2) =>
        SelectContent(contentType, ("item_id", itemId), ("item_id2", itemId2));

    public static HostMessage MakeSelectContentGachaBonusList(long gachaId) => SelectContent("gacha_bonus_list", ("item_id", gachaId));

    public static HostMessage MakeSelectContentDebugMenuSelect(string label) => SelectContent("debug_menu_select", ("item_id", label));

    /// <summary>
    /// The flag changes only the content type. The keys stay the same for both, so the receiver
    /// must look at the content type to know where the item was tried.
    /// </summary>
    public static HostMessage MakeSelectContentAvatarItemTrial(bool isGacha, int partsSetId, string texture) =>
        SelectContent(isGacha ? "gacha_item_trial" : "closet_item_trial", ("item_id", partsSetId), ("item_id2", texture));

    /// <summary>
    /// Uses keys of its own for the two ids, not "item_id" and "item_id2" as the trial event above
    /// does.
    /// </summary>
    public static HostMessage MakeSelectContentAvatarShopItemTrial(long shopId, long shopItemId) =>
        SelectContent("avatar_shop_item_trial", ("avatar_shop_id", shopId), ("avatar_shop_item_id", shopItemId));

    /// <summary>
    /// Sends the same keys as the OK button of the result dialog, so the content type alone tells
    /// the two apart.
    /// </summary>
    public static HostMessage MakeSelectContentGachaDrawConfirmDialogOk(int consumeType, int times) =>
        SelectContent("gacha_draw_confirm_dialog_ok", ("consume_type", consumeType), ("times", times));

    public static HostMessage MakeSelectContentGachaDrawResultDialogOk(int consumeType, int times) =>
        SelectContent("gacha_draw_result_dialog_ok", ("consume_type", consumeType), ("times", times));

    public static HostMessage MakeSelectContentWholeEmoteItem(int wholeEmoteId) =>
        SelectContent("whole_emote_item", ("whole_emote_id", wholeEmoteId));

    /// <summary>
    /// The id is sent as it is, even when it is 0, because this does not go through Game. The
    /// toggle with a game id below does the same, whereas the mute button uses Game and omits such
    /// an id.
    /// </summary>
    public static HostMessage MakeSelectContentWithPlayingGameId(string contentType, int gameId) => SelectContent(contentType, ("game_id", gameId));

    public static HostMessage MakeSelectContentToggle(string contentType, bool on) => SelectContent(contentType, On(on));

    public static HostMessage MakeSelectContentToggleWithPlayingGameId(string contentType, bool on, int gameId) =>
        SelectContent(contentType, On(on), ("game_id", gameId));

    public static HostMessage MakeSelectContentLiveWhiteBoardButton(int mediaId, int length) =>
        SelectContent("live_whiteboard_button", ("media_id", mediaId), ("length", length));

    public static HostMessage MakeSelectContentLiveWhiteBoardSubmit(int mediaId, int length) =>
        SelectContent("live_whiteboard_submit", ("media_id", mediaId), ("length", length));

    public static HostMessage MakeSelectContentStreamSettingsButton(int gameId) => SelectContent("stream_settings_button", Game(gameId));

    public static HostMessage MakeSelectContentCommentButton(int gameId) => SelectContent("comment_button", Game(gameId));

    public static HostMessage MakeSelectContentShareWithFriendButton(int gameId) => SelectContent("sharewithfriend_button", Game(gameId));

    public static HostMessage MakeSelectContentMuteButton(bool on, int gameId) => SelectContent("mute_button", On(on), Game(gameId));

    public static HostMessage MakeSelectContentExportClusterUpload(int partsSetId, string colorId) =>
        SelectContent("export_cluster_upload", ("parts_set_id", partsSetId), ("color_id", colorId));

    public static HostMessage MakeSelectContentHandTracking(bool on) => SelectContent("hand_tracking_toggle", On(on));

    /// <summary>
    /// The content type comes first, so a pair in param with the key "content_type" would replace
    /// it.
    /// </summary>
    private static HostMessage SelectContent(string contentType, params ReadOnlySpan<(string Key, object? Value)> param) =>
        WithTexts("select_content", [("content_type", contentType), .. param]);

    /// <summary>
    /// Gives the number 1 or 0 instead of the boolean, so the text is made from a number and not
    /// from "True" or "False".
    /// </summary>
    private static (string, object?) On(bool on) => ("on", on ? 1 : 0);

    /// <summary>Left out while no game is played.</summary>
    private static (string, object?) Game(int gameId) => ("game_id", gameId > 0 ? gameId : null);

    /// <summary>Every value is sent as text; one that is null is left out.</summary>
    private static HostMessage WithTexts(string eventName, params ReadOnlySpan<(string Key, object? Value)> param)
    {
        // Filled through the indexer, so the last pair with a given key wins. WithValues differs
        // here: its ToDictionary throws an ArgumentException on a duplicate key.
        var values = new Dictionary<string, object?>();
        // Nulls are skipped before the conversion, so a missing value leaves no key behind, not
        // even one with an empty text. Zero and empty strings are not null and are sent.
        foreach (var (key, value) in param)
            if (value is not null)
                values[key] = EventArguments.Text(value);
        return NativeEventOutput.MakeUserEventLog(eventName, values);
    }

    /// <summary>Numbers and booleans are sent as such.</summary>
    private static HostMessage WithValues(string eventName, params IEnumerable<(string Key, object? Value)> param) =>
        NativeEventOutput.MakeUserEventLog(eventName, param.ToDictionary());
}
