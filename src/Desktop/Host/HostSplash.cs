namespace Tesmira.Desktop;

/// <summary>
/// The program's name, from its first picture until the view shows a window. A Download window with nothing to fetch is gone
/// again at once, so the splash waits a moment before it makes way for one.
/// </summary>
internal sealed class HostSplash : Component
{
    private const string Download = "AssetDownload";
    private const float Patience = 0.8f;

    [Authored]
    private readonly SceneObject _splash = null!;

    [Authored]
    private readonly TextGraphic _trouble = null!;

    protected override void OnStart()
    {
        HostApp.Current.Trouble.TakeUntil(_splash.Lifetime).Subscribe(Tell).AddTo(this);
        HostApp
            .Current.Heard.Where(static heard => heard is { Name: "Screen", Action: "Notify" })
            .Select(static heard => heard.Text("screenName"))
            .SubscribeAwait(async (screen, cancel) => await MakeWayAsync(screen, cancel), AwaitOperation.Switch)
            .AddTo(this);
    }

    private void Tell(string? trouble)
    {
        _trouble.Text = trouble ?? "";
        _trouble.Owner.Parent!.Active = trouble is not null;
    }

    private async ValueTask MakeWayAsync(string screen, CancellationToken cancel)
    {
        if (screen == Download)
            await App.Frame.Delay(Patience, cancel);
        if (_splash == null)
            return;
        await _splash.Require<FadeOutAnimation>().StartAsync(0.24f);
        _splash.Destroy();
    }
}
