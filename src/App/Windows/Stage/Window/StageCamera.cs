using static Tesmira.Avatars.PartsSetCategory;

namespace Tesmira.Features;

/// <summary>Chooses the camera's preset: by the closet's category, the sign-up and the live.</summary>
public sealed class StageCamera : Component
{
    [Authored]
    private readonly AvatarModerator _localAvatar;

    [Authored]
    private readonly CameraZoomer _cameraZoomer;

    [Inject]
    private readonly AvatarGesture _avatarGesture;

    [Inject]
    private readonly SignUpService _signUpService;

    [Inject]
    private readonly ClosetStatus _closetStatus;

    [Inject]
    private readonly LiveClosetStatus _liveClosetStatus;

    [Inject]
    private readonly LiveService _liveService;

    [Inject]
    private readonly MainCameraService _mainCameraService;

    [Inject]
    private readonly AppDataHolder _appDataHolder;

    private PartsSetCategory _prevCategory;

    private SceneObject? Head => _localAvatar.CharacterView.GetTransform(Bone.Head);

    private bool HasLiveAngle => _appDataHolder.RemoteConfig.CurrentValue.AvailableNewCollabAngleForView;

    public void UpdateCameraZoom()
    {
        if (ProfileAvatarLaunchOption.MatchType(_appDataHolder.LaunchOption))
            return;
        if (_signUpService.IsSignUp && _closetStatus.DisplayedCategory.Value == None)
            Look(CameraPosition.SignUpNear, Head, aimAgain: true);
        else if (!_liveService.IsOnAir)
            LookAtCategory(_closetStatus.DisplayedCategory.Value);
        else if (_liveClosetStatus.IsOpen.Value)
            Look(IsUnderSheet(_closetStatus.DisplayedCategory.Value) ? CameraPosition.FarLookDown : CameraPosition.Far, null, aimAgain: true);
        else if (HasLiveAngle)
            Look(CameraPosition.LiveDefault, Head, aimAgain: false);
        else if (_liveService.CollabAvailable.Value)
            _cameraZoomer.TweenCollabInitial(0.2f, 0.8f, time: 0);
    }

    protected override void OnStart()
    {
        _mainCameraService.Initialize(App.Scene.MainCamera);
        Observable
            .Merge(
                _localAvatar.OnAvatarConstructed.AsUnitObservable(),
                _closetStatus.DisplayedCategory.AsUnitObservable(),
                _liveClosetStatus.IsOpen.AsUnitObservable(),
                _liveService.IsOnAirObservable.DistinctUntilChanged().AsUnitObservable()
            )
            .Subscribe(_ => UpdateCameraZoom())
            .AddTo(this);
        _avatarGesture
            .EnableZoom.Subscribe(isEnabled => _cameraZoomer.SetZoomEnabled(isEnabled, _localAvatar.Original, _localAvatar.Owner, Head))
            .AddTo(this);
    }

    /// <summary>The closet's sheet would cover what is dressed, unless the camera looks down at all of the avatar.</summary>
    private static bool IsUnderSheet(PartsSetCategory category) => category is Bottoms or Shoes or Floor;

    /// <summary>Shows the part of the body that the closet's category dresses. Between two that share a preset, the user's zoom stays.</summary>
    private void LookAtCategory(PartsSetCategory category)
    {
        var (position, focus) = category switch
        {
            All or PartsSetCategory.Original or Tops or SetClothes or AccessoryBody or Background or PartsSetCategory.AvatarEmote or Sale => (
                CameraPosition.Far,
                null
            ),
            Bottoms or Floor => (CameraPosition.FarLookDown, null),
            Shoes => (CameraPosition.NearLookDown, null),
            AccessoryArms => (CameraPosition.Middle, _localAvatar.CharacterView.GetTransform("LeftHandMiddle3")),
            _ => (CameraPosition.Near, Head),
        };
        Look(position, focus, aimAgain: _prevCategory == None || category == None);
        _prevCategory = category;
    }

    /// <param name="aimAgain">Moves the camera also when it has this preset already.</param>
    private void Look(CameraPosition position, SceneObject? focus, bool aimAgain)
    {
        var original = _localAvatar.Original;
        var root = _localAvatar.Owner;
        _cameraZoomer.SetZoomEnabled(true, original, root, focus);
        _cameraZoomer.ResetZoom(position, original, root, focus);
        if (aimAgain)
            _cameraZoomer.ForceResetTargetCameraPosition(root, Head);
    }
}
