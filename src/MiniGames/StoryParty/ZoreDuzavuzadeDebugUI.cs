namespace Tesmira.MiniGames.ZoreDuzavuzade;

/// <summary>For developers: the buttons of each player of the story party.</summary>
public sealed class ZoreDuzavuzadeDebugUI : DebugPanel
{
    private const int MaxPlayers = 4;

    [Inject]
    private readonly Container _container;

    protected override void Build()
    {
        Title.Text = Text("show_story_party_debug_window");
        for (var index = 0; index < MaxPlayers; index++)
            _container.Add<ZoreDuzavuzadePlayerDebug>(Content.AddColumn($"Player{index}")).UpdateStatus(index, new());
    }
}
