namespace Tesmira.Features;

/// <summary>Lets the owner hide the comments and show them again.</summary>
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

        // Watched rather than set on a tap, because games have another toggle for the comments.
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
