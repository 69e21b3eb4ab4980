namespace Tesmira.MiniGames.TemplateGame;

public sealed class GameInstaller : MiniGameInstaller<GameManager>;

/// <summary>A template for new games. It also shows how a game brings its own avatars, in place of the stage's.</summary>
public sealed class GameManager(MultiGameAvatarService avatars, CollabHelperService collabHelperService, AvatarEmoteService emotes)
    : PartyManager<GameRules>
{
    /// <summary>Where the stage's own avatars stand.</summary>
    private const float StageZ = 1.4f;

    protected override string StagePrefabPath => "Prefabs/TemplateGameStage.prefab";

    public override void Release()
    {
        base.Release();
        emotes.IsActive.Value = true;
        collabHelperService.IsActive.Value = true;
        avatars.Clear();
    }

    protected override void LineUp(CollabHelper collabHelper, int players) => LineUp();

    protected override Task<GameRules> CreateGameAsync(Party party, Roster roster)
    {
        // If the game has already been released, nothing would switch these two back on.
        Lifetime.ThrowIfCancellationRequested();
        emotes.IsActive.Value = false;
        collabHelperService.IsActive.Value = false;
        party.Players.Subscribe(Place).RegisterTo(Lifetime);
        return Task.FromResult(new GameRules(party));
    }

    private void Place(IReadOnlyList<string> players)
    {
        avatars.UpdateStatus(players.Take(MultiGameUtil.MaxMemberNum).Select(static id => new CollabUser { PumloId = id }));
        LineUp();
    }

    /// <summary>As in all party games. Unlike the stage, which faces the camera, the scene is not turned.</summary>
    private void LineUp()
    {
        var players = avatars.Avatars.CurrentValue;
        var positions = PartyLineUp.PositionsFor(players.Count);
        foreach (var (index, avatar) in players.Index())
        {
            avatar.SetPosition(-positions[index].X, 0, StageZ - positions[index].Z);
            avatar.SetAngle(0, 180 + PartyLineUp.Angles[index].Y, 0);
        }
    }
}
