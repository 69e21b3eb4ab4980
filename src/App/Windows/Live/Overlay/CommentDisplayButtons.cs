namespace Tesmira.Features;

/// <summary>Lets the owner put the comments away, and bring them back.</summary>
public sealed class CommentDisplayButtons : Component
{
    [Authored]
    private readonly Button _commentCloseButton;

    [Authored]
    private readonly Button _commentShowButton;

    [Authored]
    private readonly CanvasGroup _comments;

    [Inject]
    private readonly EventLogger _eventLogger;

    protected override void OnStart()
    {
        _commentCloseButton.Clicked.Subscribe(_ => Show(false)).AddTo(this);
        _commentShowButton.Clicked.Subscribe(_ => Show(true)).AddTo(this);

        // A game has a toggle of its own for them.
        App.Frame.Watch(() => _comments.TakesTouches)
            .Subscribe(isShown =>
            {
                _commentCloseButton.Owner.Active = isShown;
                _commentShowButton.Owner.Active = !isShown;
            })
            .AddTo(this);
    }

    private void Show(bool isShown)
    {
        _comments.Alpha = isShown ? 1 : 0;
        _comments.TakesTouches = isShown;
        _eventLogger.Environment.SetValue(EventEnvironmentValues.CommentOn, isShown ? "1" : "0");
        _eventLogger.Log(EventLogs.CommentDisplayButton);
    }
}
