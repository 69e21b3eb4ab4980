namespace Tesmira.Features;

/// <summary>The input field for comments. It stays open after a comment, for the next one, unless the user needs the keys to walk.</summary>
public sealed class CommentField : Component
{
    [Authored]
    private readonly InputField _commentInputField;

    [Authored]
    private readonly Button _sendComment;

    [Authored]
    private readonly SceneObject _silenced;

    private readonly Subject<string> _onCommentSendButtonTapped = new();
    private bool _hasJustSent;

    /// <summary>Not between two comments: the field is open then, but the user looks at the live again.</summary>
    public bool IsWriting => !_hasJustSent && App.Ui.Focus != null && App.Ui.Focus.IsBelow(Owner);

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

    /// <summary>A silenced user reads so in place of the field.</summary>
    public void SetSilenced(bool isSilenced)
    {
        if (isSilenced)
            _commentInputField.Text = "";
        _commentInputField.Owner.Active = !isSilenced;
        _silenced.Active = isSilenced;
    }

    private static bool IsWalking => App.Scene.Get<Joystick>() != null;

    protected override void OnStart()
    {
        _commentInputField.Shown.Subscribe(text => _sendComment.Owner.Active = !string.IsNullOrWhiteSpace(text)).AddTo(this);
        _commentInputField.Submitted.Subscribe(_ => Send()).AddTo(this);
        Observable
            .Merge(
                _commentInputField.Shown.Where(static text => text != "").AsUnitObservable(),
                _commentInputField.Ended.AsUnitObservable(),
                _commentInputField.Owner.Watch(PointerAction.Press).AsUnitObservable()
            )
            .Subscribe(_ => _hasJustSent = false)
            .AddTo(this);
        _sendComment.Clicked.Subscribe(_ => Send()).AddTo(this);
    }

    private void Send()
    {
        var comment = _commentInputField.Text;
        if (string.IsNullOrWhiteSpace(comment))
            return;
        _commentInputField.Text = "";
        // Escape then ends the writing, not the live. The send button has taken the focus.
        _commentInputField.StaysOpen = !IsWalking;
        if (_commentInputField.StaysOpen)
            App.Ui.Focus = _commentInputField.Owner;
        _hasJustSent = true;
        _onCommentSendButtonTapped.OnNext(comment);
    }
}
