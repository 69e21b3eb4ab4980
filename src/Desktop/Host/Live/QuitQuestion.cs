using System.Net.Http;

namespace Tesmira.Desktop;

/// <summary>Who closes the window while on air is asked first, and their live ends with the program.</summary>
internal sealed class QuitQuestion : HostScreen
{
    /// <summary>Servers that do not answer must not keep the window open; they end an abandoned live by themselves.</summary>
    private static readonly TimeSpan MostTimeToFinish = TimeSpan.FromSeconds(3);

    [Authored]
    private readonly Button _quitButton;

    private int? _mediaId;

    public override void Install()
    {
        On("ClientRenderingStreamer", "Start", heard => _mediaId = int.Parse(heard.Text("mediaId")));
        On("ClientRenderingStreamer", "Finish", _ => GoOffAir());
        On("VantorView", "Close", _ => GoOffAir());
        On(_quitButton, QuitAsync);
        App.Lifecycle.MayClose = MayClose;
    }

    private void GoOffAir()
    {
        _mediaId = null;
        Hide();
    }

    /// <summary>Closing a second time is an answer.</summary>
    private bool MayClose()
    {
        if (_mediaId is null)
            return true;
        if (IsShown)
            QuitAsync().Forget();
        else
            Show();
        return false;
    }

    private async Task QuitAsync()
    {
        using var patience = new CancellationTokenSource(MostTimeToFinish);
        try
        {
            await Host.CallAsUserAsync("v1/live/finish", new { mediaId = _mediaId }, patience.Token);
        }
        catch (Exception error) when (error is HttpRequestException or OperationCanceledException)
        {
            App.Log.Info($"The live was not ended: {error.Message}");
        }
        App.Lifecycle.Quit();
    }
}
