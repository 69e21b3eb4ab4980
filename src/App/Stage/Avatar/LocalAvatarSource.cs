namespace Tesmira.Features;

/// <summary>The signed-in user as the one behind an avatar: their face, their fingers on the screen, and the look that they choose.</summary>
public sealed class LocalAvatarSource : Component, IAvatarSource
{
    private readonly ReactiveProperty<AvatarPartsWithInfo> _selectedParts = new();
    private readonly ReactiveProperty<SimpleFaceMotion> _faceMotion = new(SimpleFaceMotion.Empty);
    private readonly ReactiveProperty<FullIKMotion?> _fullIKMotion = new();
    private readonly ReactiveProperty<FullMotion?> _fullMotion = new();
    private readonly ReactiveProperty<bool> _isVrik = new();

    [Authored]
    private readonly IdleFace _idleFace;

    [Authored]
    private CameraZoomer _cameraZoomer;

    [Authored]
    private AvatarEmoteController _avatarEmoteController;

    [Inject]
    private readonly UserAvatarService _userAvatarService;

    [Inject]
    private readonly PartsMasterService _partsMasterService;

    [Inject]
    private readonly LiveService _liveService;

    [Inject]
    private readonly ElasticMotionSyncService _elasticMotionSyncService;

    [Inject]
    private readonly AppDataHolder _appDataHolder;

    private bool _enableOnReload;

    public bool IsLocalSource => true;
    public ReadOnlyReactiveProperty<float> AvatarRotationY => _cameraZoomer.AvatarRotationY;
    public ReadOnlyReactiveProperty<SimpleFaceMotion> FaceMotion => _faceMotion;
    public ReadOnlyReactiveProperty<FullIKMotion?> FullIKMotion => _fullIKMotion;
    public ReadOnlyReactiveProperty<FullMotion?> FullMotion => _fullMotion;
    public ReadOnlyReactiveProperty<bool> IsVrik => _isVrik;
    public ReadOnlyReactiveProperty<bool> IsFullMotion => IsVrik;

    public Observable<PlayAvatarEmoteParameter> OnPlayAvatarEmote() => _avatarEmoteController.OnExecuteEmote;

    /// <summary>Each new choice while automatic reloads are on; of those in one frame only the last.</summary>
    public Observable<UserAvatarOrParts> OnReloadAvatar() =>
        _selectedParts.Skip(1).Where(parts => _enableOnReload && parts.IsValid).LastOfFrame().Select(static parts => new UserAvatarOrParts(parts));

    public void StartAutoAvatarReload() => _enableOnReload = true;

    public void StopAutoAvatarReload() => _enableOnReload = false;

    /// <summary>What the user has chosen to wear; not valid until that is known.</summary>
    public AvatarPartsWithInfo GetLatestSelectedParts() => _selectedParts.Value;

    /// <summary>Streams that were handed out before stay with the old one.</summary>
    public void SwitchCameraZoomer(CameraZoomer newCameraZoomer) => _cameraZoomer = newCameraZoomer;

    /// <summary>Streams that were handed out before stay with the old one.</summary>
    public void SwitchAvatarEmoteController(AvatarEmoteController newAvatarEmoteController) => _avatarEmoteController = newAvatarEmoteController;

    public void ResetParameter()
    {
        ResetRotation();
        _faceMotion.OnNext(SimpleFaceMotion.Empty);
    }

    public void ResetRotation() => _cameraZoomer.ResetAvatarRotationY();

    protected override void OnCreate() =>
        _userAvatarService.AvatarPartsContainers.Where(static looks => looks is not null).Subscribe(_ => SelectCurrentLook()).AddTo(this);

    protected override void OnStart()
    {
        _liveService.LoudnessMeterPercentage.Subscribe(percentage => _idleFace.Speak(percentage / 100f)).AddTo(this);
        _idleFace.Motion.Subscribe(_faceMotion.OnNext).AddTo(this);
        _idleFace.Motion.Subscribe(SendFace).AddTo(this);
    }

    private void SelectCurrentLook()
    {
        if (_userAvatarService.GetCurrentUserAvatar() is { } look)
            _selectedParts.Value = new AvatarPartsWithInfo(look.Name ?? "", look.Id, _partsMasterService.GetPartList(look));
    }

    private void SendFace(SimpleFaceMotion face)
    {
        if (face.Dictionary is { } shapes)
            _elasticMotionSyncService
                .GetCurrentAvatarMotionTrackBuilder(_appDataHolder.PumloId)
                ?.EnqueueAvatarFaceMotion(face.Position, face.Quaternion, shapes);
    }
}
