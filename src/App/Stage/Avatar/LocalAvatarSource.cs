namespace Tesmira.Features;

/// <summary>The signed-in user as the one behind an avatar. While the user is on air, viewers hear what the avatar does.</summary>
public sealed class LocalAvatarSource : Component, IAvatarSource
{
    private readonly Subject<AvatarEmoteContainer> _playAvatarEmote = new();

    [Authored]
    private readonly IdleFace _idleFace;

    [Authored]
    private readonly CameraZoomer _cameraZoomer;

    [Inject]
    private readonly LiveService _liveService;

    [Inject]
    private readonly ElasticMotionSyncService _elasticMotionSyncService;

    [Inject]
    private readonly AppDataHolder _appDataHolder;

    public ReadOnlyReactiveProperty<float> AvatarRotationY => _cameraZoomer.AvatarRotationY;
    public ReadOnlyReactiveProperty<SimpleFaceMotion> FaceMotion => _idleFace.Motion;
    public Observable<AvatarEmoteContainer> OnPlayAvatarEmote => _playAvatarEmote;

    private AvatarMotionTrackBuilder? Viewers => _elasticMotionSyncService.GetCurrentAvatarMotionTrackBuilder(_appDataHolder.PumloId);

    /// <summary>The user wants the avatar to do this.</summary>
    public void PlayAvatarEmote(AvatarEmoteContainer emote) => _playAvatarEmote.OnNext(emote);

    public void ResetParameter() => ResetRotation();

    public void ResetRotation() => _cameraZoomer.ResetAvatarRotationY();

    public void HearOfLook(UserAvatar look) => Viewers?.SetCurrentAvatar(look);

    public void HearOfEmote(AvatarEmoteContainer emote) => Viewers?.SetGestureEmote(new AvatarEmoteData(Environment.TickCount, emote.PartsSetId));

    protected override void OnStart()
    {
        _liveService.LoudnessMeterPercentage.Subscribe(percentage => _idleFace.Speak(percentage / 100f)).AddTo(this);
        FaceMotion.Subscribe(TellPose).AddTo(this);
    }

    private void TellPose(SimpleFaceMotion face)
    {
        if (face.Dictionary is not { } shapes || Viewers is not { } viewers)
            return;
        viewers.EnqueueAvatarFaceMotion(face.Position, face.Quaternion, shapes);
        viewers.EnqueueAvatarRootRotY(AvatarRotationY.CurrentValue);
    }
}
