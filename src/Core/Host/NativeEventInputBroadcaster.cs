namespace Tesmira.Core;

/// <summary>Reads the host's events and hands them on, one stream for each subject.</summary>
public sealed class NativeEventInputBroadcaster : IDisposable
{
    private readonly Subject<NativeEventInput> _nativeEventSubject = new();
    private readonly IDisposable _subscription;

    public NativeEventInputBroadcaster(IRawNativeMessageBroadcaster rawNativeMessageBroadcaster) =>
        _subscription = rawNativeMessageBroadcaster.OnSendContextFromNative.Subscribe(text =>
        {
            if (NativeEventInput.Parse(text) is { } input)
                _nativeEventSubject.OnNext(input);
        });

    public Observable<NativeEventInput> NativeEventInputState => Of(NativeEventInput.Name.State);
    public Observable<NativeEventInput> NativeEventInputDialog => Of(NativeEventInput.Name.Dialog);
    public Observable<NativeEventInput> NativeEventInputAudioPlayer => Of(NativeEventInput.Name.AudioPlayer);
    public Observable<NativeEventInput> NativeEventInputCollabGuest => Of(NativeEventInput.Name.CollabGuest);
    public Observable<NativeEventInput> NativeEventInputVantorView => Of(NativeEventInput.Name.VantorView);
    public Observable<NativeEventInput> NativeEventInputStatusBar => Of(NativeEventInput.Name.StatusBar);
    public Observable<NativeEventInput> NativeEventInputLiveGame => Of(NativeEventInput.Name.LiveGame);
    public Observable<NativeEventInput> NativeEventInputLiveGameView => Of(NativeEventInput.Name.LiveGameView);
    public Observable<NativeEventInput> NativeEventInputLiveStatus => Of(NativeEventInput.Name.LiveStatus);
    public Observable<NativeEventInput> NativeEventInputSnsLinkStatus => Of(NativeEventInput.Name.SnsLinkStatus);
    public Observable<NativeEventInput> NativeEventInputScreenshot => Of(NativeEventInput.Name.Screenshot);
    public Observable<NativeEventInput> NativeEventInputLoudness => Of(NativeEventInput.Name.Loudness);
    public Observable<NativeEventInput> NativeEventInputAlbumPicker => Of(NativeEventInput.Name.AlbumPicker);
    public Observable<NativeEventInput> NativeEventInputAvatarCamera => Of(NativeEventInput.Name.AvatarCamera);
    public Observable<NativeEventInput> NativeEventInputMyProfileIconShareView => Of(NativeEventInput.Name.MyProfileIconShareView);
    public Observable<NativeEventInput> NativeEventInputGacha => Of(NativeEventInput.Name.Gacha);
    public Observable<NativeEventInput> NativeEventInputShareView => Of(NativeEventInput.Name.ShareView);
    public Observable<NativeEventInput> NativeEventInputCommentCommand => Of(NativeEventInput.Name.CommentCommand);
    public Observable<NativeEventInput> NativeEventInputCamera => Of(NativeEventInput.Name.Camera);
    public Observable<NativeEventInput> NativeEventInputDiagnostics => Of(NativeEventInput.Name.Diagnostics);
    public Observable<NativeEventInput> NativeEventInputVossel => Of(NativeEventInput.Name.Vossel);
    public Observable<NativeEventInput> NativeEventInputVantor => Of(NativeEventInput.Name.Vantor);
    public Observable<NativeEventInput> NativeEventInputProfileAvatarDetails => Of(NativeEventInput.Name.ProfileAvatarDetails);
    public Observable<NativeEventInput> NativeEventInputAvatarShop => Of(NativeEventInput.Name.AvatarShop);
    public Observable<NativeEventInput> NativeEventInputSettingView => Of(NativeEventInput.Name.SettingView);
    public Observable<NativeEventInput> NativeEventInputCollabBottomSheet => Of(NativeEventInput.Name.CollabBottomSheet);
    public Observable<NativeEventInput> NativeEventInputX509CertificateVerifyResponse =>
        Of(NativeEventInput.Name.Security, NativeEventInput.Action.ResponseX509Verify);
    public Observable<NativeEventInput> NativeEventInputBgmStreamingPlayer => Of(NativeEventInput.Name.BgmStreamingPlayer);
    public Observable<NativeEventInput> NativeEventInputShortsCamera => Of(NativeEventInput.Name.ShortsCamera);
    public Observable<NativeEventInput> NativeEventInputWorldNotifySettingsValue =>
        Of(NativeEventInput.Name.World, NativeEventInput.Action.NotifySettingsValue);
    public Observable<NativeEventInput> NativeEventInputMissionNotifyFurnitureUpdated =>
        Of(NativeEventInput.Name.Mission, NativeEventInput.Action.NotifyFurnitureUpdated);

    /// <summary>Publishes an event that was made here, as if the host had sent it.</summary>
    public void ReceiveEventInput(NativeEventInput input) => _nativeEventSubject.OnNext(input);

    public void Dispose() => _subscription.Dispose();

    private Observable<NativeEventInput> Of(NativeEventInput.Name name) =>
        _nativeEventSubject.Where(name, static (input, name) => input.EventName == name);

    private Observable<NativeEventInput> Of(NativeEventInput.Name name, NativeEventInput.Action action) =>
        Of(name).Where(action, static (input, action) => input.EventAction == action);
}
