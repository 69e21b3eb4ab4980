using System.Numerics;

namespace Tesmira.LocalServers;

/// <summary>A member of a match, connected or not, and the events that they have not acknowledged yet.</summary>
internal sealed class Seat(User user, int season, FishingRules rules)
{
    private readonly List<(MatchEvent Event, double GiveUpAt)> _pending = [];
    private double _resendAt;

    public User User => user;
    public string Id => user.Id;

    /// <summary>The season in which they came aboard.</summary>
    public int Season => season;
    public IPlayerLink? Link { get; private set; }
    public MatchTotals Totals { get; } = new();

    /// <summary>The fish that nibbles at their float or is on their line.</summary>
    public Shadow? Held { get; set; }

    /// <summary>Where their float lies; null while it is out of the water.</summary>
    public Vector2? Float { get; set; }
    public double NextLureAt { get; set; }

    public void Send(string key, object? value) => Link?.Send(new GameMessage(key, value));

    /// <summary>What they missed is sent with the next <see cref="Resend"/>.</summary>
    public void Connect(IPlayerLink link, double now)
    {
        Link = link;
        _resendAt = now;
        for (var i = 0; i < _pending.Count; i++)
            _pending[i] = (_pending[i].Event, now + rules.EventTime);
    }

    public void Disconnect()
    {
        Link?.Close();
        Link = null;
        Float = null;
        _pending.RemoveAll(entry => IsOthersCatch(entry.Event));
    }

    /// <summary>A player who is away gets their own results and the latest phase when they return, but not what others caught.</summary>
    public void Post(MatchEvent matchEvent, double now)
    {
        if (Link is null && IsOthersCatch(matchEvent))
            return;
        _pending.Add((matchEvent, now + rules.EventTime));
        _resendAt = now;
        Resend(now);
    }

    public void ForgetMissedPhases()
    {
        // Without its end, a celebrated catch would keep them from casting.
        if (Link is null)
            _pending.RemoveAll(entry => entry.Event.EventType is not (MatchEventType.FishCatch or MatchEventType.CelebrationEnd));
    }

    public bool Acknowledge(int eventId) => _pending.RemoveAll(entry => entry.Event.EventId == eventId) > 0;

    /// <summary>Nobody waits for a player who is away.</summary>
    public bool IsPlaying(MatchEvent matchEvent) => Link is not null && _pending.Exists(entry => entry.Event.EventId == matchEvent.EventId);

    public void Resend(double now)
    {
        if (Link is null || now < _resendAt || _pending.Count == 0)
            return;
        _resendAt = now + rules.ResendTime;
        _pending.RemoveAll(entry => now >= entry.GiveUpAt);
        if (_pending.Count > 0)
            Send("event_list", _pending.ConvertAll(entry => entry.Event));
    }

    private bool IsOthersCatch(MatchEvent matchEvent) => matchEvent.Payload is CatchResult result && !result.HasResultOf(Id);
}
