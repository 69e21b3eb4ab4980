namespace Tesmira.Desktop;

/// <summary>The splash screen, shown until the view opens a window. It also says what keeps the user from signing in.</summary>
internal sealed class HostSplash : Component
{
    [Authored]
    private readonly SceneObject _splash;

    [Authored]
    private readonly TextGraphic _trouble;

    protected override void OnStart()
    {
        HostApp.Current.SignInError.TakeUntil(_splash.Lifetime).Subscribe(ShowError).AddTo(this);
        HostApp.Current.WindowOpened.Take(1).Subscribe(_ => FadeOutAsync().Forget()).AddTo(this);
    }

    private void ShowError(string? error)
    {
        _trouble.Text = error ?? "";
        _trouble.Owner.Parent!.Active = error is not null;
    }

    private async Task FadeOutAsync()
    {
        // While it fades out, touches already reach what is behind it.
        _splash.Require<CanvasGroup>().TakesTouches = false;
        await _splash.Require<FadeOutAnimation>().StartAnimationAsync(0.24f);
        _splash.Destroy();
    }
}
