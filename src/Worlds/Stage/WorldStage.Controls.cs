namespace Tesmira.Worlds;

// The stick and the buttons: the stage's own in a world with the default UI type, else those of the live window.
public sealed partial class WorldStage
{
    private const float PaddingWhileUiHidden = 50;
    private const float PaddingWhileUiShown = 316;
    private const float MenuButtonY = -188.5f;

    [Authored]
    private readonly WorldControls? _gameControlUI;

    [Authored]
    private readonly LayoutGroup? _gameControlUILayout;

    [Authored]
    private readonly Button? _menuButton;

    [Inject]
    private readonly InterfaceVisibility _interfaceVisibility;

    private IWorldInput? _input;
    private IWorldUI? _worldUI;
    private bool _hasOwnControls;

    public Observable<Unit> OnJumpClick => _input?.OnJump ?? Observable.Empty<Unit>();

    /// <summary>True for first person.</summary>
    public Observable<bool> OnCameraChangeToggle => _input?.OnCameraChangeToggle ?? Observable.Empty<bool>();

    /// <summary>Whether the user has the stick at hand now.</summary>
    public bool CanWalk => HasStick && _input!.MoveJoystick!.Owner.IsInReach();

    /// <summary>
    /// The stick, or the button that brings it for whoever talks in a room. Null at once when a page or a draw takes the place of the controls. Something may
    /// still lie over them.
    /// </summary>
    public SceneObject? WalkControl =>
        HasStick ? _input!.MoveJoystick!.Owner
        : _input is not null && _input.WalkButton != null && _input.WalkButton.Owner.ActiveInScene ? _input.WalkButton.Owner
        : null;

    /// <summary>False for whoever talks in a room.</summary>
    public bool HasStick => _input is not null && _input.MoveJoystick != null && _input.MoveJoystick.Owner.ActiveInScene;

    public Button? RidableItemButton => _input?.RidableItemButton;

    public Vector2 GetJoystickInput() => _input?.GetJoystickInput() ?? Vector2.Zero;

    /// <summary>The stage's own controls make room for the live's while those are shown.</summary>
    public void SetupGameControlUI(bool isOwner)
    {
        if (!_hasOwnControls)
            return;
        var isUiHidden = _interfaceVisibility.Changes;
        if (_gameControlUILayout != null)
            isUiHidden
                .Subscribe(isHidden =>
                    _gameControlUILayout.Padding = _gameControlUILayout.Padding with { W = isHidden ? PaddingWhileUiHidden : PaddingWhileUiShown }
                )
                .AddTo(this);
        if (_menuButton == null)
            return;
        _menuButton.Owner.Rect.Position = _menuButton.Owner.Rect.Position with { Y = MenuButtonY };
        isUiHidden.Subscribe(isHidden => _menuButton.Owner.Active = !isOwner && !isHidden).AddTo(this);
        _menuButton.Clicked.Subscribe(_ => _worldUI?.OnShowWorldSettingForDefaultUI()).AddTo(this);
    }

    public void ShowWorldUI() => SetWorldUIShown(true);

    public void HideWorldUI() => SetWorldUIShown(false);

    /// <summary>Hiding the joystick also resets it.</summary>
    public void SetActiveJoystick(bool isActive)
    {
        if (_input is null || _input.MoveJoystick == null || _input.JumpButton == null)
            return;
        _input.JumpButton.Owner.Active = isActive;
        _input.MoveJoystick.Owner.Active = isActive;
    }

    private void SetupControls()
    {
        _hasOwnControls = LiveGame.UiType == LiveGameUiType.Default && _gameControlUI != null;
        _input = _hasOwnControls ? _gameControlUI : _arguments.WorldInput;
        _worldUI = _arguments.WorldUI;
        if (_gameControlUI != null)
            _gameControlUI.Owner.Active = false;
    }

    private void SetWorldUIShown(bool isShown)
    {
        if (_hasOwnControls)
            _gameControlUI!.Owner.Active = isShown;
        else if (isShown)
            _worldUI?.OnShowWorldUI();
        else
            _worldUI?.OnHideWorldUI();
    }
}
