/*
 * Builds the events that the program sends to its host, as dictionaries ready to become JSON. Each
 * method picks a Name and an Action and passes them to Make together with the details as pairs of
 * key and value. Building an event sends nothing: the caller gives the result to
 * INativeInterfaceOutput.SendEvent, which wraps it as a nativeEvent message. The key strings and
 * the type of each value are the contract with the host. C# parameters can be renamed freely, but
 * a changed key, or a number that becomes text, changes the message.
 */
using System.Globalization;
using System.Text.Json;

namespace Tesmira.Core;

/// <summary>One method for each event. Ids of broadcasts and games are sent as text unless the host reads them as numbers.</summary>
public static partial class NativeEventOutput
{
    public static Dictionary<string, object?> MakeStateRequestUpdateEvent() => Make(Name.State, Action.RequestUpdate);

    public static Dictionary<string, object?> MakeWebViewOpenEvent(string url) => Make(Name.WebView, Action.Open, ("url", url));

    public static Dictionary<string, object?> MakeLiveGameListViewOpenEvent() => Make(Name.LiveGameListView, Action.Open);

    /// <summary>
    /// The type goes out as a number, not as text like the ids of broadcasts in many other events.
    /// </summary>
    public static Dictionary<string, object?> MakeLiveGameViewOpenEvent(string url, int type) =>
        Make(Name.LiveGameView, Action.Open, ("url", url), ("type", type));

    public static Dictionary<string, object?> MakePurchaseViewOpenEvent(bool coinNotEnough) =>
        Make(Name.PurchaseView, Action.Open, ("coinNotEnough", coinNotEnough));

    public static Dictionary<string, object?> MakePurchaseHistoryViewOpenEvent() => Make(Name.PurchaseHistoryView, Action.Open);

    public static Dictionary<string, object?> MakeCollabHostActivateEvent(string url) => Make(Name.CollabHost, Action.Activate, ("url", url));

    public static Dictionary<string, object?> MakeCollabHostDeactivateEvent() => Make(Name.CollabHost, Action.Deactivate);

    /// <summary>
    /// The invariant culture keeps the text the same whatever the device's language is; 1234 goes
    /// out as "1234".
    /// </summary>
    public static Dictionary<string, object?> MakeClientRenderingStreamerStartEvent(int mediaId) =>
        Make(Name.ClientRenderingStreamer, Action.Start, ("mediaId", mediaId.ToString(CultureInfo.InvariantCulture)));

    /// <summary>
    /// The counterpart of Action.Start is Action.Finish here, while haptics and vibrations end with
    /// Action.Stop. No media id goes along, though the viewer's finish event below has one.
    /// </summary>
    public static Dictionary<string, object?> MakeClientRenderingStreamerStopEvent() => Make(Name.ClientRenderingStreamer, Action.Finish);

    public static Dictionary<string, object?> MakeClientRenderingViewerFinishEvent(int mediaId) =>
        Make(Name.ClientRenderingViewer, Action.Finish, ("mediaId", mediaId.ToString(CultureInfo.InvariantCulture)));

    public static Dictionary<string, object?> MakeTesmiraAvatarLibrarySetVersionEvent(string version) =>
        Make(Name.TesmiraAvatarLibrary, Action.SetVersion, ("version", version));

    public static Dictionary<string, object?> MakeCommentSpeechEvent(string comment) => Make(Name.Comment, Action.Speech, ("comment", comment));

    /// <summary>
    /// Mixes types on purpose of the contract: mediaId is text, contentType a number and
    /// isCommentBanned a bool. MakeViewerProfileOpenEvent shares several of these keys but sends
    /// mediaId as a number, so the pairs can't simply be copied from one to the other.
    /// </summary>
    public static Dictionary<string, object?> MakeCommentMenuOpenEvent(
        string commentId,
        int mediaId,
        string pumloId,
        string userName,
        string message,
        int contentType,
        bool isCommentBanned
    ) =>
        Make(
            Name.CommentMenu,
            Action.Open,
            ("commentId", commentId),
            ("mediaId", mediaId.ToString(CultureInfo.InvariantCulture)),
            ("pumloId", pumloId),
            ("userName", userName),
            ("message", message),
            ("contentType", contentType),
            ("isCommentBanned", isCommentBanned)
        );

    public static Dictionary<string, object?> MakeGestureNotifyTapEvent() => Make(Name.Gesture, Action.NotifyTap);

