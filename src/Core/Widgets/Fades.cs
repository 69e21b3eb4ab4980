namespace Tesmira.Core;

public sealed class FadeInAnimation() : FadeAnimation(from: 0, to: 1);

/// <summary>Leaves the element active at the end; its owner decides what happens to it.</summary>
public sealed class FadeOutAnimation() : FadeAnimation(from: 1, to: 0);

/// <summary>Activates an element and fades it. A fade that another one replaces stops without running its callback.</summary>
public abstract class FadeAnimation(float from, float to) : Component
{
    private Tween? _fade;

    /// <summary>The object that fades; null for this component's own.</summary>
    [Authored("FadeTarget")]
    public SceneObject? Target { get; set; }

    [Authored]
    public float FadeTime { get; set; }

    [Authored]
    public float Delay { get; set; }

    [Authored]
    public Ease EaseType { get; set; } = Ease.InCubic;

    /// <summary>Whether everything in the element fades, or only its own graphic.</summary>
    public bool Recursive { get; set; } = true;

    /// <summary>Runs once, at the end of the next fade.</summary>
    public Action? EndCallback { get; set; }

    /// <param name="fadeTime">Seconds; with 0.01 or less, <see cref="FadeTime"/> holds.</param>
    public void StartAnimation(float fadeTime, bool recursive = true, Action? endCallback = null) => Start(fadeTime, recursive, endCallback);

    /// <summary>Cancelled when another fade replaces this one. The token does not stop the fade; it only decides how the task ends.</summary>
    public async Task StartAnimationAsync(float fadeTime, bool recursive = true, CancellationToken cancellationToken = default)
    {
        var hasEnded = false;
        await Start(fadeTime, recursive, () => hasEnded = true).Finished(Lifetime);
        cancellationToken.ThrowIfCancellationRequested();
        if (!hasEnded)
            throw new OperationCanceledException();
    }

    /// <summary>Ends the running fade now, and runs its callback.</summary>
    public void Complete() => _fade?.Complete();

    private Tween Start(float fadeTime, bool recursive, Action? endCallback)
    {
        var target = Target != null ? Target : Owner;
        if (fadeTime > 0.01f)
            FadeTime = fadeTime;
        Recursive = recursive;
        target.Active = true;
        var fade =
            !recursive && target.Get<CanvasGroup>() == null && target.Get<Graphic>() is { } graphic
                ? Fade(graphic)
                : Fade(target.GetOrAdd<CanvasGroup>());
        EndCallback = endCallback ?? EndCallback;
        return _fade = fade.With(EaseType).Delay(Delay).Then(End);
    }

    private Tween Fade(Graphic graphic)
    {
        graphic.KillTweens();
        graphic.Alpha = from;
        return graphic.FadeTo(to, FadeTime);
    }

    private Tween Fade(CanvasGroup group)
    {
        group.KillTweens();
        group.Alpha = from;
        return group.FadeTo(to, FadeTime);
    }

    private void End()
    {
        var callback = EndCallback;
        EndCallback = null;
        callback?.Invoke();
    }
}
