namespace Tesmira.Core;

/// <summary>
/// Fades in a while after it was shown: a note on a wait that has become long, or a button that hasty taps on what lay there before must not
/// press. Until then, touches pass through, and quick taps put the button off.
/// </summary>
public sealed class LateAppearance : Component
{
    private const float FadeSeconds = 0.3f;

    /// <summary>Between taps through something that the user wants to skip there is less time; who means the button waits longer before they try again.</summary>
    private const double PauseSeconds = 0.3;

    [Authored]
    private readonly float _delay;

    /// <summary>More than 0 for what must not leave a hole meanwhile.</summary>
    [Authored]
    private readonly float _alphaBefore;

    private CanvasGroup _group = null!;
    private double _startedAt;

    protected override void OnCreate() => _group = Owner.Require<CanvasGroup>();

    protected override void OnEnable()
    {
        _startedAt = App.Time.UnscaledNow;
        _group.Alpha = _alphaBefore;
        _group.TakesTouches = false;
    }

    protected override void OnUpdate()
    {
        var isButton = _alphaBefore > 0;
        var dueAt = _startedAt + _delay;
        if (isButton && !_group.TakesTouches)
            dueAt = Math.Max(dueAt, App.Input.PressedAt + PauseSeconds);
        var shown = (float)Math.Clamp((App.Time.UnscaledNow - dueAt) / FadeSeconds, 0, 1);
        _group.Alpha = float.Lerp(_alphaBefore, 1, shown);
        _group.TakesTouches = _group.Alpha == 1;
    }
}
