namespace Engine;

/// <summary>Base of everything that a finger operates. Derive from it, or from one of the controls, for a control of your own.</summary>
public abstract class Control : Component, IPointerHandler
{
    private static readonly Color PressedTint = new(0.78f, 0.78f, 0.78f);
    private static readonly Color DisabledTint = new(0.78f, 0.78f, 0.78f, 0.5f);

    private bool _pressed;
    private bool _tinted;

    [Authored]
    public bool Interactable
    {
        get;
        set
        {
            if (value == field)
                return;
            field = value;
            UpdateTint();
        }
    } = true;

    /// <summary>True when it runs, is interactable, and no group above says otherwise.</summary>
    public virtual bool CanInteract => Running && Interactable && CanvasGroup.AllowsInteraction(Owner);

    /// <summary>Shows pressed and disabled by a tint of <see cref="Visual"/>.</summary>
    [Authored]
    public bool Tints
    {
        get;
        set
        {
            field = value;
            UpdateTint();
        }
    } = true;

    /// <summary>The graphic that shows the control's state. If none is authored, the one on the same object.</summary>
    [Authored]
    public Graphic? Visual { get; set; }

    PointerShape? IPointerHandler.Shape => CanInteract ? Shape : PointerShape.Arrow;

    /// <summary>What the mouse pointer looks like over it while it can be used.</summary>
    private protected virtual PointerShape Shape => PointerShape.Hand;

    Claim IPointerHandler.ClaimOf(in PointerEvent pointer) => ClaimOf(pointer);

    void IPointerHandler.Handle(in PointerEvent pointer)
    {
        if (pointer.Action is PointerAction.Press or PointerAction.Release or PointerAction.Cancel)
        {
            _pressed = pointer.Action == PointerAction.Press;
            UpdateTint();
        }

        // A control that is disabled during a press or drag still gets the event that ends it.
        if (pointer.Action is PointerAction.Release or PointerAction.EndDrag or PointerAction.Cancel || CanInteract)
            OnPointerEvent(pointer);
    }

    /// <summary>Which events the control takes. It takes them even while it can't interact, so that no element above gets them instead.</summary>
    private protected virtual Claim ClaimOf(in PointerEvent pointer) =>
        pointer.Action is PointerAction.Press or PointerAction.Release or PointerAction.Cancel ? Claim.Full : Claim.None;

    private protected virtual void OnPointerEvent(in PointerEvent pointer) { }

    /// <summary>Whether the tab key stops at it.</summary>
    private protected virtual bool IsTabStop => true;

    internal bool TakesTab => IsTabStop && CanInteract;

    /// <summary>What a key does to the control while it has the focus; false if the key means nothing to it.</summary>
    internal virtual bool TakeKey(in KeyPress press)
    {
        if (press.Key is not (Key.Space or Key.Enter))
            return false;
        if (!press.Repeated)
            PointerDispatcher.Dispatch(Owner, Owner, new PointerEvent(PointerAction.Click, Owner.Rect.OnScreen().Center));
        return true;
    }

    internal override void EnableCore() => UpdateTint();

    internal override void DisableCore()
    {
        _pressed = false;
        if (App.Ui.Focus == Owner)
            App.Ui.Focus = null;
    }

    /// <summary>Ends the pressed state, because the finger is still down but drags something else now.</summary>
    internal void EndPressedState()
    {
        _pressed = false;
        UpdateTint();
    }

    internal void UpdateTint()
    {
        var tint =
            !Running || !Tints ? Color.White
            : !CanInteract ? DisabledTint
            : _pressed ? PressedTint
            : Color.White;
        if (tint == Color.White && !_tinted)
            return;
        _tinted = tint != Color.White;
        if ((Visual != null ? Visual : Owner.Get<Graphic>()) is { } visual)
            visual.Tint = tint;
    }
}
