/*
 * Turns player events into dispatches that hand the player and a flag to the chain. The shared
 * Dispatch drops a missing player and leaves the role and trigger checks to Core. The spawn
 * dispatcher listens to joins and departures. The ridable one follows the item's rider and, nested
 * in that, the motion state of whoever is riding.
 */
namespace Tesmira.Worlds;

/// <summary>Runs actions when players do something.</summary>
public abstract class WorldPlayerDispatcher : WorldActionDispatcher
{
    [Authored]
    private readonly WorldActionTriggerPlayerRestriction _triggerPlayerRestriction = new();

    [Authored]
    private readonly WorldAssignablePlayerProperty _outTriggerPlayer = new();

    protected void Dispatch(WorldAction? action, WorldPlayer? player, WorldAssignableBoolProperty outFlag, bool flag)
    {
        // Lets OnRiderChanged pass the old and the new rider unchecked: an empty seat is null and
        // runs nothing.
        if (player != null)
            Core.Dispatch(action, _triggerPlayerRestriction, (_outTriggerPlayer, player), (outFlag, flag));
    }
}

/// <summary>Runs actions for every avatar that is present or joins, and for every one that is about to leave.</summary>
public sealed class WorldPlayerSpawnTriggerDispatcher : WorldPlayerDispatcher
{
    [Authored]
    private readonly WorldAction? _spawnAction;

    [Authored]
    private readonly WorldAction? _despawnAction;

    [Authored]
    private readonly WorldAssignableBoolProperty _outIsSpawn = new();

    protected override void OnInitialize()
    {
        // The present players are listed once, here, and come through on subscribing, ahead of
        // later joins.
        ActionContext
            .OnPlayerAdded.Prepend([.. ActionContext.GetCurrentPlayers()])
            .Subscribe(player => Dispatch(_spawnAction, player, _outIsSpawn, true))
            .AddTo(this);
        ActionContext.OnBeforePlayerRemoved.Subscribe(player => Dispatch(_despawnAction, player, _outIsSpawn, false)).AddTo(this);
    }
}

/// <summary>Runs actions when a player gets on an item, is seated, is about to leave it, and has left it.</summary>
public sealed class WorldRidableItemTriggerDispatcher : WorldPlayerDispatcher
{
    private readonly SerialDisposable _monitoring = new();

    [Authored]
    private readonly WorldRidableItem? _ridableItem;

    [Authored]
    private readonly WorldAction? _rideAction;

    [Authored]
    private readonly WorldAction? _loopAction;

    [Authored]
    private readonly WorldAction? _willGetOffAction;

    [Authored]
    private readonly WorldAction? _getOffAction;

    [Authored]
    private readonly WorldAssignableBoolProperty _outIsRide = new();

    private WorldPlayer? _rider;

    protected override void OnInitialize()
    {
        _monitoring.AddTo(this);
        if (_ridableItem != null)
            _ridableItem.Rider.Subscribe(OnRiderChanged).AddTo(this);
    }

    private void OnRiderChanged(WorldPlayer? rider)
    {
        var previous = _rider;
        _rider = rider;
        // Ends the old rider's subscription before the dispatches. Otherwise a late motion change
        // would reach OnMotionChanged, which would report it for the new rider.
        _monitoring.Disposable = null;
        // When A is replaced by B, this reports A with false and the next line B with true. When A
        // just leaves, only this one runs.
        Dispatch(_getOffAction, previous, _outIsRide, false);
        Dispatch(_rideAction, rider, _outIsRide, true);
        // Comes after the ride action, so that motion actions follow it. Without a rider or a
        // controller nothing is monitored.
        _monitoring.Disposable = rider?.GetFeature<WorldAvatarRidableController>()?.CurrentRidableMotionState.Subscribe(OnMotionChanged);
    }

    private void OnMotionChanged(WorldRidableMotionState state)
    {
        // The flag is true in both cases, as the rider is still on the item while the exit
        // animation plays.
        if (state is WorldRidableMotionState.Loop or WorldRidableMotionState.WaitExitAnimationFinish)
            Dispatch(state == WorldRidableMotionState.Loop ? _loopAction : _willGetOffAction, _rider, _outIsRide, true);
    }
}
