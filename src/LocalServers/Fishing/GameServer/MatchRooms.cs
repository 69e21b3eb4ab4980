using System.Collections.Concurrent;
using System.Security.Cryptography;

namespace Tesmira.LocalServers;

internal sealed record Ticket(int Live, string Host, string User, bool IsDebug, CancellationToken LiveEnded);

/// <summary>The running matches, one for each host at most, and the tokens that let their members in.</summary>
internal sealed class MatchRooms(
    FishingTables tables,
    StoredAnglers anglers,
    Maintenances maintenances,
    Lives lives,
    Guests guests,
    Users users,
    Chance chance,
    TimeProvider clock
)
{
    private const int MaxPlayers = 4;
    private const double MaxEmptySeconds = 600;
    private readonly ConcurrentDictionary<string, MatchRoom> _byHost = [];
    private readonly ConcurrentDictionary<string, Ticket> _tickets = [];
    private readonly Lock _openingLock = new();

    /// <summary>Ends the host's earlier match first, so that the new one continues from its gauge.</summary>
    public MatchRoom Open(string id, Live live, SpotRow spot, IReadOnlyList<User> members)
    {
        lock (_openingLock)
        {
            if (FindByHost(live.Owner) is { } earlier)
                Close(earlier);
            var match = new FishingMatch(tables, anglers, clock, chance.Next("fishing"), spot, live.Owner, members);
            var room = new MatchRoom(id, live.Id, match, lives.EndOf(live.Id));
            _byHost[live.Owner] = room;
            return room;
        }
    }

    /// <summary>Creates both matches before it registers either, so that neither side is played alone.</summary>
    public void OpenBattle(Battle battle, IReadOnlyList<MatchingUnit> units)
    {
        var sharedLock = new Lock();
        lock (_openingLock)
        {
            var sides = battle.Teams.Zip(
                units,
                (team, unit) =>
                {
                    if (FindByHost(unit.Live.Owner) is { } earlier)
                        Close(earlier);
                    var match = new FishingMatch(
                        tables,
                        anglers,
                        clock,
                        chance.Next("fishing"),
                        tables.Spots[0],
                        unit.Live.Owner,
                        unit.Members,
                        team
                    );
                    return new MatchRoom(unit.Id, unit.Live.Id, match, lives.EndOf(unit.Live.Id), sharedLock);
                }
            );
            foreach (var room in sides.ToList())
                _byHost[room.Host] = room;
        }
    }

    /// <summary>Members who aren't on stage are left out, not refused: a guest may leave at the very moment of the start.</summary>
    public List<User> MembersOnStage(int live, string host, List<string>? userIds)
    {
        var onStage = guests.Of(live).Where(guest => guest.State == GuestState.Joined).Select(guest => guest.User).Append(host);
        return [.. (userIds ?? []).Prepend(host).Intersect(onStage).Take(MaxPlayers).Select(user => users.Find(user)!)];
    }

    public MatchRoom? FindByHost(string host) => _byHost.GetValueOrDefault(host);

    /// <summary>Programs choose the ids, so these are only unique within a live.</summary>
    public MatchRoom? Find(int live, string id) =>
        lives.Find(live) is { } found && FindByHost(found.Owner) is { } room && room.Live == live && room.Id == id ? room : null;

    public bool IsOnStage(int live, string host, string user) => user == host || guests.StateOf(live, user) == GuestState.Joined;

    /// <summary>Returns the same token as long as the live lasts.</summary>
    public string TokenFor(Live live, User user)
    {
        foreach (var (stale, _) in _tickets.Where(ticket => ticket.Value.LiveEnded.IsCancellationRequested))
            _tickets.TryRemove(stale, out _);
        var newTicket = new Ticket(live.Id, live.Owner, user.Id, user.IsDebug, lives.EndOf(live.Id));
        var token = _tickets.FirstOrDefault(ticket => ticket.Value == newTicket).Key ?? RandomNumberGenerator.GetHexString(64, lowercase: true);
        _tickets[token] = newTicket;
        return token;
    }

    /// <summary>Null unless the token is this user's, and they are still on the live's stage.</summary>
    public Ticket? Admit(string token, string user) =>
        _tickets.TryGetValue(token, out var ticket)
        && ticket.User == user
        && !ticket.LiveEnded.IsCancellationRequested
        && IsOnStage(ticket.Live, ticket.Host, user)
            ? ticket
            : null;

    public void Close(MatchRoom room)
    {
        _byHost.TryRemove(KeyValuePair.Create(room.Host, room));
        room.Use(match => match.End());
    }

    /// <summary>Advances every match, and closes those that are over. A fault in one does not stop the others.</summary>
    public void Tick(Action<Exception> report)
    {
        foreach (var (_, room) in _byHost)
        {
            try
            {
                if (!room.Use(match => Tick(room, match)))
                    Close(room);
            }
            catch (Exception error)
            {
                report(error);
            }
        }
    }

    private bool Tick(MatchRoom room, FishingMatch match)
    {
        // Read again for each match: one that was opened just after a maintenance must not be closed by it. But only once for each, so that everybody
        // whose match is closed has been told why.
        var isClosed = maintenances.IsOn;
        var hasLiveEnded = room.HasLiveEnded;
        if (isClosed)
            match.Broadcast("error", maintenances.Announce(FishingError.Maintenance()));
        else if (hasLiveEnded)
            match.Broadcast("signal", new { signal = "quit" });
        else
            match.Tick();
        return !isClosed && !hasLiveEnded && !match.IsOver && match.EmptySeconds < MaxEmptySeconds;
    }
}
