/*
 * Derives the camera's preset and focus from the state of sign-up, closet and live. The
 * subscriptions in StartCamera serve only as triggers: UpdateCameraZoom reads the state afresh,
 * picks the case and passes it to Look, which drives the zoomer. Only the gesture's zoom switch
 * goes to the zoomer directly.
 */
using static Tesmira.Avatars.PartsSetCategory;

namespace Tesmira.Features;

// Which preset the camera takes.
public sealed partial class AvatarPresenter
{
    [Inject]
    private readonly AvatarGesture _avatarGesture;

    [Inject]
    private readonly SignUpService _signUpService;

    [Inject]
    private readonly ClosetStatus _closetStatus;

    [Inject]
    private readonly LiveClosetStatus _liveClosetStatus;

    /// <summary>
    /// Written only by LookAtCategory, so it keeps its value through a live and through the sign-up
    /// preset.
    /// </summary>
    private PartsSetCategory _prevCategory;

    /// <summary>
    /// Looked up on each use, so no bone of an earlier character is kept here.
    /// </summary>
    private SceneObject? Head => _localAvatar.CharacterView.GetTransform(Bone.Head);

    private bool HasLiveAngle => _appDataHolder.RemoteConfig.CurrentValue.AvailableNewCollabAngleForView;

    private void StartCamera()
    {
        _localAvatar.OnAvatarConstructed.Subscribe(_ => UpdateCameraZoom()).AddTo(this);
        _closetStatus.DisplayedCategory.Subscribe(_ => UpdateCameraZoom()).AddTo(this);
        _liveService
            .IsOnAirObservable.DistinctUntilChanged()
            .Where(isOnAir => isOnAir && HasLiveAngle)
            .Subscribe(_ => UpdateCameraZoom())
            .AddTo(this);
        // Only the opening is handled here. When the closet closes during a live with collab
        // available, StartCollab resets the camera.
        _liveClosetStatus.IsOpen.Where(isOpen => isOpen && _liveService.IsOnAir).Subscribe(_ => UpdateCameraZoom()).AddTo(this);
        _avatarGesture
            .EnableZoom.Subscribe(isEnabled => _cameraZoomer.SetZoomEnabled(isEnabled, _localAvatar.Original, _localAvatar.Owner, Head))
            .AddTo(this);
    }

    private void UpdateCameraZoom()
    {
        if (IsProfileAvatar)
            return;
        // The order matters. Sign-up wins only while no category is displayed, so a category
        // opened during sign-up gets its own preset. On air with the closet closed and no live
        // angle, no case applies and the camera stays where it is.
        if (_signUpService.IsSignUp && _closetStatus.DisplayedCategory.Value == None)
            Look(CameraPosition.SignUpNear, Head, aimAgain: true);
        else if (!_liveService.IsOnAir)
            LookAtCategory(_closetStatus.DisplayedCategory.Value);
        else if (_liveClosetStatus.IsOpen.Value)
            Look(CameraPosition.Far, null, aimAgain: true);
        else if (HasLiveAngle)
            Look(CameraPosition.LiveDefault, Head, aimAgain: false);
    }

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
        // Entering or leaving the closet aims again even if the preset is the same: None itself
        // falls to Near, as do the categories not listed above.
        Look(position, focus, aimAgain: _prevCategory == None || category == None);
        _prevCategory = category;
    }

    /// <param name="aimAgain">Moves the camera also when it has this preset already.</param>
    private void Look(CameraPosition position, SceneObject? focus, bool aimAgain)
    {
        var original = _localAvatar.Original;
        var root = _localAvatar.Owner;
        // Turns the zoom on again if a gesture has switched it off.
        _cameraZoomer.SetZoomEnabled(true, original, root, focus);
        _cameraZoomer.ResetZoom(position, original, root, focus);
        if (aimAgain)
            _cameraZoomer.ForceResetTargetCameraPosition(root, Head);
    }
}
