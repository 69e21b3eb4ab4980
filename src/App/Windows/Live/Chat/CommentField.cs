namespace Tesmira.Features;

/// <summary>The input field for comments. It stays open after a comment, for the next one, unless the user needs the keys to walk.</summary>
public sealed class CommentField : Component
{
    [Authored]
    private readonly InputField _commentInputField;

    [Authored]
    private readonly Button _sendComment;

    private readonly Subject<string> _onCommentSendButtonTapped = new();

    /// <summary>Emits a comment to be sent, after clearing the field.</summary>
    public Observable<string> OnCommentSendButtonTapped => _onCommentSendButtonTapped;

    /// <summary>Restores and selects a comment that couldn't be sent, unless the user is already writing another. Typing replaces it.</summary>
    public void RestoreUnsentComment(string comment)
    {
        if (_commentInputField.Text != "")
            return;
        _commentInputField.Text = comment;
        _commentInputField.Anchor = 0;
        _commentInputField.Caret = comment.Length;
    }

    private static bool IsWalking => App.Scene.Get<Joystick>() != null;

    protected override void OnStart()
    {
        _commentInputField.Shown.Subscribe(text => _sendComment.Owner.Active = !string.IsNullOrWhiteSpace(text)).AddTo(this);
        _commentInputField.Submitted.Subscribe(_ => Send()).AddTo(this);
        _sendComment.Clicked.Subscribe(_ => Send()).AddTo(this);
    }

    private void Send()
    {
        var comment = _commentInputField.Text;
        if (string.IsNullOrWhiteSpace(comment))
            return;
        _commentInputField.Text = "";
        // Focuses the field again a frame later, because the enter key removes the focus after this call. Escape then ends the writing, not the live.
        if (!IsWalking)
            App.Frame.Post(() => App.Ui.Focus = _commentInputField.Owner);
        _onCommentSendButtonTapped.OnNext(comment);
    }
}
