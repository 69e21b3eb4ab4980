/*
 * Turns the raw texts that the host sends into NativeEventInput objects and hands them to whoever
 * listens for their name. The constructor subscribes to the raw messages, NativeEventInput.Parse
 * reads each one, and a single subject passes the result on. The public streams are filters over
 * that subject, some by name alone and some by name and action. Events made inside the program
 * enter the same subject through ReceiveEventInput, so listeners can't tell them from the host's.
 * Nothing is stored: a listener has to subscribe before an event comes in order to get it.
 */
namespace Tesmira.Core;

/// <summary>Parses the host's events and publishes them, one stream for each name.</summary>
public sealed class NativeEventInputBroadcaster : IDisposable
{
    private readonly Subject<NativeEventInput> _nativeEventSubject = new();
    private readonly IDisposable _subscription;

    public NativeEventInputBroadcaster(IRawNativeMessageBroadcaster rawNativeMessageBroadcaster) =>
        _subscription = rawNativeMessageBroadcaster.OnSendContextFromNative.Subscribe(text =>
        {
            // Parse gives null if the name or the action is missing or unknown, and such a message
            // is dropped here without a log. A new kind of event therefore needs its enum members
            // before any stream can show it.
            if (NativeEventInput.Parse(text) is { } input)
                _nativeEventSubject.OnNext(input);
        });

    /// <summary>
    /// Reading a stream property builds a new filter and subscribes to nothing yet. Names are
    /// compared as whole enum values, so an event for LiveGameView doesn't show up in the stream
    /// for LiveGame.
    /// </summary>
    public Observable<NativeEventInput> NativeEventInputState => EventsOf(NativeEventInput.Name.State);
    public Observable<NativeEventInput> NativeEventInputDialog => EventsOf(NativeEventInput.Name.Dialog);
    public Observable<NativeEventInput> NativeEventInputAudioPlayer => EventsOf(NativeEventInput.Name.AudioPlayer);
    public Observable<NativeEventInput> NativeEventInputCollabGuest => EventsOf(NativeEventInput.Name.CollabGuest);
    public Observable<NativeEventInput> NativeEventInputVantorView => EventsOf(NativeEventInput.Name.VantorView);
    public Observable<NativeEventInput> NativeEventInputStatusBar => EventsOf(NativeEventInput.Name.StatusBar);
    public Observable<NativeEventInput> NativeEventInputLiveGame => EventsOf(NativeEventInput.Name.LiveGame);
    public Observable<NativeEventInput> NativeEventInputLiveGameView => EventsOf(NativeEventInput.Name.LiveGameView);
    public Observable<NativeEventInput> NativeEventInputLiveStatus => EventsOf(NativeEventInput.Name.LiveStatus);
    public Observable<NativeEventInput> NativeEventInputSnsLinkStatus => EventsOf(NativeEventInput.Name.SnsLinkStatus);
    public Observable<NativeEventInput> NativeEventInputScreenshot => EventsOf(NativeEventInput.Name.Screenshot);
    public Observable<NativeEventInput> NativeEventInputLoudness => EventsOf(NativeEventInput.Name.Loudness);
    public Observable<NativeEventInput> NativeEventInputAlbumPicker => EventsOf(NativeEventInput.Name.AlbumPicker);
    public Observable<NativeEventInput> NativeEventInputAvatarCamera => EventsOf(NativeEventInput.Name.AvatarCamera);
    public Observable<NativeEventInput> NativeEventInputMyProfileIconShareView => EventsOf(NativeEventInput.Name.MyProfileIconShareView);
    public Observable<NativeEventInput> NativeEventInputGacha => EventsOf(NativeEventInput.Name.Gacha);
    public Observable<NativeEventInput> NativeEventInputShareView => EventsOf(NativeEventInput.Name.ShareView);
    public Observable<NativeEventInput> NativeEventInputCommentCommand => EventsOf(NativeEventInput.Name.CommentCommand);
    public Observable<NativeEventInput> NativeEventInputCamera => EventsOf(NativeEventInput.Name.Camera);
    public Observable<NativeEventInput> NativeEventInputDiagnostics => EventsOf(NativeEventInput.Name.Diagnostics);
    public Observable<NativeEventInput> NativeEventInputVossel => EventsOf(NativeEventInput.Name.Vossel);
    public Observable<NativeEventInput> NativeEventInputVantor => EventsOf(NativeEventInput.Name.Vantor);
    public Observable<NativeEventInput> NativeEventInputProfileAvatarDetails => EventsOf(NativeEventInput.Name.ProfileAvatarDetails);
    public Observable<NativeEventInput> NativeEventInputAvatarShop => EventsOf(NativeEventInput.Name.AvatarShop);
    public Observable<NativeEventInput> NativeEventInputSettingView => EventsOf(NativeEventInput.Name.SettingView);
    public Observable<NativeEventInput> NativeEventInputCollabBottomSheet => EventsOf(NativeEventInput.Name.CollabBottomSheet);
    /// <summary>
    /// Filters by action too: {"name":"security","action":"responseX509Verify"} passes, as names
    /// are read without regard to case, but Security with another action reaches none of these
    /// streams.
    /// </summary>
    public Observable<NativeEventInput> NativeEventInputX509CertificateVerifyResponse =>
        EventsOf(NativeEventInput.Name.Security, NativeEventInput.Action.ResponseX509Verify);
    public Observable<NativeEventInput> NativeEventInputBgmStreamingPlayer => EventsOf(NativeEventInput.Name.BgmStreamingPlayer);
    public Observable<NativeEventInput> NativeEventInputShortsCamera => EventsOf(NativeEventInput.Name.ShortsCamera);
    public Observable<NativeEventInput> NativeEventInputWorldNotifySettingsValue =>
        EventsOf(NativeEventInput.Name.World, NativeEventInput.Action.NotifySettingsValue);
    public Observable<NativeEventInput> NativeEventInputMissionNotifyFurnitureUpdated =>
        EventsOf(NativeEventInput.Name.Mission, NativeEventInput.Action.NotifyFurnitureUpdated);

    /// <summary>Publishes an event that was made here, as if the host had sent it.</summary>
    public void ReceiveEventInput(NativeEventInput input) => _nativeEventSubject.OnNext(input);

    /// <summary>
    /// Cuts the link to the host only. The subject isn't completed, so listeners get no end signal
    /// and ReceiveEventInput still reaches them.
    /// </summary>
    public void Dispose() => _subscription.Dispose();

    /// <summary>
    /// Hands the name over as state, so that the static lambda captures nothing.
    /// </summary>
    private Observable<NativeEventInput> EventsOf(NativeEventInput.Name name) =>
        _nativeEventSubject.Where(name, static (input, name) => input.EventName == name);

    private Observable<NativeEventInput> EventsOf(NativeEventInput.Name name, NativeEventInput.Action action) =>
        EventsOf(name).Where(action, static (input, action) => input.EventAction == action);
}
