namespace Tesmira.Core;

/// <summary>
/// Fades in a while after it was shown: a note on a wait that has become long, or a button that taps on what lay there before must not press.
/// Until then, touches pass through.
/// </summary>
public sealed class LateAppearance : Component
{
    private const float FadeSeconds = 0.3f;

    /// <summary>Whoever still taps after this time means the button.</summary>
    private const float MaxPauseSeconds = 3;

    [Authored]
    private readonly float _delay;

    /// <summary>More than 0 for what must not leave a hole meanwhile.</summary>
    [Authored]
    private readonly float _alphaBefore;

    /// <summary>For a button that costs something: it also waits until the user has tapped nothing for so many seconds, within limits.</summary>
    [Authored]
    private readonly float _pause;

    private CanvasGroup _group = null!;
    private double _startedAt;

    /// <summary>False where the user expects it: then it only fades in, which still keeps off the second half of a double click.</summary>
    public bool Waits { get; set; } = true;

    /// <summary>As <see cref="Feel"/> shows a button that can or cannot be clicked.</summary>
    private float AlphaAfter => UIColorUtil.GetAlpha(Owner.Get<Control>() is not { CanInteract: false });

    protected override void OnCreate() => _group = Owner.Require<CanvasGroup>();

    protected override void OnEnable()
    {
        _startedAt = App.Time.UnscaledNow;
        _group.Alpha = _alphaBefore;
        _group.TakesTouches = false;
    }

    protected override void OnUpdate()
    {
        var dueAt = _startedAt;
        if (Waits)
            dueAt += _delay;
        if (Waits && _pause > 0 && !_group.TakesTouches)
            dueAt = Math.Max(dueAt, Math.Min(App.Input.PressedAt + _pause, _startedAt + MaxPauseSeconds));
        var shown = (float)Math.Clamp((App.Time.UnscaledNow - dueAt) / FadeSeconds, 0, 1);
        _group.Alpha = float.Lerp(_alphaBefore, AlphaAfter, shown);
        _group.TakesTouches = shown == 1;
    }
}
