/*
 * Shows each message the app says, waits, and fades it out. AwaitOperation.Switch cancels the
 * handling of the previous message when a new one comes, so an old wait doesn't hide a newer text.
 */
namespace Tesmira.Desktop;

/// <summary>Short messages, one at a time; the newest takes the place of the last.</summary>
internal sealed class HostToast : Component
{
    private const float Seconds = 2;

    [Authored]
    private readonly SceneObject _toast = null!;

    [Authored]
    private readonly TextGraphic _text = null!;

    protected override void OnStart() =>
        HostApp.Current.Said.SubscribeAwait(async (message, cancel) => await ShowAsync(message, cancel), AwaitOperation.Switch).AddTo(this);

    private async Task ShowAsync(string message, CancellationToken cancel)
    {
        _text.Text = message;
        // Not awaited, so the two seconds include the fade-in.
        _toast.Require<FadeInAnimation>().StartAsync(0.2f).Forget();
        await App.Frame.Delay(Seconds, cancel);
        await _toast.Require<FadeOutAnimation>().StartAsync(0.2f);
        _toast.Active = false;
    }
}
