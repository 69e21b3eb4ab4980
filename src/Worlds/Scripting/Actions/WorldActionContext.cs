using System.Runtime.CompilerServices;

namespace Tesmira.Worlds;

/// <summary>Shared by all scripts of a world: its players, the scopes of parameters, and a budget of calls that stops runaway chains.</summary>
public sealed class WorldActionContext : IDisposable
{
    /// <summary>The budget of calls in one frame. Calls beyond it are refused without an error.</summary>
    public const int MaximumCallCount = 5000;

    public const int HardLimitCallCount = 10000;

    private readonly WorldActionVariableContext _variableContext;
    private readonly List<WorldPlayer> _players = [];
    private readonly ReactiveProperty<WorldPlayer?> _me = new();
    private readonly Subject<WorldPlayer> _onPlayerAdded = new();
    private readonly Subject<WorldPlayer> _onBeforePlayerRemoved = new();
    private readonly IDisposable _subscriptions;
    private int _methodCallCount;
    private int _currentFrameCount;

    public WorldActionContext(WorldAvatarManager avatarManager)
        : this(
            avatarManager.PresentAndAddedAvatars.Select(static avatar => avatar.WorldPlayer),
            avatarManager.OnBeforeAvatarRemoved.Select(static avatar => avatar.WorldPlayer)
        ) { }

    internal WorldActionContext(Observable<WorldPlayer> added, Observable<WorldPlayer> leaving)
    {
        _variableContext = new(this);
        _subscriptions = Disposable.Combine(added.Subscribe(Add), leaving.Subscribe(Remove));
    }

    /// <summary>Emits on subscribing, and whenever the user's player joins, leaves or changes role.</summary>
    public Observable<Unit> OnMyPlayerChanged =>
        _me.Select(static me => me?.MemberAsReactiveProperty.AsUnitObservable() ?? Observable.ReturnUnit()).Switch();

    public Observable<WorldPlayer> OnPlayerAdded => _onPlayerAdded;
    public Observable<WorldPlayer> OnBeforePlayerRemoved => _onBeforePlayerRemoved;

    /// <summary>Whether the stack has room for another call. If not, a cycle of nested calls ends as if the budget was spent.</summary>
    internal static bool HasStackLeft => RuntimeHelpers.TryEnsureSufficientExecutionStack();

    public WorldPlayer? FindMyPlayer(bool leavingToo = false) => leavingToo ? _players.Find(static player => player.IsMyAvatar) : _me.Value;

    public IReadOnlyList<WorldPlayer> GetCurrentPlayers() => _players;

    public WorldPlayer? FindPlayer(int memberId)
    {
        foreach (var player in _players)
            if (player.Member?.MemberId == memberId)
                return player;
        return null;
    }

    public bool VerifyMethodCall()
    {
        _methodCallCount++;
        if (_methodCallCount >= HardLimitCallCount)
            throw new WorldActionException("Hard limit exceeded");
        return _methodCallCount < MaximumCallCount && HasStackLeft;
    }

    /// <summary>Opens a scope without parameters; its end restores the outer ones. The first scope of a frame resets the budget.</summary>
    /// <param name="captured">Parameters with which the scope starts instead, and which it then owns.</param>
    public WorldVariableContextScope CreateScope(WorldActionParameterStorage? captured = null)
    {
        if (_currentFrameCount != App.Time.FrameCount)
        {
            _currentFrameCount = App.Time.FrameCount;
            _methodCallCount = 0;
        }
        _variableContext.StartInvoke(captured);
        return new(_variableContext);
    }

    /// <summary>A copy of the running chain's parameters, for an action that runs later.</summary>
    public WorldActionParameterStorage CaptureActionParameter() => _variableContext.Capture();

    public void Dispose() => _subscriptions.Dispose();

    private void Add(WorldPlayer player)
    {
        _players.Add(player);
        if (player.IsMyAvatar)
            _me.Value = player;
        _onPlayerAdded.OnNext(player);
    }

    private void Remove(WorldPlayer player)
    {
        if (ReferenceEquals(_me.Value, player))
            _me.Value = null;
        _onBeforePlayerRemoved.OnNext(player);
        _players.Remove(player);
    }
}