    /// <summary>
    /// The coordinates are passed on as they come, without scaling or clamping, so the caller must
    /// already have them in the host's units.
    /// </summary>
    public static Dictionary<string, object?> MakeGestureNotifyConsecutiveTapEvent(float x, float y) =>
        Make(Name.Gesture, Action.NotifyConsecutiveTap, ("x", x), ("y", y));

    public static Dictionary<string, object?> MakeProfileImageUpdated() => Make(Name.ProfileImage, Action.Updated);

    /// <summary>
    /// Sends all ids as one list of numbers under a single key. An empty list is sent too, and
    /// isn't treated as nothing to do.
    /// </summary>
    public static Dictionary<string, object?> MakeGachaSetDisplayedGachaIds(IReadOnlyList<int> ids) =>
        Make(Name.Gacha, Action.SetDisplayedGachaIds, ("ids", ids));

    /// <summary>
    /// Flattens both vectors into single numbers, so a position of (1, 0, 2) becomes posX 1, posY 0
    /// and posZ 2. bodyRotY is a value apart from rotY; neither is worked out from the other here.
    /// </summary>
    public static Dictionary<string, object?> MakeSoundSourceLocalizationSetSpeakerPosition(Vector3 pos, Vector3 rot, float bodyRotY) =>
        Make(
            Name.SoundSourceLocalization,
            Action.SetSpeakerPosition,
            ("posX", pos.X),
            ("posY", pos.Y),
            ("posZ", pos.Z),
            ("rotX", rot.X),
            ("rotY", rot.Y),
            ("rotZ", rot.Z),
            ("bodyRotY", bodyRotY)
        );

    /// <summary>
    /// The event's own name goes under "event" and its parameters stay nested under "eventParam",
    /// so a parameter that is also called "event" can't overwrite the name.
    /// </summary>
    public static Dictionary<string, object?> MakeUserEventLog(string eventName, IReadOnlyDictionary<string, object?> eventParam) =>
        Make(Name.UserEvent, Action.Log, ("event", eventName), ("eventParam", eventParam));

    /// <summary>
    /// Has the same shape as MakeUserEventLog; only the Name tells the two logs apart.
    /// </summary>
    public static Dictionary<string, object?> MakeSystemEventLog(string eventName, IReadOnlyDictionary<string, object?> eventParam) =>
        Make(Name.SystemEvent, Action.Log, ("event", eventName), ("eventParam", eventParam));

    /// <summary>
    /// Travels as an ordinary event with Name.Error when sent by SendEvent, and not as the separate
    /// message kind NativeInterfaceOutput.logError.
    /// </summary>
    public static Dictionary<string, object?> MakeErrorLog(int errorCode, string message) =>
        Make(Name.Error, Action.Log, ("errorCode", errorCode), ("message", message));

    public static Dictionary<string, object?> MakeMicSetBoostRate(float rate) => Make(Name.Mic, Action.SetBoostRate, ("rate", rate));

    /// <summary>
    /// Passes no videoId at all, not an empty one. The overload below sends the same name and
    /// action with the key added.
    /// </summary>
    public static Dictionary<string, object?> MakeYouTubeViewOpenEvent() => Make(Name.YouTubeView, Action.Open);

    public static Dictionary<string, object?> MakeYouTubeViewOpenEvent(string videoId) => Make(Name.YouTubeView, Action.Open, ("videoId", videoId));

    public static Dictionary<string, object?> MakeYouTubeViewCloseEvent() => Make(Name.YouTubeView, Action.Close);

    public static Dictionary<string, object?> MakeBroadcasterEventViewEvent(int mediaId) =>
        Make(Name.BroadcasterEventView, Action.Open, ("mediaId", mediaId.ToString(CultureInfo.InvariantCulture)));

    /// <summary>
    /// Both ids are turned into text, while nickname and title go out unchanged.
    /// </summary>
    public static Dictionary<string, object?> MakeNoticeFriendsViewOpenEvent(string nickname, string title, int mediaId, int gameId) =>
        Make(
            Name.NoticeFriendsView,
            Action.Open,
            ("nickname", nickname),
            ("title", title),
            ("mediaId", mediaId.ToString(CultureInfo.InvariantCulture)),
            ("gameId", gameId.ToString(CultureInfo.InvariantCulture))
        );

    public static Dictionary<string, object?> MakeShareShareMessageEvent(string message) =>
        Make(Name.Share, Action.ShareMessage, ("message", message));

