namespace Tesmira.Features;

/// <summary>The signed-in user as an avatar's source: the tracked face and body, gestures on the screen, and the chosen look.</summary>
public sealed class LocalAvatarSource : Component, IAvatarSource
{
    private readonly ReactiveProperty<AvatarPartsWithInfo> _selectedParts = new();
    private readonly ReactiveProperty<SimpleFaceMotion> _faceMotion = new(SimpleFaceMotion.Empty);
    private readonly ReactiveProperty<FullIKMotion?> _fullIKMotion = new();
    private readonly ReactiveProperty<FullMotion?> _fullMotion = new();

    [Authored]
    private readonly AvatarTracker _tracker;

    [Authored]
    private readonly IdleFace _idleFace;

    [Authored]
    private CameraZoomer _cameraZoomer;

    [Authored]
    private AvatarEmoteController _avatarEmoteController;

    [Inject]
    private readonly ClosetService _closetService;

    [Inject]
    private readonly LiveService _liveService;

    [Inject]
    private readonly VosselService _vosselService;

    [Inject]
    private readonly ElasticMotionSyncService _elasticMotionSyncService;

    [Inject]
    private readonly AppDataHolder _appDataHolder;

    [Inject]
    private readonly GiftManagerService _giftManagerService;

    private bool _enableOnReload;

    public bool IsLocalSource => true;
    public ReadOnlyReactiveProperty<float> AvatarRotationY => _cameraZoomer.AvatarRotationY;
    public ReadOnlyReactiveProperty<SimpleFaceMotion> FaceMotion => _faceMotion;
    public ReadOnlyReactiveProperty<FullIKMotion?> FullIKMotion => _fullIKMotion;
    public ReadOnlyReactiveProperty<FullMotion?> FullMotion => _fullMotion;
    public ReadOnlyReactiveProperty<bool> IsVrik => _tracker.VrikMode;
    public ReadOnlyReactiveProperty<bool> IsFullMotion => IsVrik;

    public Observable<PlayAvatarEmoteParameter> OnPlayAvatarEmote() => _avatarEmoteController.OnExecuteEmote;

    /// <summary>Each new choice while automatic reloads are on; of those in one frame only the last.</summary>
    public Observable<UserAvatarOrParts> OnReloadAvatar() =>
        _selectedParts.Skip(1).Where(parts => _enableOnReload && parts.IsValid).LastOfFrame().Select(static parts => new UserAvatarOrParts(parts));

    public void StartAutoAvatarReload() => _enableOnReload = true;

    public void StopAutoAvatarReload() => _enableOnReload = false;

    /// <summary>What the user has chosen to wear; not valid until that is known.</summary>
    public AvatarPartsWithInfo GetLatestSelectedParts() => _selectedParts.Value;

    /// <summary>Observables that were handed out before stay with the old one.</summary>
    public void SwitchCameraZoomer(CameraZoomer newCameraZoomer) => _cameraZoomer = newCameraZoomer;

    /// <summary>Observables that were handed out before stay with the old one.</summary>
    public void SwitchAvatarEmoteController(AvatarEmoteController newAvatarEmoteController) => _avatarEmoteController = newAvatarEmoteController;

    public void ResetParameter()
    {
        ResetRotation();
        _faceMotion.OnNext(SimpleFaceMotion.Empty);
        // Otherwise the next avatar would take on the last pose of the arms, and keep it while the camera sees nobody.
        _fullIKMotion.OnNext(null);
        _fullMotion.OnNext(null);
    }

    public void ResetRotation() => _cameraZoomer.ResetAvatarRotationY();

    protected override void OnCreate() => _closetService.SelectedParts.Subscribe(_selectedParts.OnNext).AddTo(this);

    protected override void OnStart()
    {
        var inTalk = _vosselService.OnChatterLoudnessChanged.Where(id => id == _appDataHolder.PumloId).Select(_vosselService.GetChatterLoudness);
        _liveService.LoudnessMeterPercentage.Merge(inTalk).Subscribe(percentage => _idleFace.Speak(percentage / 100f)).AddTo(this);
        var gifts = _giftManagerService.GiftManager;
        if (gifts != null)
            gifts
                .OnSpawnGift.Where(static gift => !MobileGiftType.IsLikeGift(gift.MobileType)) // they can come every second
                .Subscribe(_ => _idleFace.Show(FaceExpression.Delighted))
                .AddTo(this);
        _idleFace.Motion.Where(_ => !_tracker.HasFace).Subscribe(ShowIdleFace).AddTo(this);
        _tracker.OnUpdateFacial.Subscribe(_faceMotion.OnNext).AddTo(this);
        _tracker.OnUpdateBody.Subscribe(_fullIKMotion.OnNext).AddTo(this);
        _tracker.OnUpdateFullMotion.Subscribe(_fullMotion.OnNext).AddTo(this);
    }

    /// <summary>Shows the idle face here and to viewers, while no tracker sees a face. The tracker itself sends a tracked one to viewers.</summary>
    private void ShowIdleFace(SimpleFaceMotion face)
    {
        _faceMotion.OnNext(face);
        if (face.Dictionary is null || _elasticMotionSyncService.GetCurrentAvatarMotionTrackBuilder(_appDataHolder.PumloId) is not { } track)
            return;
        track.SetIsFullMotion(false);
        track.EnqueueAvatarFaceMotion(face.Position, face.Quaternion, face.Dictionary);
    }
}
