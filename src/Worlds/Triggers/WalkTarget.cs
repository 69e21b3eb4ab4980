namespace Tesmira.Worlds;

/// <summary>A gate, or a plate to step on: a tap on its trigger leads the user's avatar there.</summary>
public sealed class WalkTarget : Component
{
    /// <summary>Where it leads instead, as a poster to the film that it announces.</summary>
    [Authored]
    private readonly SceneObject? _leadsTo;

    /// <summary>What whoever was led here has come for, such as the button that starts a game.</summary>
    [Authored]
    private readonly Button? _button;

    public SceneObject Place => _leadsTo != null ? _leadsTo : Owner;

    /// <summary>Call it when the user has been led here.</summary>
    public void PressButton()
    {
        if (_button != null && _button.CanInteract)
            _button.Click();
    }
}