    /// <summary>
    /// What the host sends under this same name arrives through
    /// NativeEventInputBroadcaster.NativeEventInputSnsLinkStatus; this call itself returns only the
    /// request.
    /// </summary>
    public static Dictionary<string, object?> MakeSnsLinkStatusRequestEvent(string service) =>
        Make(Name.SnsLinkStatus, Action.Request, ("service", service));

    /// <summary>
    /// Takes the id as text already, as MakeMediaCreatedEvent does, so a caller that holds an int
    /// must format it, best with the invariant culture.
    /// </summary>
    public static Dictionary<string, object?> MakeShareTweetEvent(string mediaId) => Make(Name.Share, Action.Tweet, ("mediaId", mediaId));

    public static Dictionary<string, object?> MakeMediaCreatedEvent(string mediaId, bool autoTweet) =>
        Make(Name.Media, Action.Created, ("mediaId", mediaId), ("autoTweet", autoTweet));

    /// <summary>
    /// The message goes under "avatarShareMessage", not under the parameter's name.
    /// </summary>
    public static Dictionary<string, object?> MakeScreenshotReadyEvent(int mediaId, string shareMessage) =>
        Make(Name.Screenshot, Action.Ready, ("mediaId", mediaId.ToString(CultureInfo.InvariantCulture)), ("avatarShareMessage", shareMessage));

    /// <summary>
    /// An id of 0 stands for no broadcast, and the key is then left out. With 42 the event has
    /// mediaId 42, as a number and not as text.
    /// </summary>
    public static Dictionary<string, object?> MakeVantorViewCloseEvent(string type, int mediaId) =>
        mediaId == 0
            ? Make(Name.VantorView, Action.Close, ("type", type))
            : Make(Name.VantorView, Action.Close, ("type", type), ("mediaId", mediaId));

    public static Dictionary<string, object?> MakeAlbumPickerOpenEvent() => Make(Name.AlbumPicker, Action.Open);

    public static Dictionary<string, object?> MakeFeedbackSoundEvent(string type) => Make(Name.Feedback, Action.Sound, ("type", type));

    public static Dictionary<string, object?> MakeMyProfileIconShareViewOpenEvent() => Make(Name.MyProfileIconShareView, Action.Open);

    public static Dictionary<string, object?> MakeGachaListViewOpenEvent(int scene) => Make(Name.GachaListView, Action.Open, ("scene", scene));

    public static Dictionary<string, object?> MakeGeneralRankingViewOpenEvent() => Make(Name.GeneralRankingView, Action.Open);

    /// <summary>
    /// Two keys differ from their parameters: pumloId is sent as "targetPumloId" and screenName as
    /// "previousScreen".
    /// </summary>
    public static Dictionary<string, object?> MakeViewerProfileOpenEvent(
        string pumloId,
        string screenName,
        int mediaId,
        string userName,
        bool isCommentBanned,
        string commentId
    ) =>
        Make(
            Name.ViewerProfile,
            Action.Open,
            ("targetPumloId", pumloId),
            ("previousScreen", screenName),
            ("mediaId", mediaId),
            ("userName", userName),
            ("isCommentBanned", isCommentBanned),
            ("commentId", commentId)
        );

    /// <summary>
    /// The style is sent as the name of its enum member, so ToastStyle.blue becomes "blue".
    /// Renaming a member would change what the host receives.
    /// </summary>
    public static Dictionary<string, object?> MakeToastShowEvent(string message, ToastStyle style) =>
        Make(Name.Toast, Action.Show, ("message", message), ("style", style.ToString()));

    /// <summary>
    /// "sustained" is derived from the duration and sent as a float, not a bool: 0.5 seconds gives
    /// 1, and 0 gives 0. A negative duration also gives 0 but is itself sent unchanged.
    /// </summary>
    public static Dictionary<string, object?> MakeHapticsEvent(float intensity, float sharpness, float durationSeconds) =>
        Make(
            Name.Haptics,
            Action.Play,
            ("intensity", intensity),
            ("sharpness", sharpness),
            ("duration", durationSeconds),
            ("sustained", durationSeconds > 0 ? 1f : 0f)
        );

    /// <summary>
    /// Haptics and vibrations have separate names, so this event doesn't address what
    /// MakeVibrationEvent started; MakeStopVibrationEvent does.
    /// </summary>
    public static Dictionary<string, object?> MakeStopHapticsEvent() => Make(Name.Haptics, Action.Stop);

