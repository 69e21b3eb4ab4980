/*
 * Loads the yard template and gives tests players that can be placed and walked on its physics
 * steps. Players are moved by calling their walk method in each fixed step while the clock runs,
 * so a test states a velocity and a time and gets a position.
 */
namespace Tesmira.Worlds;

/// <summary>A small stage with real players, who have no avatars.</summary>
internal sealed class TestYard : IDisposable
{
    private int _lastMemberId;

    /// <summary>
    /// The app's initialiser has run by now, which loading the template relies on.
    /// </summary>
    public TestYard() => Root = Engine.App.Assets.Load<ObjectTemplate>("Yard")!.Create();

    /// <summary>With this project's files.</summary>
    public static AppOptions Options =>
        AppSetup.MakeOptions(typeof(WorldPlayer).Assembly, typeof(TransitionBase).Assembly) with
        {
            AssetRoots = [Path.Combine(AppContext.BaseDirectory, "Files")],
        };

    public TestApp App { get; } = TestApp.Start(Options);

    public SceneObject Root { get; }

    /// <summary>
    /// The short stand at zero velocity lets the player settle on the ground before the test
    /// begins. Ids count up from 1.
    /// </summary>
    public WorldPlayer PlayerAt(float x)
    {
        var player = Engine.App.Assets.Load<ObjectTemplate>("Player")!.Create().Require<WorldPlayer>();
        player.SetupWorldPlayer(new("user", ++_lastMemberId, WorldMatchMemberRole.Visitor), isMyAvatar: false);
        player.Owner.Position = new(x, 0, 0);
        Walk(player, Vector2.Zero, 0.2f);
        return player;
    }

    /// <summary>Returns where the player has got to.</summary>
    public Vector3 Walk(WorldPlayer player, Vector2 velocity, float seconds)
    {
        // The subscription ends with the method, so no velocity is applied between two walks. The
        // vector's second part moves along world Z.
        using var walking = player.Owner.Each(Stage.Fixed).Subscribe(_ => player.Walk(velocity));
        App.Seconds(seconds);
        return player.Owner.Position;
    }

    public void Dispose() => App.Dispose();
}
