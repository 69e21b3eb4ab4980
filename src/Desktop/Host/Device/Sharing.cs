namespace Tesmira.Desktop;

/// <summary>No account elsewhere is linked, so what is shared goes to the clipboard; the view waits to be told so.</summary>
internal sealed class Sharing : HostHandler
{
    public override void Install()
    {
        On("Share", "Tweet", _ => AnswerAsync("ShareView", "Closed"));
        On("Share", "ShareMessage", static _ => Host.SayDone(Localizer.GetString(Label.CommonCopied)));
        On("SnsLinkStatus", "Request", static _ => Host.Say(Localizer.GetString(Label.HostNoLink)));
        On("SnsLinkStatus", "Request", heard => AnswerAsync("SnsLinkStatus", "Notify", new { service = heard.Text("service"), linked = false }));
    }

    /// <summary>The view asks first and listens afterwards.</summary>
    private async Task AnswerAsync(string name, string action, object? param = null)
    {
        await App.Frame.Next(Lifetime);
        Host.Tell(name, action, param);
    }
}