    public static Dictionary<string, object?> MakeVibrationEvent(int milliseconds, int amplitude) =>
        Make(Name.Vibration, Action.Play, ("milliseconds", milliseconds), ("amplitude", amplitude));

    /// <summary>
    /// The waveform is serialized here and goes in as a string, so the host finds JSON inside JSON,
    /// such as {"vibrations":[{"milliseconds":100,"amplitude":50}]}. The serializer takes these
    /// keys from the record's lower-case property names, which therefore mustn't be renamed.
    /// </summary>
    public static Dictionary<string, object?> MakeVibrationWaveformEvent(WaveformVibrations waveform, int repeat) =>
        Make(Name.Vibration, Action.PlayCustom, ("wave", JsonSerializer.Serialize(waveform)), ("repeat", repeat));

    public static Dictionary<string, object?> MakeStopVibrationEvent() => Make(Name.Vibration, Action.Stop);

    public static Dictionary<string, object?> MakeStreamingCollabGuestListViewOpenEvent(int mediaId, int gameId) =>
        Make(
            Name.StreamingCollabGuestListView,
            Action.Open,
            ("mediaId", mediaId.ToString(CultureInfo.InvariantCulture)),
            ("gameId", gameId.ToString(CultureInfo.InvariantCulture))
        );

    public static Dictionary<string, object?> MakeScreenNotify(string screenName) => Make(Name.Screen, Action.Notify, ("screenName", screenName));

    /// <summary>
    /// The colour is text in whatever form the caller chose; nothing here checks or converts it.
    /// </summary>
    public static Dictionary<string, object?> MakeStatusBarSetColorEvent(string color) => Make(Name.StatusBar, Action.SetColor, ("color", color));

    public static Dictionary<string, object?> MakeStatusBarSetVisibleEvent(bool isVisible) =>
        Make(Name.StatusBar, Action.SetVisible, ("isVisible", isVisible));

    public static Dictionary<string, object?> MakeUrlOpenEvent(string url) => Make(Name.Url, Action.Open, ("url", url));

    public static Dictionary<string, object?> MakeCameraRequestAvailabilityEvent() => Make(Name.Camera, Action.RequestAvailability);

    public static Dictionary<string, object?> MakeVosselReadyEvent() => Make(Name.Vossel, Action.Ready);

    public static Dictionary<string, object?> MakeProfileAvatarDetailsReadyEvent() => Make(Name.ProfileAvatarDetails, Action.Ready);

    public static Dictionary<string, object?> MakeStreamerCommentCommandNotifyEvent(string message) =>
        Make(Name.StreamerCommentCommand, Action.Notify, ("message", message));

    /// <summary>
    /// Expects a message that is already serialized and encoded, since JSON text can't carry raw
    /// bytes.
    /// </summary>
    public static Dictionary<string, object?> MakeAvatarShopRequestPurchaseConfirm(string protobufBase64) =>
        Make(Name.AvatarShop, Action.RequestPurchaseConfirm, ("protobufBase64", protobufBase64));

    public static Dictionary<string, object?> MakeWorldNotifyMemberStatusEvent(bool isMember) =>
        Make(Name.World, Action.NotifyMemberStatus, ("isMember", isMember));

    public static Dictionary<string, object?> MakeGiftTableOpenEvent() => Make(Name.GiftTable, Action.Open);

    public static Dictionary<string, object?> MakeCollabBottomSheetOpenEvent() => Make(Name.CollabBottomSheet, Action.Open);

    public static Dictionary<string, object?> MakeCommentInputFieldOpenEvent() => Make(Name.CommentInputField, Action.Open);

    public static Dictionary<string, object?> MakeLikeSendEvent() => Make(Name.Like, Action.Send);

    public static Dictionary<string, object?> MakeWorldNotifyTapScreenshotEvent() => Make(Name.World, Action.NotifyTapScreenshot);

    public static Dictionary<string, object?> MakeBgmStreamingSettingsOpenEvent() => Make(Name.BgmStreamingSettings, Action.Open);

    public static Dictionary<string, object?> MakeBgmStreamingPlayerStopEvent() => Make(Name.BgmStreamingPlayer, Action.Stop);

    public static Dictionary<string, object?> MakeSignUpUsernameUpdateEvent(string username, string tutorialAvatarPresetId) =>
        Make(Name.SignUp, Action.UsernameUpdate, ("username", username), ("tutorialAvatarPresetId", tutorialAvatarPresetId));

