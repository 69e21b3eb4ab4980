namespace Tesmira.Fishing;

/// <summary>Fades the layer of the game's ordinary views, those with a <see cref="ScreenLayer"/>. A fading layer takes no touches.</summary>
public sealed class CanvasGroupController : IDisposable
{
    private Tween? _fade;
    private Action? _onCancelled;

    public float Alpha { get; private set; } = 1;
    public bool TakesTouches { get; private set; } = true;

    /// <param name="alpha">In place of 1 for an active layer and 0 for an inactive one.</param>
    public void SetActive(bool isActive, float duration = 0, float? alpha = null, Action? onCompleted = null, Action? onCancelled = null)
    {
        Dispose();
        var target = Math.Clamp(alpha ?? (isActive ? 1 : 0), 0, 1);
        if (duration <= 0)
        {
            Arrive();
            return;
        }
        TakesTouches = false;
        _onCancelled = onCancelled;
        _fade = Tween.Value(Alpha, target, duration, value => Alpha = value).Then(Arrive);

        void Arrive()
        {
            Alpha = target;
            TakesTouches = isActive;
            _fade = null;
            _onCancelled = null;
            onCompleted?.Invoke();
        }
    }

    /// <summary>Stops a fade at its current alpha.</summary>
    public void Dispose()
    {
        var onCancelled = _onCancelled;
        _fade?.Kill();
        _fade = null;
        _onCancelled = null;
        onCancelled?.Invoke();
    }
}

/// <summary>Makes the canvas group on the same object follow the <see cref="CanvasGroupController"/>, so that it fades behind a modal.</summary>
[Needs(typeof(CanvasGroup))]
public sealed class ScreenLayer : Component
{
    [Inject]
    private readonly CanvasGroupController _controller;

    private CanvasGroup _group = null!;

    protected override void OnCreate() => _group = Owner.Require<CanvasGroup>();

    protected override void OnLate()
    {
        _group.Alpha = _controller.Alpha;
        _group.TakesTouches = _controller.TakesTouches;
    }
}
