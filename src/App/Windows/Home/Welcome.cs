namespace Tesmira.Features;

/// <summary>The new avatar greets a user who has just signed up, by name.</summary>
public sealed class Welcome : Component
{
    private const float SecondsToRead = 5;

    /// <summary>A greeting with a longer name takes two lines, or a narrow window would cut it.</summary>
    private const float MaxWidth = 260;

    [Authored]
    private readonly Toast _bubble;

    [Authored]
    private readonly TextGraphic _words;

    [Inject]
    private readonly SignUpService _signUpService;

    protected override void OnStart()
    {
        if (_signUpService.NewName is not { } name)
            return;
        _signUpService.NewName = null;
        _words.Text = Localizer.GetFormattedString(Label.SignUpWelcome, name);
        _words.Owner.Rect.SizeDelta = new Vector2(MathF.Ceiling(_words.LayoutOf(_words.Text, MaxWidth).Size.X), 0);
        OpeningEmote.PlayAsync(Gestures.Hello, Lifetime).Forget();
        _bubble.ShowAsync(SecondsToRead, Lifetime).Forget();
    }
}
