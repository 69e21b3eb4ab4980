using System.Net.Http;

namespace Tesmira.Desktop;

/// <summary>
/// Asks before the window closes while the user is on air or has unsaved edits. Then waits for what is being saved, and ends the live.
/// </summary>
internal sealed class QuitQuestion : HostScreen
{
    /// <summary>Servers that do not answer must not keep the window open; they end an abandoned live by themselves.</summary>
    private static readonly TimeSpan FinishTimeout = TimeSpan.FromSeconds(3);

    /// <summary>Packing a movie can take long on a busy machine. Closing the window once more skips the wait.</summary>
    private const float SaveTimeoutSeconds = 120;

    /// <summary>Most saves take less, so the user needn't read about them.</summary>
    private const float NoticeDelaySeconds = 0.5f;

    [Authored]
    private readonly TextGraphic _text;

    [Authored]
    private readonly TextGraphic _subText;

    [Authored]
    private readonly Button _stayButton;

    [Authored]
    private readonly Button _quitButton;

    private bool _isQuitting;
    private double _attemptedAt = double.NegativeInfinity;

    /// <summary>The live that the user is giving or starting, or 0. The view knows it best: no event reports a PC live.</summary>
    public static int MediaId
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

    /// <summary>The user may still stay while something is being saved.</summary>
    public override void Back()
    {
        _isQuitting = false;
        Hide();
    }

    /// <summary>Keeps the question in front, since the preview of a movie that was just recorded opens by itself.</summary>
    protected override void OnUpdate()
    {
        if (IsShown)
            Show();
    }

    /// <summary>If there is a question, the second attempt to close counts as a yes. The next one closes without waiting.</summary>
    private bool MayClose()
    {
        // The second click of a double click comes before anybody could read the question or the notice.
        if (App.Time.Real - _attemptedAt < NoticeDelaySeconds)
            return false;
        _attemptedAt = App.Time.Real;
        if (_isQuitting)
        {
            App.UnsavedWork.GiveUp();
            return true;
        }
        if (IsShown)
            QuitAsync().Forget();
        else if (MediaId != 0)
            Ask();
        else
            QuitWithoutLossAsync().Forget();
        return false;
    }

    private void Ask()
    {
        _isQuitting = false;
        var isOnAir = MediaId != 0;
        _text.Text = Localizer.GetString(isOnAir ? Label.HostQuitQuestion : Label.CommonConfirmDiscard);
        _subText.Owner.Active = App.UnsavedWork.HasEdits;
        _stayButton.Owner.GetBelow<TextGraphic>()!.Text = Localizer.GetString(isOnAir ? Label.HostQuitStay : Label.CommonKeepEditing);
        _quitButton.Owner.GetBelow<TextGraphic>()!.Text = Localizer.GetString(isOnAir ? Label.HostQuitEnd : Label.CommonLeave);
        Show();
    }

    /// <summary>Asks only about what is still unsaved when the running saves have ended, such as a look that the servers have refused.</summary>
    private async Task QuitWithoutLossAsync()
    {
        await FinishSavingAsync();
        // Whoever saved gets the response in this frame.
        await App.Frame.Next();
        // Closing the window while the question is open is an answer to it, as it is here.
        if (App.UnsavedWork.HasEdits && !App.UnsavedWork.IsAsked)
            Ask();
        else
            App.Lifecycle.Quit();
    }

    private async Task QuitAsync()
    {
        // Before the live ends, since that closes the windows in which something is still being edited.
        await FinishSavingAsync();
        if (!_isQuitting)
            return;
        if (MediaId is > 0 and var mediaId)
            await EndLiveAsync(mediaId);
        App.Lifecycle.Quit();
    }

    private async Task FinishSavingAsync()
    {
        _isQuitting = true;
        var saving = App.UnsavedWork.SaveAsync();
        if (!await saving.Within(NoticeDelaySeconds))
            Host.ShowToast(Localizer.GetString(Label.HostQuitSaving));
        await saving.Within(SaveTimeoutSeconds);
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
