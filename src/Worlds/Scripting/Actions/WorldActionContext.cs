using System.Runtime.CompilerServices;

namespace Tesmira.Worlds;

/// <summary>What all scripts of a world share: its players, the scopes of their parameters, and a budget of calls that stops runaway chains.</summary>
public sealed class WorldActionContext : IDisposable
{
    /// <summary>In one frame. From here on calls are refused without a word.</summary>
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

    /// <summary>At once, and whenever my player comes, goes or gets another role.</summary>
    public Observable<Unit> OnMyPlayerChanged =>
        _me.Select(static me => me?.MemberAsReactiveProperty.AsUnitObservable() ?? Observable.ReturnUnit()).Switch();

    public Observable<WorldPlayer> OnPlayerAdded => _onPlayerAdded;
    public Observable<WorldPlayer> OnBeforePlayerRemoved => _onBeforePlayerRemoved;

    /// <summary>A cycle of nested calls must end as at the budget, also on a thread whose stack is too small for all of it.</summary>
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

    /// <summary>A scope begins without parameters, and the outer ones are back after it. The first of a frame renews the budget.</summary>
    /// <param name="captured">Parameters to begin with instead; the scope takes them over.</param>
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

    /// <summary>A copy of the running chain's parameters, for a step that comes later.</summary>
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
