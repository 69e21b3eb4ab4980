namespace Tesmira.Core;

/// <summary>A button that shrinks briefly on every tap, and that can fade in and out.</summary>
public sealed class CustomButton : Button
{
    private Tween? _punch;

    private CanvasGroup Group => Owner.GetOrAdd<CanvasGroup>();

    /// <summary>Shows the button, and enables it when the fade has ended.</summary>
    public Tween Show(float seconds = 0, float delay = 0) => Fade(1, seconds, delay, () => Group.Interactable = true);

    /// <summary>Disables the button at once. It lets touches through when the fade has ended.</summary>
    public Tween Hide(float seconds = 0, float delay = 0) => Fade(0, seconds, delay, () => Group.TakesTouches = false);

    protected override void OnCreate() => Clicked.Subscribe(_ => PlayPunch()).AddTo(this);

    private Tween Fade(float alpha, float seconds, float delay, Action end)
    {
        var group = Group;
        group.KillTweens();
        group.Interactable = false;
        group.TakesTouches |= alpha > 0;
        var fade = group.FadeTo(alpha, seconds).Delay(delay).Then(end);
        if (seconds + delay <= 0)
            fade.Complete();
        return fade;
    }

    private void PlayPunch()
    {
        _punch?.Kill();
        Owner.LocalScale = Vector3.One;
        _punch = Owner.PunchScale(new Vector3(-0.1f), 0.2f, swings: 1).With(Ease.OutExpo);
    }
}
