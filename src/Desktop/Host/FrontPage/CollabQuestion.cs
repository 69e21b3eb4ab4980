using Tesmira.Features;

namespace Tesmira.Desktop;

/// <summary>The front page's way to a live that anybody may join. It goes on air without a preparation, so the user is asked first.</summary>
internal sealed class CollabQuestion : HostScreen
{
    [Authored]
    private readonly Button _okButton;

    public override IEnumerable<FrontPageEntry> Entries => [new("HostCollab", "Icons/group_fill", Label.HostEntryCollab, 30, Show)];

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
