namespace Tesmira.Desktop;

/// <summary>
/// The program's name, from its first picture until the view shows a window, and what keeps that from happening. A Download window
/// with nothing to fetch is gone again at once, so the splash waits a moment before it makes way for one.
/// </summary>
internal sealed class HostSplash : Component
{
    private static readonly TimeSpan Patience = TimeSpan.FromSeconds(0.8);

    [Authored]
    private readonly SceneObject _splash = null!;

    [Authored]
    private readonly TextGraphic _trouble = null!;

    protected override void OnStart()
    {
        HostApp.Current.Trouble.TakeUntil(_splash.Lifetime).Subscribe(Tell).AddTo(this);
        HostApp
            .Current.Heard.Where(static heard => heard is { Name: "Screen", Action: "Notify" })
            .Select(static heard => heard.Text("screenName") == "AssetDownload" ? Observable.Timer(Patience) : Observable.Return(Unit.Default))
            .Switch()
            .Take(1)
            .Subscribe(_ => MakeWayAsync().Forget())
            .AddTo(this);
    }

    private void Tell(string? trouble)
    {
        _trouble.Text = trouble ?? "";
        _trouble.Owner.Parent!.Active = trouble is not null;
    }

    private async Task MakeWayAsync()
    {
        // What shows through it can be pressed already.
        _splash.Require<CanvasGroup>().TakesTouches = false;
        await _splash.Require<FadeOutAnimation>().StartAsync(0.24f);
        _splash.Destroy();
    }
}
