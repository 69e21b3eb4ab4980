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
        HostApp.Current.Trouble.TakeUntil(_splash.Lifetime).Subscribe(Tell).AddTo(this);
        HostApp.Current.Opened.Take(1).Subscribe(_ => MakeWayAsync().Forget()).AddTo(this);
    }

    private void Tell(string? trouble)
    {
        _trouble.Text = trouble ?? "";
        _trouble.Owner.Parent!.Active = trouble is not null;
    }

    private async Task MakeWayAsync()
    {
        // While it fades out, touches already reach what is behind it.
        _splash.Require<CanvasGroup>().TakesTouches = false;
        await _splash.Require<FadeOutAnimation>().StartAnimationAsync(0.24f);
        _splash.Destroy();
    }
}
