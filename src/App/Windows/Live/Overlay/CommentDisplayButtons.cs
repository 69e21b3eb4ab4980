/*
 * Keeps the two buttons and the missed count in step with whether the comments take touches, the
 * one state that the rest depends on. A tap only changes the comments' group and logs it; the
 * watch in OnStart then swaps the buttons and clears the count.
 */
namespace Tesmira.Features;

/// <summary>Lets the owner hide the comments and show them again. Meanwhile, it counts those that they miss.</summary>
public sealed class CommentDisplayButtons : Component
{
    [Authored]
    private readonly Button _commentCloseButton;

    [Authored]
    private readonly Button _commentShowButton;

    [Authored]
    private readonly SceneObject _missedComments;

    [Authored]
    private readonly TextGraphic _missedCount;

    [Authored]
    private readonly CanvasGroup _comments;

    [Authored]
    private readonly ChatUiToolKitLayerView _chat;

    [Inject]
    private readonly EventLogger _eventLogger;

    private int _missed;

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
                ShowMissed(0);
            })
            .AddTo(this);
        // Only messages of the Viewer type count, and only while the comments are hidden.
        _chat
            .OnAddComment.Where(message => !_comments.TakesTouches && message.ContentType == ChatContentType.Viewer)
            .Subscribe(_ => ShowMissed(_missed + 1))
            .AddTo(this);
    }

    private void Show(bool isShown)
    {
        // Both are set together: with the alpha alone, invisible comments would still catch
        // touches, and the watch wouldn't notice the change.
        _comments.Alpha = isShown ? 1 : 0;
        _comments.TakesTouches = isShown;
        // Set before logging, so that the new state is in place when the event is logged.
        _eventLogger.Environment.SetValue(EventEnvironmentValues.CommentOn, isShown ? "1" : "0");
        _eventLogger.Log(EventLogs.CommentDisplayButton);
    }

    private void ShowMissed(int count)
    {
        _missed = count;
        _missedComments.Active = count > 0;
        _missedCount.Text = Localizer.FormatBadge(count);
    }
}
