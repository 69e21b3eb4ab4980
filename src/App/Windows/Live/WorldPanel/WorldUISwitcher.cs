/*
 * Decides at every update whether the avatar's controls are active, from flags that the other
 * methods merely store. SetUserStatus turns the user's status into the first flag, the extra
 * contents, the height of the information button and a notice to the host. SetTemporaryHide sets a
 * second flag that no status change touches, so the controls return only when both allow it and
 * nothing covers the world.
 */
namespace Tesmira.Features;

/// <summary>Shows the window's world controls to those who have an avatar to steer.</summary>
public sealed class WorldUISwitcher : Component
{
    private const float InfoAnchoredPositionY = -118;
    private const float InfoAnchoredPositionYForVisitorAndCollabGuest = -91;

    [Authored]
    private readonly WorldUIBridge _controls;

    [Authored]
    private readonly SceneObject _avatarControlUI;

    [Authored]
    private readonly SceneObject _visitorAndCollabGuestContents;

    /// <summary>The information button for viewers, who have no overlay.</summary>
    [Authored]
    private readonly Button _infoButton;

    [Inject]
    private readonly INativeInterfaceOutput _nativeInterfaceOutput;

    [Inject]
    private readonly UIManager _uiManager;

    [Inject]
    private readonly LiveClosetStatus _closetStatus;

    private bool _temporaryHideUi;

    public bool ShowControlUI { get; set; }

    public void SetUserStatus(LiveUserStatus status)
    {
        // An undefined value, being different from Audience, would otherwise switch the controls
        // on.
        if (!Enum.IsDefined(status))
            throw new ArgumentOutOfRangeException(nameof(status));
        var isMember = status is LiveUserStatus.CollabGuest or LiveUserStatus.Visitor;
        ShowControlUI = status != LiveUserStatus.Audience;
        _visitorAndCollabGuestContents.Active = isMember;
        var info = _infoButton.Owner.Rect;
        // Only Y changes: -91 for a collab guest or visitor, else -118, which is 27 units apart.
        info.Position = info.Position with { Y = isMember ? InfoAnchoredPositionYForVisitorAndCollabGuest : InfoAnchoredPositionY };
        _nativeInterfaceOutput.SendEvent(NativeEventOutput.MakeWorldNotifyMemberStatusEvent(isMember));
    }

    public void HideUI()
    {
        // Audience clears ShowControlUI, but the controls themselves go inactive at the next
        // update; a temporary hide stays set.
        SetUserStatus(LiveUserStatus.Audience);
        ResetButtons();
    }

    public void ResetButtons()
    {
        _controls.ResetCameraToggle();
        _controls.RidableItemButton.Owner.Active = false;
    }

    public void SetTemporaryHide(bool isHidden) => _temporaryHideUi = isHidden;

    /// <summary>Hides the controls, which also disables their keys, while the closet or a gacha covers the world.</summary>
    protected override void OnUpdate() =>
        _avatarControlUI.Active = ShowControlUI && !_temporaryHideUi && !_closetStatus.CoversLive && !_uiManager.IsAvailableGachaCanvas;
}
