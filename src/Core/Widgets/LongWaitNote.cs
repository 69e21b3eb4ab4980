namespace Tesmira.Core;

/// <summary>Appears once a wait is so long that one wonders whether anything still happens.</summary>
public sealed class LongWaitNote : Component
{
    private const float DelaySeconds = 5;
    private const float FadeSeconds = 0.3f;

    private CanvasGroup _group = null!;
    private float _elapsedSeconds;

    protected override void OnCreate() => _group = Owner.Require<CanvasGroup>();

    protected override void OnEnable()
    {
        _elapsedSeconds = 0;
        _group.Alpha = 0;
    }

    protected override void OnUpdate()
    {
        _elapsedSeconds += App.Time.UnscaledDelta;
        _group.Alpha = Math.Clamp((_elapsedSeconds - DelaySeconds) / FadeSeconds, 0, 1);
    }
}
