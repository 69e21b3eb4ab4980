using System.Net.Http;

namespace Tesmira.Desktop;

/// <summary>
/// Asks before the window closes while the user is on air, then ends the live. A movie that was just recorded is saved first.
/// </summary>
internal sealed class QuitQuestion : HostScreen
{
    /// <summary>Servers that do not answer must not keep the window open; they end an abandoned live by themselves.</summary>
    private static readonly TimeSpan FinishTimeout = TimeSpan.FromSeconds(3);

    /// <summary>Packing a movie can take long on a busy machine. Closing the window once more skips the wait.</summary>
    private const float PackTimeoutSeconds = 120;

    [Authored]
    private readonly Button _quitButton;

    private bool _isQuitting;

    /// <summary>The live that the user is giving or starting, or 0. The view knows it best: no event reports a PC live.</summary>
    private static int MediaId
    {
        get
        {
            if (App.Scene.Get<MainInstaller>() is not { } view)
                return 0;
            var live = Container.Of(view.Owner).Resolve<LiveService>();
            return live.MediaOwnerPumloId.Value == Host.PumloId ? live.MediaId.Value : live.StartingMediaId;
        }
    }

    public override void Install()
    {
        On("ClientRenderingStreamer", "Finish", _ => Hide());
        On("VantorView", "Close", _ => Hide());
        On(_quitButton, QuitAsync);
        App.Lifecycle.MayClose = MayClose;
    }

    /// <summary>Keeps the question in front, since the preview of a movie that was just recorded opens by itself.</summary>
    protected override void OnUpdate()
    {
        if (IsShown)
            Show();
    }

    /// <summary>
    /// On air, the first attempt to close asks, the second counts as a yes, and the third closes without waiting. Otherwise closing waits only for a
    /// movie that is being saved.
    /// </summary>
    private bool MayClose()
    {
        if (_isQuitting || (MediaId == 0 && !Host.Get<MovieRecorder>().IsPacking.CurrentValue))
            return true;
        if (MediaId == 0 || IsShown)
            QuitAsync().Forget();
        else
            Show();
        return false;
    }

    private async Task QuitAsync()
    {
        _isQuitting = true;
        // Before the live ends, since that discards a movie that isn't packed yet.
        await App.Frame.Until(static () => !Host.Get<MovieRecorder>().IsPacking.CurrentValue, PackTimeoutSeconds);
        if (MediaId is > 0 and var mediaId)
            await EndLiveAsync(mediaId);
        App.Lifecycle.Quit();
    }

    private static async Task EndLiveAsync(int mediaId)
    {
        using var timeout = new CancellationTokenSource(FinishTimeout);
        try
        {
            await Host.CallAsUserAsync("v1/live/finish", new { mediaId }, timeout.Token);
        }
        catch (Exception error) when (error is HttpRequestException or OperationCanceledException)
        {
            App.Log.Info($"The live was not ended: {error.Message}");
        }
    }
}
