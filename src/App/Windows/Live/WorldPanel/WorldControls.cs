namespace Tesmira.Features;

/// <summary>A joystick and its buttons. The keyboard does the same: arrows or W, A, S, D to run, with Shift to walk, and space to jump.</summary>
public class WorldControls : Component, IWorldInput
{
    private const float WalkingDeflection = 0.7f;

    [Authored]
    private readonly List<Toggle> _cameraChangeToggle = [];

    [Authored]
    public Joystick MoveJoystick { get; private set; }

    [Authored]
    public Button JumpButton { get; private set; }

    [Authored]
    public Button RidableItemButton { get; private set; }

    public Observable<Unit> OnJump =>
        JumpButton.Clicked.Merge(
            App.Input.Keys.Where(press => press is { Key: Key.Space, Repeated: false } && App.Ui.Focus == null && CanJump).AsUnitObservable()
        );

    private bool CanJump => JumpButton.Running && JumpButton.Owner.IsInReach();

    public Observable<bool> OnCameraChangeToggle => _cameraChangeToggle.Select(static toggle => toggle.Changed).Merge();

    public Vector2 GetJoystickInput() => MoveJoystick.Direction * (App.Input.IsHeld(Key.Shift) ? WalkingDeflection : 1);

    public void SetCameraToggleVisibility(bool visibility) => _cameraChangeToggle.ForEach(toggle => toggle.Owner.Active = visibility);

    public void ResetCameraToggle() => _cameraChangeToggle.ForEach(static toggle => toggle.IsOn = false);

    /// <summary>Resets the joystick, even while a finger holds it.</summary>
    public void ForceResetJoystickInput()
    {
        if (!MoveJoystick.Owner.Active)
            return;
        MoveJoystick.Owner.Active = false;
        MoveJoystick.Owner.Active = true;
    }
}
