namespace Tesmira.Core;

/// <summary>Lies under a dialog, dims what is behind and takes all taps beside it.</summary>
public sealed class ScreenTouchBlock : Component
{
    private const float FadeTime = 0.3f;

    [Authored]
    private readonly Image _veil;

    private bool _isClosing;
    private bool _letsThrough;

    /// <summary>Whether any dialog is open.</summary>
    public static bool IsAnyOpen => App.Scene.Get<ScreenTouchBlock>() != null;

    /// <summary>Runs for each tap beside the dialog.</summary>
    public Action? OnTap { get; set; }

    /// <summary>Ends the fade out at once. If set, a press on something behind does that, and goes there.</summary>
    internal Action? MakeWay { private get; set; }

    /// <summary>The button that the Enter key clicks; if null, the highlighted one.</summary>
    public Button? DefaultButton { private get; set; }

    internal Button? EffectiveDefaultButton => DefaultButton != null ? DefaultButton : ReturnKey.FindOnlyHighlighted(Owner);

    public void FadeIn()
    {
        Owner.Active = true;
        _veil.KillTweens();
        _veil.Alpha = 0;
        _veil.FadeTo(1, FadeTime);
    }

    public void FadeOut()
    {
        _isClosing = true;
        Owner.GetOrAdd<CanvasGroup>().IsLeaving = true;
        _veil.KillTweens();
        _veil.FadeTo(0, FadeTime);
    }

    /// <summary>Dims nothing, but still takes the taps.</summary>
    public void MakeClear() => _veil.Color = Color.Clear;

    /// <summary>Leaves the taps beside the dialog, and the back key, to what is behind.</summary>
    public void LetThrough()
    {
        _letsThrough = true;
        _veil.HitTarget = false;
    }

    /// <summary>Destroys the block and the dialog on it.</summary>
    public void Destroy() => Owner.Destroy();

    /// <summary>Handles the back key even if neither the block nor the dialog can be closed, so that the window beneath doesn't react.</summary>
    protected override void OnCreate()
    {
        var backKey = Owner.GetOrAdd<BackKeyTarget>();
        backKey.IsReady = () => !_isClosing && !_letsThrough;
        _veil.Owner.On(PointerAction.Click).AsUnitObservable().Merge(backKey.Presses).Subscribe(_ => OnTap?.Invoke()).AddTo(this);
        _veil.Owner.On(PointerAction.Press).Subscribe(PassOnAfterBackKey).AddTo(this);
        ReturnKey.Listen();
    }

    private void PassOnAfterBackKey(PointerEvent press)
    {
        if (BackKeyHelper.IsLeaving(Owner))
            BackKey.ActNow();
        if (MakeWay is { } makeWay)
            App.Ui.PassOn(
                press,
                () =>
                {
                    Owner.Require<CanvasGroup>().TakesTouches = false;
                    makeWay();
                }
            );
    }

    public sealed class Factory : Factory<ScreenTouchBlock>;
}
