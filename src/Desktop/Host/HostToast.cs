namespace Tesmira.Desktop;

/// <summary>Short messages of the view, one at a time; the newest takes the place of the last.</summary>
internal sealed class HostToast : Component
{
    private const float Seconds = 2;

    [Authored]
    private readonly SceneObject _toast = null!;

    [Authored]
    private readonly TextGraphic _text = null!;

    protected override void OnStart() =>
        HostApp
            .Current.Heard.Where(static heard => heard is { Name: "Toast", Action: "Show" })
            .SubscribeAwait(async (heard, cancel) => await ShowAsync(heard.Text("message"), cancel), AwaitOperation.Switch)
            .AddTo(this);

    private async Task ShowAsync(string message, CancellationToken cancel)
    {
        _text.Text = message;
        _toast.Require<FadeInAnimation>().StartAsync(0.2f).Forget();
        await App.Frame.Delay(Seconds, cancel);
        await _toast.Require<FadeOutAnimation>().StartAsync(0.2f);
        _toast.Active = false;
    }
}
