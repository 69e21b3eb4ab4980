namespace Tesmira.Features;

/// <summary>A joystick and its buttons. The keyboard does the same: arrows or W, A, S, D to run, with Shift to walk, and space to jump.</summary>
public class WorldControls : Component, IWorldInput
{
    private const float WalkingDeflection = 0.7f;
    private const float FadeSeconds = 0.2f;

    [Authored]
    private readonly List<Toggle> _cameraChangeToggle = [];
    private bool _isWide;
    private bool _isNeeded;

    [Authored]
    public Joystick MoveJoystick { get; private set; }

    [Authored]
    public Button JumpButton { get; private set; }

    [Authored]
    public Button RidableItemButton { get; private set; }

    public virtual Button? WalkButton => null;

    public Observable<Unit> OnJump =>
        JumpButton.Clicked.Merge(
            App.Input.Keys.Where(press => press is { Key: Key.Space, Repeated: false } && App.Ui.Focus == null && CanJump).AsUnitObservable()
        );

    /// <summary>
    /// Whether stick and button are hidden, because the user of a wide window has keys and a mouse. The chat then has their place. They come when a finger
    /// touches the screen or the user asks for them, until keys steer, and while the mouse drags in the stick's place.
    /// </summary>
    public bool IsSteeredByKeys
    {
        get;
        private set
        {
            if (field == value)
                return;
            field = value;
            MoveJoystick.NeedsDrag = value;
            Show(MoveJoystick.Owner, !value);
            // Part by part: the button itself turns opaque whenever it can be pressed again, as after a menu.
            foreach (var part in JumpButton.Owner.Children)
                Show(part, !value);
            JumpButton.Owner.GetOrAdd<CanvasGroup>().TakesTouches = !value;
        }
    }

    /// <summary>Whether the user has pressed the button to walk: a wide window would otherwise look as before. Ends once keys steer.</summary>
    public bool IsAskedFor { private get; set; }

    private bool CanJump => JumpButton.Running && (IsSteeredByKeys ? MoveJoystick.Owner : JumpButton.Owner).IsInReach();

    public Observable<bool> OnCameraChangeToggle => _cameraChangeToggle.Select(static toggle => toggle.Changed).Merge();

    public Vector2 GetJoystickInput() => MoveJoystick.Direction * (App.Input.IsHeld(Key.Shift) ? WalkingDeflection : 1);

    public void SetCameraToggleVisibility(bool visibility) => _cameraChangeToggle.ForEach(toggle => toggle.Owner.Active = visibility);

    public void ResetCameraToggle() => _cameraChangeToggle.ForEach(static toggle => toggle.IsOn = false);

    /// <summary>The back key ends the view that a toggle has chosen, before it leaves the world.</summary>
    protected override void OnCreate()
    {
        foreach (var toggle in _cameraChangeToggle)
        {
            var backKey = toggle.Owner.Add<BackKeyTarget>();
            backKey.IsReady = () => toggle.IsOn;
            backKey.IsOfPlace = true;
            backKey.Presses.Subscribe(_ => toggle.IsOn = false).AddTo(toggle);
            // Counts as opened from now on.
            toggle.Changed.Subscribe(isOn => backKey.Enabled = isOn).AddTo(toggle);
        }
    }

    protected override void OnUpdate()
    {
        var wasWide = _isWide;
        var wasNeeded = _isNeeded;
        _isWide = ChatPlace.HasRoomBesideScene(MoveJoystick.Owner.Parent!.Rect.Area);
        if (!MoveJoystick.IsHeld && MoveJoystick.Direction != Vector2.Zero)
            IsAskedFor = false;
        _isNeeded = MoveJoystick.IsHeld || IsAskedFor;
        if (!_isWide || _isNeeded || App.Input.Touches.Any(static touch => !touch.IsMouse))
            IsSteeredByKeys = false;
        else if (!wasWide || wasNeeded || MoveJoystick.Direction != Vector2.Zero)
            IsSteeredByKeys = true;
    }

    private static void Show(SceneObject control, bool isShown)
    {
        var group = control.GetOrAdd<CanvasGroup>();
        group.KillTweens();
        group.FadeTo(isShown ? 1 : 0, FadeSeconds);
    }

    /// <summary>Resets the joystick, even while a finger holds it.</summary>
    public void ForceResetJoystickInput()
    {
        if (!MoveJoystick.Owner.Active)
            return;
        MoveJoystick.Owner.Active = false;
        MoveJoystick.Owner.Active = true;
    }
}
