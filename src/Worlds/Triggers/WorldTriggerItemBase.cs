namespace Tesmira.Worlds;

/// <summary>An area that is notified when a player enters or leaves, a frame later. Both within one frame cancel each other out.</summary>
public abstract class WorldTriggerItemBase : Component
{
    private readonly Dictionary<int, EventCache> _byMemberId = [];

    /// <summary>While a player is monitored, ignores the contacts of players who stay inside.</summary>
    [Authored]
    private readonly bool _isCheckMonitorPlayerStay;

    private bool _isScheduled;

    public bool IsMonitorPlayerStay { get; set; }
    public WorldPlayer? MonitorWorldPlayer { get; set; }

    public void TriggerEvent(bool isEnter, WorldPlayer worldPlayer)
    {
        if (worldPlayer.Member is not { MemberId: var memberId })
            return;
        if (_byMemberId.TryGetValue(memberId, out var known) && known.CurrentIsEnter == isEnter)
            return;
        _byMemberId[memberId] = new(worldPlayer, known.PrevIsEnter, isEnter);
        if (!_isScheduled)
            EvaluateNextFrameAsync().Forget();
    }

    /// <param name="player">Has been inside all the time.</param>
    public void EnterAgain(WorldPlayer player) => Deliver(true, player);

    protected virtual void OnTriggerEntered(WorldPlayer player) { }

    /// <param name="player">May be destroyed already; it still knows its member.</param>
    protected virtual void OnTriggerExited(WorldPlayer player) { }

    protected override void OnContact(in Contact contact)
    {
        if (
            contact.Phase == ContactPhase.Lasts
            && contact.IsTrigger
            && !(_isCheckMonitorPlayerStay && IsMonitorPlayerStay)
            && contact.Other.Owner.Get<WorldPlayer>() is { } player
        )
            TriggerEvent(true, player);
    }

    /// <summary>Reports that all players have left, because the physics don't do so for an area that is switched off, as after a warp.</summary>
    protected override void OnDisable()
    {
        foreach (var inside in _byMemberId.Values.ToArray())
            TriggerEvent(false, inside.TriggerPlayer);
    }

    private async Task EvaluateNextFrameAsync()
    {
        _isScheduled = true;
        await App.Frame.Next(Lifetime);
        _isScheduled = false;
        foreach (var memberId in _byMemberId.Keys.ToArray())
        {
            var (player, wasInside, isEnter) = _byMemberId[memberId];
            var isInside = isEnter && player != null;
            if (isInside)
                _byMemberId[memberId] = new(player!, true, true);
            else
                _byMemberId.Remove(memberId);
            if (isInside != wasInside)
                Deliver(isInside, player!);
        }
    }

    private void Deliver(bool isEnter, WorldPlayer player)
    {
        try
        {
            if (isEnter)
                OnTriggerEntered(player);
            else
                OnTriggerExited(player);
        }
        catch (Exception error)
        {
            App.Log.Error(error, this);
        }
    }

    /// <param name="PrevIsEnter">What was delivered last.</param>
    private readonly record struct EventCache(WorldPlayer TriggerPlayer, bool PrevIsEnter, bool CurrentIsEnter);
}
