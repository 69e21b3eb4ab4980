namespace Tesmira.Desktop;

/// <summary>Copies what is shared to the clipboard, since no social account is linked. The view waits for an answer all the same.</summary>
internal sealed class Sharing : HostHandler
{
    public override void Install()
    {
        On("Share", "Tweet", _ => AnswerAsync("ShareView", "Closed"));
        On("Share", "ShareMessage", static _ => Host.SayDone(Localizer.GetString(Label.CommonCopied)));
        On("SnsLinkStatus", "Request", static _ => Host.Say(Localizer.GetString(Label.HostNoLink)));
        On("SnsLinkStatus", "Request", heard => AnswerAsync("SnsLinkStatus", "Notify", new { service = heard.Text("service"), linked = false }));
    }

    /// <summary>Answers one frame later, because the view starts to listen only after it has sent its request.</summary>
    private async Task AnswerAsync(string name, string action, object? param = null)
    {
        await App.Frame.Next(Lifetime);
        Host.Tell(name, action, param);
    }
}
