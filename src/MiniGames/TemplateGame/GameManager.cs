namespace Tesmira.MiniGames.TemplateGame;

public sealed class GameInstaller : MiniGameInstaller<GameManager>;

/// <summary>A template for new games. It also shows how a game brings its own avatars, in place of the stage's.</summary>
public sealed class GameManager(MultiGameAvatarService avatars, CollabHelperService collabHelperService, AvatarEmoteService emotes)
    : PartyManager<GameRules>
{
    /// <summary>From the middle outwards.</summary>
    private static readonly (float X, float Z, float Angle)[] Positions =
    [
        (-0.15f, -0.15f, 175),
        (0.15f, -0.15f, -175),
        (-0.43f, -0.13f, 170),
        (0.43f, -0.13f, -170),
    ];

    protected override string StagePrefabPath => "Prefabs/TemplateGameStage.prefab";

    public override void Release()
    {
        base.Release();
        emotes.IsActive.Value = true;
        collabHelperService.IsActive.Value = true;
        avatars.Clear();
    }

    protected override void LineUp(CollabHelper collabHelper) { }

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
        avatars.UpdateStatus(players.Take(Positions.Length).Select(static id => new CollabUser { PumloId = id }));
        foreach (var (avatar, position) in avatars.Avatars.CurrentValue.Zip(Positions))
        {
            avatar.SetPosition(position.X, 0, position.Z);
            avatar.SetAngle(0, position.Angle, 0);
        }
    }
}