    /// <summary>
    /// The host's answer comes back separately, through
    /// NativeEventInputBroadcaster.NativeEventInputX509CertificateVerifyResponse. The requestId is
    /// sent along to identify this request, so it should differ between requests that are open at
    /// the same time. The chain goes under "certificateChain".
    /// </summary>
    public static Dictionary<string, object?> MakeCertificateVerifyEvent(string requestId, string chain, string hostName) =>
        Make(Name.Security, Action.RequestX509Verify, ("certificateChain", chain), ("hostName", hostName), ("requestId", requestId));

    public static Dictionary<string, object?> MakeDebugScreenShotEvent(string filePath) =>
        Make(Name.Debug, Action.DebugScreenshot, ("filePath", filePath));

    /// <summary>
    /// This id is sent as text as well, though it belongs to neither a broadcast nor a game.
    /// </summary>
    public static Dictionary<string, object?> MakeMissionsOpenEvent(int missionGroupId) =>
        Make(Name.Missions, Action.Open, ("missionGroupId", missionGroupId.ToString(CultureInfo.InvariantCulture)));

    public static Dictionary<string, object?> MakeAudioRecorderRequestStartEvent() => Make(Name.AudioRecorder, Action.RequestStart);

    public static Dictionary<string, object?> MakeAudioRecorderRequestStopEvent() => Make(Name.AudioRecorder, Action.RequestStop);

    /// <summary>
    /// Sends only the path, under "videoPath", and not the video. The file has to be complete
    /// before the event goes out and must stay there for the host to read.
    /// </summary>
    public static Dictionary<string, object?> MakeShortsCameraNotifyCompletedEvent(string path) =>
        Make(Name.ShortsCamera, Action.NotifyCompleted, ("videoPath", path));

    public static Dictionary<string, object?> MakeShortsCameraRequestAbortEvent() => Make(Name.ShortsCamera, Action.RequestAbort);

    /// <summary>
    /// Here mediaId stays a number, unlike in MakeBroadcasterEventViewEvent, which opens its view
    /// with the id as text.
    /// </summary>
    public static Dictionary<string, object?> MakeStreamingDetailsOpenEvent(int mediaId) =>
        Make(Name.StreamingDetails, Action.Open, ("mediaId", mediaId));

    public static Dictionary<string, object?> MakeWorldSetInfoUrlEvent(string url) => Make(Name.World, Action.SetInfoUrl, ("url", url));

    /// <summary>
    /// Visibility and value are independent: the values are sent even for a setting whose
    /// visibility is false. Settings that the host reports come in through
    /// NativeEventInputBroadcaster.NativeEventInputWorldNotifySettingsValue.
    /// </summary>
    public static Dictionary<string, object?> MakeWorldNotifySettingsMenuEvent(
        bool nameplateVisibility,
        bool mediaVolumeVisibility,
        bool nameplateValue,
        int mediaVolumeValue
    ) =>
        Make(
            Name.World,
            Action.NotifySettingsMenu,
            ("nameplateVisibility", nameplateVisibility),
            ("mediaVolumeVisibility", mediaVolumeVisibility),
            ("nameplateValue", nameplateValue),
            ("mediaVolumeValue", mediaVolumeValue)
        );

    public static Dictionary<string, object?> MakeRankDetailsReadyEvent() => Make(Name.RankDetails, Action.Open);

    public static Dictionary<string, object?> MakeMicMuteEvent(bool muted) => Make(Name.Mic, Action.Mute, ("muted", muted));

    /// <summary>
    /// Both enums are sent as numbers. The quality is its position in the enum (Low 0, Middle 1,
    /// High 2), so reordering the members would change the meaning, while FPS30 is sent as 30.
    /// Action.Edit carries the values; the event below uses Action.Open and has none.
    /// </summary>
    public static Dictionary<string, object?> MakeGraphicSettings(GraphicQuality graphicQuality, TargetFrameRate targetFrameRate) =>
        Make(Name.GraphicSettings, Action.Edit, ("graphicQuality", (int)graphicQuality), ("targetFrameRate", (int)targetFrameRate));

    /// <summary>The user wants the host's own settings.</summary>
    public static Dictionary<string, object?> MakeGraphicSettingsOpenEvent() => Make(Name.GraphicSettings, Action.Open);
}
