namespace Tesmira.Core;

/// <summary>Fades in once a wait has lasted so long that the user notices it. Shorter waits show nothing.</summary>
public sealed class LateAppearance : Component
{
    private const float FadeSeconds = 0.3f;

    [Authored]
    private readonly float _delay;

    private CanvasGroup _group = null!;
    private double _startedAt;

    protected override void OnCreate() => _group = Owner.Require<CanvasGroup>();

    protected override void OnEnable()
    {
        _startedAt = App.Time.UnscaledNow;
        _group.Alpha = 0;
    }

    protected override void OnUpdate() => _group.Alpha = (float)Math.Clamp((App.Time.UnscaledNow - _startedAt - _delay) / FadeSeconds, 0, 1);
}
