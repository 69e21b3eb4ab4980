namespace Tesmira.Core;

/// <summary>Lies under a dialog, dims what is behind and takes all taps beside it.</summary>
public sealed class ScreenTouchBlock : Component
{
    private const float FadeTime = 0.3f;

    [Authored]
    private readonly Image _veil;

    /// <summary>Whether any dialog is open; the windows' back key then rests.</summary>
    public static bool IsAnyOpen => App.Scene.Get<ScreenTouchBlock>() != null;

    /// <summary>Comes in front of those that are there.</summary>
    public void FadeIn()
    {
        Owner.Active = true;
        Owner.SiblingIndex = int.MaxValue;
        _veil.Alpha = 0;
        _veil.FadeTo(1, FadeTime);
    }

    public void FadeOut() => _veil.FadeTo(0, FadeTime);

    public sealed class Factory : Factory<ScreenTouchBlock>;
}
