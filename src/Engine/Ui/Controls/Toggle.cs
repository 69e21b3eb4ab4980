/*
 * Holds an on/off state that a click flips and the Check graphic mirrors. Clicks, property writes,
 * silent sets and the group's own calls all end in Switch, which stores the state before the group
 * and the subscribers hear of it.
 */
namespace Engine;

/// <summary>A switch.</summary>
public class Toggle : Control
{
    private readonly Listeners<bool> _changed;
    private bool _isOn;

    public Toggle() => _changed = new(() => _isOn);

    /// <summary>Setting it notifies <see cref="Changed"/>.</summary>
    [Authored]
    public bool IsOn
    {
        get => _isOn;
        set => Switch(value, notify: true);
    }

    /// <summary>Shows while it is on.</summary>
    [Authored]
    public Graphic? Check { get; set; }

    [Authored]
    public ToggleGroup? Group
    {
        get;
        set
        {
            field = value;
            if (Running && value != null && _isOn)
                value.TurnOffOthers(this, notify: true);
        }
    }

    /// <summary>The current value, then every change.</summary>
    public Observable<bool> Changed => _changed;

    public void SetWithoutNotice(bool isOn) => Switch(isOn, notify: false);

    private protected override Claim ClaimOf(in PointerEvent pointer) => pointer.Action == PointerAction.Click ? Claim.Full : base.ClaimOf(pointer);

    private protected override void OnPointerEvent(in PointerEvent pointer)
    {
        if (pointer.Action == PointerAction.Click)
            IsOn = !IsOn;
    }

    /// <summary>
    /// Switch and the Group setter leave the others alone until the toggle runs, so toggles set on
    /// beforehand are settled here.
    /// </summary>
    internal override void EnableCore()
    {
        base.EnableCore();
        ShowCheck();
        if (_isOn && Group != null)
            Group.TurnOffOthers(this, notify: true);
    }

    internal void Switch(bool isOn, bool notify)
    {
        if (isOn == _isOn || (!isOn && Running && Group != null && Group.MustStayOn(this)))
            return;
        // Stored before the group acts: a toggle being turned off asks MustStayOn, which, without
        // AllowNone, lets it go because this one already counts as on.
        _isOn = isOn;
        ShowCheck();
        if (isOn && Running && Group != null)
            Group.TurnOffOthers(this, notify);
        if (notify)
            _changed.Emit(isOn);
    }

    private void ShowCheck()
    {
        if (Check != null)
            Check.Enabled = _isOn;
    }
}
