namespace Tesmira.Desktop;

/// <summary>Answers the view when the user shares something. The view has copied the text itself, and no social account is linked.</summary>
internal sealed class Sharing : HostHandler
{
    public override void Install()
    {
        On("Share", "Tweet", _ => AnswerAsync("ShareView", "Closed"));
        On("Share", "ShareMessage", static _ => Host.ShowDoneToast(Localizer.GetString(Label.CommonCopied)));
        On("SnsLinkStatus", "Request", static _ => Host.ShowToast(Localizer.GetString(Label.HostNoLink)));
        On(
            "SnsLinkStatus",
            "Request",
            viewEvent => AnswerAsync("SnsLinkStatus", "Notify", new { service = viewEvent.Text("service"), linked = false })
        );
    }

    /// <summary>Answers one frame later, because the view starts to listen only after it has sent its request.</summary>
    private async Task AnswerAsync(string name, string action, object? param = null)
    {
        await App.Frame.Next(Lifetime);
        Host.SendToView(name, action, param);
    }
}
