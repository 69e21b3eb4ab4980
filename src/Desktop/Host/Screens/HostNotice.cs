/*
 * Waits until a notice is queued and the screen is closed, then dequeues one and shows it until
 * the read button hides it.
 */
namespace Tesmira.Desktop;

/// <summary>Shows the host's notices one after the other.</summary>
internal sealed class HostNotice : HostScreen
{
    [Authored]
    private readonly TextGraphic _noticeText;

    [Authored]
    private readonly TextGraphic _noticeDetails;

    [Authored]
    private readonly Button _readButton;

    public override void Install()
    {
        On(_readButton, Hide);
        // Without the check that the screen is closed, a later notice would replace an unread one.
        App.Frame.Watch(() => Host.Notices.Count > 0 && !Owner.Active).Where(static isDue => isDue).Subscribe(_ => ShowNext()).AddTo(this);
    }

    private void ShowNext()
    {
        var (text, details) = Host.Notices.Dequeue();
        _noticeText.Text = text;
        _noticeDetails.Text = details;
        _noticeDetails.Owner.Active = details != "";
        Show();
    }
}
