namespace Tesmira.Core;

/// <summary>Lies under a dialog, dims what is behind and takes all taps beside it.</summary>
public sealed class ScreenTouchBlock : Component
{
    private const float FadeTime = 0.3f;

    [Authored]
    private readonly Image _veil;

    /// <summary>Whether any dialog is open; the windows' back key then rests.</summary>
    public static bool IsAnyOpen => App.Scene.Get<ScreenTouchBlock>() != null;

    /// <summary>Runs for each tap beside the dialog.</summary>
    public Action? OnTap { get; set; }

    public void FadeIn()
    {
        Owner.Active = true;
        _veil.KillTweens();
        _veil.Alpha = 0;
        _veil.FadeTo(1, FadeTime);
    }

    public void FadeOut()
    {
        _veil.KillTweens();
        _veil.FadeTo(0, FadeTime);
    }

    /// <summary>Dims nothing, but still takes the taps.</summary>
    public void MakeClear() => _veil.Color = Color.Clear;

    /// <summary>Goes, with all that lies on it.</summary>
    public void Destroy() => Owner.Destroy();

    protected override void OnCreate() => _veil.Owner.On(PointerAction.Click).Subscribe(_ => OnTap?.Invoke()).AddTo(this);

    public sealed class Factory : Factory<ScreenTouchBlock>;
}
