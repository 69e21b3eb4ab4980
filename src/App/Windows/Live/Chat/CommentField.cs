namespace Tesmira.Features;

/// <summary>
/// The input field for comments, which Return opens, too. It stays open after a comment, for the next one. Whoever walks with the same keys holds one of
/// them, and is on their way.
/// </summary>
public sealed class CommentField : Component
{
    /// <summary>From edge to edge of the narrowest window.</summary>
    private const float WritingWidth = 343;

    /// <summary>Who writes presses a key for less long.</summary>
    private const double SecondsToWalk = 0.25;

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

    /// <summary>The keys that are down of those that both steer and write, and since when. Whoever writes "was" may press each before the last is up.</summary>
    private (bool W, bool A, bool S, bool D) _held;
    private double _heldSince;

    /// <summary>Not between two comments: the field is open then, but the user looks at the live again, or is about to walk.</summary>
    public bool IsWriting => !_commentInputField.AwaitsNextLine && HasFocus;

    /// <summary>Whether the field is only open in case that another comment follows.</summary>
    public bool IsBetweenComments => _commentInputField.AwaitsNextLine && HasFocus;

    private bool HasFocus => App.Ui.Focus != null && App.Ui.Focus.IsBelow(Owner);

    public string Text => _commentInputField.Text;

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
        // Or the next step of whoever walks would replace it.
        if (_commentInputField.AwaitsNextLine && IsWalking)
            App.Ui.Focus = null;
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

    private static (bool W, bool A, bool S, bool D) SteeringKeys =>
        (App.Input.IsHeld(Key.W), App.Input.IsHeld(Key.A), App.Input.IsHeld(Key.S), App.Input.IsHeld(Key.D));

    private static bool IsSteering => SteeringKeys != default;

    private bool HoldsWords => IsWriting && _sendComment.Owner.Active;

    protected override void OnCreate() => WidthBesideButtons = Owner.Rect.SizeDelta.X;

    protected override void OnStart()
    {
        _commentInputField.Shown.Subscribe(text => _sendComment.Owner.Active = !string.IsNullOrWhiteSpace(text)).AddTo(this);
        _commentInputField.Submitted.Subscribe(_ => Send()).AddTo(this);
        Observable
            .Merge(
                _commentInputField.Shown.Where(static text => text != "" && !(IsSteering && IsWalking)).AsUnitObservable(),
                _commentInputField.Ended.AsUnitObservable(),
                _commentInputField.Owner.Watch(PointerAction.Press).AsUnitObservable()
            )
            .Subscribe(_ => _commentInputField.AwaitsNextLine = false)
            .AddTo(this);
        _sendComment.Clicked.Subscribe(_ => Send()).AddTo(this);
        // Whoever has walked a step in between finds what they had begun, and adds to it.
        BackKeyHelper.FreeReturns.Where(_ => _commentInputField.Owner.IsInReach()).Subscribe(_ => _commentInputField.GoOn()).AddTo(this);
        // Nobody begins a comment with a space. Without the focus, the same press makes the avatar jump.
        App.Input.Keys.Where(press => press.Key == Key.Space && _commentInputField.AwaitsNextLine && !_commentInputField.HasDraft && IsWalking)
            .Subscribe(static _ => App.Ui.Focus = null)
            .AddTo(this);
        App.Frame.Watch(() => HoldsWords).Subscribe(_ => Arrange()).AddTo(this);
    }

    protected override void OnUpdate()
    {
        if (_held != SteeringKeys)
            _heldSince = App.Time.UnscaledNow;
        _held = SteeringKeys;
        if (!_commentInputField.AwaitsNextLine || !_commentInputField.HasDraft || !IsSteering || App.Time.UnscaledNow - _heldSince < SecondsToWalk)
            return;
        // In this order, since what an input method composes becomes text when the field is left.
        App.Ui.Focus = null;
        _commentInputField.Text = "";
    }

    private void Arrange()
    {
        _writingPlate.Active = HoldsWords;
        Owner.Rect.SizeDelta = Owner.Rect.SizeDelta with { X = HoldsWords ? WritingWidth : WidthBesideButtons };
    }

    /// <summary>Does nothing while the field is empty.</summary>
    public void Send()
    {
        var comment = _commentInputField.Text;
        if (string.IsNullOrWhiteSpace(comment))
            return;
        _commentInputField.Text = "";
        // The send button has taken the focus. Until the next comment is begun, the escape key is for a panel that is open, but not for the live itself.
        if (BackKeyHelper.WouldClosePanel)
            _commentInputField.AutoFocus();
        else
            App.Ui.Focus = _commentInputField.Owner;
        _commentInputField.AwaitsNextLine = true;
        _onCommentSendButtonTapped.OnNext(comment);
    }
}
