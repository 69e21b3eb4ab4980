using Tesmira.Features;

namespace Tesmira.Desktop;

/// <summary>Asks before the front page starts a live that goes on air without a preparation page: one that anybody may join, or a game.</summary>
internal sealed class DirectLiveQuestion : HostScreen
{
    [Authored]
    private readonly TextGraphic _text;

    [Authored]
    private readonly TextGraphic _subText;

    [Authored]
    private readonly Button _okButton;

    private Action _start = static () => { };

    public override IEnumerable<FrontPageEntry> Entries => [new("HostCollab", "Icons/group_fill", Label.HostEntryCollab, Order: 30, AskForCollab)];

    public override void Install() =>
        On(
            _okButton,
            () =>
            {
                Hide();
                _start();
            }
        );

    public void Ask(string question, string subject, Action start)
    {
        _text.Text = question;
        _subText.Text = subject;
        _start = start;
        Show();
    }

    private void AskForCollab() =>
        Ask(
            Localizer.GetString(Label.HostCollabQuestion),
            Localizer.GetString(Label.HostCollabReason),
            static () => Host.Launch("DirectRandomCollabLive")
        );
}
