using Tesmira.LocalServers;

namespace Tesmira.MiniGames;

/// <summary>
/// A live in which several devices play one game. The first user owns the live.
/// </summary>
internal sealed class TestLive<TGame> : IDisposable
    where TGame : IPartyGame
{
    private readonly TestApp _app = TestApp.Start(AppSetup.MakeOptions());
    private readonly Dictionary<string, (TGame Game, RelayConnection Line)> _devices = [];
    private readonly Func<Party, TGame> _create;
    private GameRelay _relay;

    public TestLive(Func<Party, TGame> create, params string[] onStage)
    {
        _create = create;
        _relay = new GameRelay(onStage[0], TimeProvider.System);
        OnStage = new(onStage);
        foreach (var user in onStage)
            Join(user);
    }

    public ReactiveProperty<IReadOnlyList<string>> OnStage { get; }
    public TGame Owner => this[OnStage.Value[0]];
    public IEnumerable<TGame> All => _devices.Values.Select(device => device.Game);
    public TGame this[string user] => _devices[user].Game;

    /// <summary>Starts a user's program; one who is not on stage watches.</summary>
    public TGame Join(string user)
    {
        var line = new RelayConnection(user, () => _relay);
        var client = new MultiGameClientService(line);
        var game = _create(new Party(user, OnStage.Value[0], OnStage, client, new MatchManager(client)));
        _devices[user] = (game, line);
        game.Connect("");
        Deliver();
        return game;
    }

    /// <summary>The user's program dies without a word.</summary>
    public void Kill(string user)
    {
        Disconnect(user);
        this[user].Dispose();
        _devices.Remove(user);
    }

    public void Restart(string user)
    {
        Kill(user);
        Join(user);
    }

    /// <summary>The user's program runs on without a connection, until <see cref="Reconnect"/>.</summary>
    public void Disconnect(string user)
    {
        _devices[user].Line.Close();
        Deliver();
    }

    public void Reconnect(string user)
    {
        _devices[user].Line.Connect();
        Deliver();
    }

    public void RestartRelay()
    {
        _relay = new GameRelay(OnStage.Value[0], TimeProvider.System);
        foreach (var user in _devices.Keys)
            Reconnect(user);
    }

    /// <summary>Does something on a user's device, and lets the messages arrive.</summary>
    public void As(string user, Action<TGame> act)
    {
        act(this[user]);
        Deliver();
    }

    /// <summary>Sends what no honest device would.</summary>
    public void Forge(string user, object payload, GameMessageType type = GameMessageType.Command) =>
        As(user, game => game.Party.Client.SendGameMessage(type, payload));

    public void Seconds(float seconds)
    {
        _app.Seconds(seconds);
        Deliver();
    }

    /// <summary>Steps until the owner is in a phase; fails when that takes longer.</summary>
    public void Until(int phase, float withinSeconds = 15)
    {
        var end = App.Time.Now + withinSeconds;
        while (Owner.Phase != phase && App.Time.Now < end)
            _app.Frames();
        Deliver();
        Assert.Equal(phase, Owner.Phase);
    }

    public void Dispose() => _app.Dispose();

    private void Deliver() => _app.Frames(3);
}
