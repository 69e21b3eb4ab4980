namespace Tesmira.Worlds;

/// <summary>An area that runs actions when players enter or leave it.</summary>
public abstract class WorldTriggerDispatcherBase : WorldTriggerItemBase
{
    [Authored]
    private protected readonly WorldActionTriggerPlayerRestriction _triggerPlayerRestriction = new();

    [Authored]
    private protected readonly WorldAssignableBoolProperty _outIsEnter = new();

    [Authored]
    private protected readonly WorldAssignablePlayerProperty _outTriggerPlayer = new();

    [Authored]
    private readonly WorldActionPlayerRole _restriction = WorldActionPlayerRole.All;

    [Authored]
    public string Memo { get; set; } = "";

    [Inject]
    protected WorldActionContext ActionContext { get; private set; }

    protected WorldActionDispatcherCore Core { get; private set; } = null!;

    protected override void OnCreate() => Core = new(this, ActionContext, _restriction);
}

public sealed class WorldTriggerDispatcher : WorldTriggerDispatcherBase
{
    [Authored]
    private readonly WorldAction? _enterAction;

    [Authored]
    private readonly WorldAction? _exitAction;

    protected override void OnTriggerEntered(WorldPlayer player) =>
        Core.Dispatch(_enterAction, _triggerPlayerRestriction, (_outTriggerPlayer, player), (_outIsEnter, true));

    protected override void OnTriggerExited(WorldPlayer player) =>
        Core.Dispatch(_exitAction, _triggerPlayerRestriction, (_outTriggerPlayer, player), (_outIsEnter, false));
}

/// <summary>Runs its chain when the user's player first stops in it. Whoever walks through, or is led on, only passes.</summary>
public sealed class WorldStopDispatcher : WorldTriggerDispatcherBase
{
    /// <summary>Shorter pauses belong to the way: around a corner, for example.</summary>
    private const float SecondsToStop = 0.5f;

    [Authored]
    private readonly WorldAction? _action;

    /// <summary>The user's, from entering until they have stopped.</summary>
    private WorldPlayer? _passing;
    private float _secondsStill;

    protected override void OnTriggerEntered(WorldPlayer player)
    {
        if (!player.IsMyAvatar)
            return;
        _passing = player;
        _secondsStill = 0;
    }

    protected override void OnTriggerExited(WorldPlayer player)
    {
        if (player == _passing)
            _passing = null;
    }

    protected override void OnUpdate()
    {
        if (_passing == null)
            return;
        _secondsStill = _passing.IsWalking ? 0 : _secondsStill + App.Time.Delta;
        if (_secondsStill < SecondsToStop)
            return;
        Core.Dispatch(_action, _triggerPlayerRestriction, (_outTriggerPlayer, _passing), (_outIsEnter, true));
        _passing = null;
    }
}

/// <summary>Runs its chain whenever the number of players in it changes, and once at the start on every device.</summary>
public sealed class WorldCountPlayerTriggerDispatcher : WorldTriggerDispatcherBase
{
    /// <summary>The counted players. A player who leaves may no longer pass the restriction: destroyed, or in another role.</summary>
    private readonly HashSet<WorldPlayer> _staying = [];

    [Authored]
    private readonly WorldAction? _action;

    [Authored]
    private readonly WorldAssignableIntProperty _outStayCount = new();

    protected override void OnCreate()
    {
        base.OnCreate();
        Dispatch(null, force: true);
    }

    protected override void OnTriggerEntered(WorldPlayer player)
    {
        if (_triggerPlayerRestriction.IsAllowed(ActionContext.FindMyPlayer(), player) && _staying.Add(player))
            Dispatch(player);
    }

    protected override void OnTriggerExited(WorldPlayer player)
    {
        if (_staying.Remove(player))
            Dispatch(player);
    }

    private void Dispatch(WorldPlayer? player, bool force = false)
    {
        if (!force && !Core.IsAllowed.CurrentValue)
            return;
        using var scope = ActionContext.CreateScope();
        _outIsEnter.SetValueIfAssignable(scope.Context, _staying.Count > 0);
        _outStayCount.SetValueIfAssignable(scope.Context, _staying.Count);
        _outTriggerPlayer.SetValueIfAssignable(scope.Context, player);
        Core.Dispatch(_action, scope.Context, force);
    }
}
