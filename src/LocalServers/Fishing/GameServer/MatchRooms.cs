using System.Collections.Concurrent;
using System.Security.Cryptography;

namespace Tesmira.LocalServers;

/// <summary>The running matches, one for each host at most, and the tokens that let their members in.</summary>
internal sealed class MatchRooms(
    FishingTables tables,
    StoredAnglers anglers,
    Maintenances maintenances,
    Lives lives,
    Guests guests,
    Chance chance,
    TimeProvider clock
)
{
    private const double MaxDesertedSeconds = 600;
    private readonly ConcurrentDictionary<string, MatchRoom> _byHost = [];
    private readonly ConcurrentDictionary<string, (MatchRoom Room, string User)> _tickets = [];
    private readonly Lock _opening = new();

    /// <summary>Ends the host's earlier match first, so that the new one goes on from its gauge.</summary>
    public MatchRoom Open(string id, Live live, SpotRow spot, IReadOnlyList<User> members)
    {
        lock (_opening)
        {
            if (OfHost(live.Owner) is { } earlier)
                Close(earlier);
            var match = new FishingMatch(tables, anglers, clock, chance.Next("fishing"), spot, live.Owner, members);
            return _byHost[live.Owner] = new MatchRoom(id, live.Id, match, lives.EndOf(live.Id));
        }
    }

    public MatchRoom? OfHost(string host) => _byHost.GetValueOrDefault(host);

    /// <summary>Programs choose the ids, so one means something only within its live.</summary>
    public MatchRoom? Find(int live, string id) =>
        lives.Find(live) is { } found && OfHost(found.Owner) is { } room && room.Live == live && room.Id == id ? room : null;

    public bool IsOnStage(int live, string host, string user) => user == host || guests.StateOf(live, user) == GuestState.Joined;

    /// <summary>It holds for reconnections too, until the match ends.</summary>
    public string TokenFor(MatchRoom room, string user)
    {
        var token = _tickets.FirstOrDefault(ticket => ticket.Value == (room, user)).Key ?? RandomNumberGenerator.GetHexString(64, lowercase: true);
        _tickets[token] = (room, user);
        return token;
    }

    /// <summary>Null unless the token is this user's, and they are still on the live's stage.</summary>
    public MatchRoom? Admit(string token, string user) =>
        _tickets.TryGetValue(token, out var ticket) && ticket.User == user && IsOnStage(ticket.Room.Live, ticket.Room.Host, user)
            ? ticket.Room
            : null;

    public void Close(MatchRoom room)
    {
        _byHost.TryRemove(KeyValuePair.Create(room.Host, room));
        foreach (var (token, _) in _tickets.Where(ticket => ticket.Value.Room == room))
            _tickets.TryRemove(token, out _);
        room.Use(match => match.End());
    }

    /// <summary>Lets time pass in every match, and closes those that are over. A fault in one does not stop the others.</summary>
    public void Tick(Action<Exception> report)
    {
        var isClosed = maintenances.IsOn;
        foreach (var (_, room) in _byHost)
        {
            try
            {
                if (!room.Use(match => Tick(room, match, isClosed)))
                    Close(room);
            }
            catch (Exception error)
            {
                report(error);
            }
        }
    }

    private bool Tick(MatchRoom room, FishingMatch match, bool isClosed)
    {
        if (isClosed)
            match.Broadcast("error", maintenances.Announce(FishingError.Maintenance()));
        else if (room.HasLiveEnded)
            match.Broadcast("signal", new { signal = "quit" });
        else
            match.Tick();
        return !isClosed && !room.HasLiveEnded && !match.IsOver && match.DesertedFor < MaxDesertedSeconds;
    }
}
