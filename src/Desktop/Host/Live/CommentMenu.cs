using System.Net.Http;

namespace Tesmira.Desktop;

/// <summary>What who gives a live can do about somebody's comment: take it away, or let the person no longer write.</summary>
internal sealed class CommentMenu : HostScreen
{
    [Authored]
    private readonly TextGraphic _userName;

    [Authored]
    private readonly Button _hideButton;

    [Authored]
    private readonly Button _silenceButton;

    [Authored]
    private readonly TextGraphic _silenceLabel;

    private (int MediaId, string CommentId, string PumloId, bool IsBanned) _target;

    public override void Install()
    {
        // A comment that was held asks for its menu, and one that was tapped for who wrote it. Here that is the same.
        On("CommentMenu", "Open", heard => Open(int.Parse(heard.Text("mediaId")), heard.Text("pumloId"), heard));
        On("ViewerProfile", "Open", heard => Open(heard.Number("mediaId"), heard.Text("targetPumloId"), heard));
        On(_hideButton, () => OrderAsync("hide", new { _target.CommentId, _target.MediaId }));
        On(_silenceButton, () => OrderAsync(_target.IsBanned ? "unban" : "ban", new { _target.MediaId, _target.PumloId }));
    }

    private void Open(int mediaId, string pumloId, HostEvent heard)
    {
        if (pumloId == "" || Host.IsUser(pumloId))
            return;
        _target = (mediaId, heard.Text("commentId"), pumloId, heard.Truth("isCommentBanned"));
        var name = heard.Text("userName");
        _userName.Text = name;
        _silenceLabel.Text = Localizer.GetFormattedString(_target.IsBanned ? Label.LiveCommentUnsilence : Label.LiveCommentSilence, name);
        Show();
    }

    private async Task OrderAsync(string order, object about)
    {
        Hide();
        try
        {
            await Host.CallAsUserAsync($"v2/live/comment/{order}", about, Lifetime);
        }
        catch (HttpRequestException)
        {
            Host.Say(Localizer.GetString(Label.ServerErrorNetworkError));
        }
    }
}
