using Tesmira.Features;

namespace Tesmira.Desktop;

/// <summary>Asks before the front page starts a live that anybody may join, since such a live goes on air without a preparation page.</summary>
internal sealed class CollabQuestion : HostScreen
{
    [Authored]
    private readonly Button _okButton;

    public override IEnumerable<FrontPageEntry> Entries => [new("HostCollab", "Icons/group_fill", Label.HostEntryCollab, Order: 30, Show)];

    public override void Install() =>
        On(
            _okButton,
            () =>
            {
                Hide();
                Host.Launch("DirectRandomCollabLive");
            }
        );
}
