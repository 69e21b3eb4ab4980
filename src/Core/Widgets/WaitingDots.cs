namespace Tesmira.Core;

/// <summary>Three dots that rise one after another, like a typing indicator. Short waits show nothing.</summary>
public sealed class WaitingDots : Component
{
    private const float DelaySeconds = 0.4f;
    private const float PeriodSeconds = 1.1f;
    private const float Height = 7;

    [Authored]
    private readonly SceneObject _first;

    [Authored]
    private readonly SceneObject _second;

    [Authored]
    private readonly SceneObject _third;

    private CanvasGroup _group = null!;
    private float _elapsedSeconds;

    protected override void OnCreate() => _group = Owner.Add<CanvasGroup>();

    protected override void OnEnable()
    {
        _elapsedSeconds = 0;
        _group.Alpha = 0;
    }

    protected override void OnUpdate()
    {
        _elapsedSeconds += App.Time.UnscaledDelta;
        _group.Alpha = Math.Clamp((_elapsedSeconds - DelaySeconds) / 0.2f, 0, 1);
        if (_group.Alpha == 0)
            return;
        Rise(_first, 0);
        Rise(_second, 0.16f);
        Rise(_third, 0.32f);
    }

    private void Rise(SceneObject dot, float delay)
    {
        var part = ((_elapsedSeconds - delay) / PeriodSeconds % 1 + 1) % 1;
        var height = part < 0.5f ? Height * MathF.Sin(part * 2 * MathF.PI) : 0;
        dot.Rect.Position = dot.Rect.Position with { Y = height };
    }
}
