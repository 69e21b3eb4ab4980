namespace Tesmira.Desktop;

/// <summary>Short messages, one at a time; the newest takes the place of the last.</summary>
internal sealed class HostToast : Component
{
    private const float Seconds = 2;

    [Authored]
    private readonly Toast _toast;

    [Authored]
    private readonly TextGraphic _text;

    protected override void OnStart()
    {
        HostApp
            .Current.Heard.Where(static heard => heard is { Name: "Toast", Action: "Show" })
            .Subscribe(static heard => HostApp.Current.Say(heard.Text("message")))
            .AddTo(this);
        HostApp.Current.Said.SubscribeAwait(async (message, cancel) => await ShowAsync(message, cancel), AwaitOperation.Switch).AddTo(this);
    }

    private Task ShowAsync(string message, CancellationToken cancel)
    {
        _text.Text = message;
        return _toast.ShowAsync(Seconds, cancel);
    }
}
