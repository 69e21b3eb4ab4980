namespace Tesmira.Features;

/// <summary>The controls with which the user moves through a world.</summary>
public interface IWorldInput
{
    Observable<Unit> OnJump { get; }

    /// <summary>True for first person.</summary>
    Observable<bool> OnCameraChangeToggle { get; }

    Button? RidableItemButton { get; }
    Joystick? MoveJoystick { get; }
    Button? JumpButton { get; }

    /// <summary>Brings the stick, for whoever talks in a room. Null where the stick is always there.</summary>
    Button? WalkButton { get; }

    Vector2 GetJoystickInput();
}

/// <summary>The button that opens a world's information page.</summary>
public interface IWorldInformation
{
    Observable<Unit> OnOpenWorldInformation { get; }

    void SetVisibility(bool isVisibility);
}

/// <summary>What a world reports to the window around it.</summary>
public interface IWorldUI
{
    /// <summary>Called when the user has an avatar in the world.</summary>
    void OnShowWorldUI();

    void OnHideWorldUI();

    /// <summary>Called when a world with controls of its own requests the settings.</summary>
    void OnShowWorldSettingForDefaultUI();
}

/// <summary>The controls that a window provides for worlds. A world that starts before they are set waits for them.</summary>
public sealed class ArgumentsTransitionToWorld
{
    public IWorldInput? WorldInput { get; private set; }
    public IWorldInformation? WorldInformation { get; private set; }
    public IWorldUI? WorldUI { get; private set; }
    public bool HasArguments { get; private set; }

    public void SetArguments(IWorldInput? worldInput, IWorldInformation? worldInformation, IWorldUI? worldUI)
    {
        WorldInput = worldInput;
        WorldInformation = worldInformation;
        WorldUI = worldUI;
        HasArguments = true;
    }

    public void ClearArguments()
    {
        WorldInput = null;
        WorldInformation = null;
        WorldUI = null;
        HasArguments = false;
    }
}
