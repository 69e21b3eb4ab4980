namespace Tesmira.Core;

/// <summary>On a toggle: fades from one graphic to another when it is switched.</summary>
public sealed class ToggleSwapGraphic : Component
{
    private const float FadeTime = 0.1f;

    [Authored]
    private readonly Graphic? _onGraphic;

    [Authored]
    private readonly Graphic? _offGraphic;

    /// <summary>A toggle without transitions of its own switches at once.</summary>
    protected override void OnCreate()
    {
        var toggle = Owner.Require<Toggle>();
        toggle.Changed.Skip(1).Subscribe(isOn => Show(isOn, toggle.Tints ? FadeTime : 0)).AddTo(this);
    }

    /// <summary>Changes that were made while it was hidden show without a fade.</summary>
    protected override void OnEnable() => Show(Owner.Require<Toggle>().IsOn, 0);

    private void Show(bool isOn, float seconds)
    {
        Fade(_onGraphic, isOn ? 1 : 0, seconds);
        Fade(_offGraphic, isOn ? 0 : 1, seconds);
    }

    private static void Fade(Graphic? graphic, float alpha, float seconds)
    {
        if (graphic == null)
            return;
        graphic.KillTweens();
        if (seconds > 0)
            graphic.FadeTo(alpha, seconds).Follow(Clock.Unscaled);
        else
            graphic.Alpha = alpha;
    }
}
