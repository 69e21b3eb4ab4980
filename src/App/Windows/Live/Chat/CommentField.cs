namespace Tesmira.Features;

/// <summary>
/// The input field for comments, which Return opens, too. It stays open after a comment, for the next one, unless the user walks with the same keys.
/// </summary>
public sealed class CommentField : Component
{
    /// <summary>From edge to edge of the narrowest window.</summary>
    private const float WritingWidth = 343;

    [Authored]
    private readonly InputField _commentInputField;

    [Authored]
    private readonly Button _sendComment;

    [Authored]
    private readonly SceneObject _silenced;

    /// <summary>Hides the buttons that the field covers.</summary>
    [Authored]
    private readonly SceneObject _writingPlate;

    private readonly Subject<string> _onCommentSendButtonTapped = new();
    private bool _hasJustSent;

    /// <summary>Not between two comments: the field is open then, but the user looks at the live again.</summary>
    public bool IsWriting => !_hasJustSent && App.Ui.Focus != null && App.Ui.Focus.IsBelow(Owner);

    /// <summary>What the buttons beside it leave free. The field covers them while it holds words, which would be cut otherwise.</summary>
    public float WidthBesideButtons
    {
        get;
        set
        {
            field = value;
            Arrange();
        }
    }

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

    private static bool IsWalking => App.Scene.GetAll<Joystick>().Any(static stick => stick.Keys && stick.Owner.IsInReach());

    private bool HoldsWords => IsWriting && _sendComment.Owner.Active;

    protected override void OnCreate() => WidthBesideButtons = Owner.Rect.SizeDelta.X;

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
        BackKeyHelper.FreeReturns.Where(_ => _commentInputField.Owner.IsInReach()).Subscribe(_ => GoOnWriting()).AddTo(this);
        App.Frame.Watch(() => HoldsWords).Subscribe(_ => Arrange()).AddTo(this);
    }

    /// <summary>Whoever has walked a step in between finds what they had begun, and adds to it.</summary>
    private void GoOnWriting()
    {
        App.Ui.Focus = _commentInputField.Owner;
        _commentInputField.Caret = _commentInputField.Text.Length;
        _commentInputField.Anchor = _commentInputField.Caret;
    }

    private void Arrange()
    {
        _writingPlate.Active = HoldsWords;
        Owner.Rect.SizeDelta = Owner.Rect.SizeDelta with { X = HoldsWords ? WritingWidth : WidthBesideButtons };
    }

    private void Send()
    {
        var comment = _commentInputField.Text;
        if (string.IsNullOrWhiteSpace(comment))
            return;
        _commentInputField.Text = "";
        var staysOpen = !IsWalking;
        // The send button has taken the focus.
        App.Ui.Focus = staysOpen ? _commentInputField.Owner : null;
        _hasJustSent = staysOpen;
        _onCommentSendButtonTapped.OnNext(comment);
    }
}
