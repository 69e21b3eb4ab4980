namespace Engine;

/// <summary>Base of everything that a finger operates. Derive from it, or from a control, for one of your own.</summary>
public abstract class Control : Component
{
    [Authored]
    public bool Interactable
    {
        get => throw null!;
        set => throw null!;
    }

    /// <summary>True when it runs, is interactable, and no group above says otherwise.</summary>
    public bool CanInteract => throw null!;

    /// <summary>Shows pressed and disabled by a tint of <see cref="Visual"/>.</summary>
    [Authored]
    public bool Tints { get; set; } = true;

    /// <summary>What shows the control's state; the graphic beside it when nothing is authored.</summary>
    [Authored]
    public Graphic? Visual { get; set; }
}
