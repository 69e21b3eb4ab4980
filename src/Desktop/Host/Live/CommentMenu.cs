/*
 * Opens a menu for one comment and sends the chosen action to the servers. Owners arrive through a
 * view event and wait for the list of moderators first; moderators come in directly, without that
 * call. Both paths end in Open, which stores the comment in _target and sets up the buttons. The
 * button handlers read _target when clicked, so it has to be set before the menu shows.
 */
using System.Net.Http;

namespace Tesmira.Desktop;

/// <summary>What an owner or a moderator can do about a comment: hide it, or silence its author. Owners also appoint moderators.</summary>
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

    [Authored]
    private readonly Button _moderatorButton;

    [Authored]
    private readonly TextGraphic _moderatorLabel;

    [Authored]
    private readonly Button _copyButton;

    /// <summary>
    /// Marks the newest owner request, so that a slower, earlier one doesn't open over it.
    /// </summary>
    private HostEvent? _latestEvent;
    private string _message = "";
    private bool _isModerator;
    /// <summary>
    /// Whom and what the buttons act on. IsBanned is the state at opening and decides whether the
    /// menu silences or unsilences.
    /// </summary>
    private (int MediaId, string CommentId, string PumloId, bool IsBanned) _target;

    public override void Install()
    {
        On("CommentMenu", "Open", viewEvent => OpenForOwnerAsync(int.Parse(viewEvent.Text("mediaId")), viewEvent.Text("pumloId"), viewEvent));
        On("ClientRenderingStreamer", "Finish", _ => Hide());
        On(_copyButton, Copy);
        // The property names of this body are taken from the tuple's elements, so renaming an
        // element of _target renames it in the request too.
        On(_hideButton, () => ModerateAsync("live/comment/hide", new { _target.CommentId, _target.MediaId }));
        On(_silenceButton, SilenceAsync);
        On(_moderatorButton, () => ModerateAsync(_isModerator ? "moderator/remove" : "moderator/add", new { moderatorPumloId = _target.PumloId }));
    }

    /// <summary>
    /// Passing null for isModerator keeps the appointing button hidden, as that choice is for
    /// owners.
    /// </summary>
    public void OpenForModerator(ChatReceiveData line, bool isBanned) =>
        Open((line.MediaId, line.CommentId, line.PumloId, isBanned), line.Nickname, line.Content, line.ContentType, null);

    public async Task OpenForOwnerAsync(int mediaId, string pumloId, HostEvent viewEvent)
    {
        _latestEvent = viewEvent;
        // The event of a profile has no content type, since profiles open only from viewers' comments.
        var type = (int?)viewEvent.Param["contentType"] ?? (int)ChatContentType.Viewer;
        // The menu waits for this answer because the button's label and action depend on it. If it
        // fails, the menu still opens, only without that button.
        var isModerator = await IsModeratorAsync(pumloId);
        // Another comment may have been chosen meanwhile.
        if (_latestEvent == viewEvent)
            Open(
                (mediaId, viewEvent.Text("commentId"), pumloId, viewEvent.Flag("isCommentBanned")),
                viewEvent.Text("userName"),
                viewEvent.Text("message"),
                (ChatContentType)type,
                isModerator
            );
    }

    /// <summary>Null if the call fails.</summary>
    private async Task<bool?> IsModeratorAsync(string pumloId)
    {
        try
        {
            var moderators = await Host.AwaitToOpenAsync(Host.CallAsUserAsync<Moderators>("v2/moderator/list", new { }, Lifetime));
            return moderators.PumloIds.Contains(pumloId);
        }
        catch (HttpRequestException)
        {
            return null;
        }
    }

    /// <param name="isModerator">Null hides the button that appoints or removes a moderator.</param>
    private void Open(
        (int MediaId, string CommentId, string PumloId, bool IsBanned) target,
        string name,
        string message,
        ChatContentType type,
        bool? isModerator
    )
    {
        // No menu for a line without an author, nor for the user's own comments: nobody should
        // silence or appoint themselves.
        if (target.PumloId == "" || Host.IsUser(target.PumloId))
            return;
        _target = target;
        // Null counts as false here, which does no harm since the button is hidden then.
        _isModerator = isModerator == true;
        _moderatorButton.Owner.Active = isModerator is not null;
        _moderatorLabel.Text = Localizer.GetString(_isModerator ? Label.HostModeratorRemove : Label.HostModeratorAdd);
        _userName.Text = name;
        // Kept for Copy, because the menu itself doesn't display the message.
        _message = message;
        _copyButton.Owner.Active = message != "";
        // Notices and gifts can't be hidden.
        _hideButton.Owner.Active = type == ChatContentType.Viewer && target.CommentId != "";
        _silenceLabel.Text = Localizer.GetFormattedString(_target.IsBanned ? Label.LiveCommentUnsilence : Label.LiveCommentSilence, name);
        Show();
    }

    private void Copy()
    {
        Hide();
        App.Input.Clipboard = _message;
        Host.ShowDoneToast(Localizer.GetString(Label.CommonCopied));
    }

    /// <summary>Says so, since the chat shows it only if that user has written something.</summary>
    private Task SilenceAsync()
    {
        // Path and message are chosen together: for a banned author, "live/comment/unban" goes
        // with the text that the silence has ended.
        var (path, done) = _target.IsBanned
            ? ("live/comment/unban", Label.LiveCommentUnsilenceDone)
            : ("live/comment/ban", Label.LiveCommentSilenceDone);
        return ModerateAsync(path, new { _target.MediaId, _target.PumloId }, Localizer.GetFormattedString(done, _userName.Text));
    }

    /// <summary>
    /// Shared by hiding, silencing and appointing. The path gets its version here, so
    /// "moderator/add" is called as "v2/moderator/add". Without a text in done, success passes
    /// silently; a failed request is shown as a toast.
    /// </summary>
    private async Task ModerateAsync(string path, object body, string? done = null)
    {
        // Hiding comes before the call: handlers ignore clicks once the screen isn't shown, so a
        // double tap sends one request.
        Hide();
        try
        {
            await Host.CallAsUserAsync("v2/" + path, body, Lifetime);
            if (done is not null)
                Host.ShowDoneToast(done);
        }
        catch (HttpRequestException error)
        {
            Host.ShowToast(error);
        }
    }

    private sealed record Moderators(string[] PumloIds);
}
