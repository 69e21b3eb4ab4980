namespace Tesmira.LocalServers;

/// <summary>Programs know these states by their numbers.</summary>
internal enum GuestState
{
    Applied = 1,
    Joined = 2,
    Left = 3,
}

/// <param name="Turn">Grows each time somebody asks to join or joins.</param>
/// <param name="IsForced">Brought by a developer; such a guest stays without a program.</param>
internal sealed record Guest(long Turn, string User, GuestState State, bool IsForced);

/// <summary>The guests of each live: those on stage, those who have asked to join, and those who have left.</summary>
[Schema(
    "lives-3",
    """
        CREATE TABLE guests (
            turn INTEGER PRIMARY KEY AUTOINCREMENT, live INTEGER NOT NULL REFERENCES lives (id), user TEXT NOT NULL REFERENCES users (id),
            state INTEGER NOT NULL, forced INTEGER NOT NULL, UNIQUE (live, user)) STRICT
        """
)]
internal sealed class Guests(Database database)
{
    /// <summary>Places for avatars beside the owner. A live with more guests shows everybody as an icon.</summary>
    private const int PlacesOnStage = 3;

    /// <summary>Raised with the live and the user when somebody leaves the stage, or their request to join ends.</summary>
    public event Action<int, string>? Left;

    /// <summary>Raised with the live and the user when somebody has come on stage.</summary>
    public event Action<int, string>? JoinedStage;

    /// <summary>Raised with the live and the user when somebody who was on stage has left it.</summary>
    public event Action<int, string>? LeftStage;

    /// <summary>In the order in which they joined, or asked to.</summary>
    public IReadOnlyList<Guest> Of(int live) =>
        database.Read(connection =>
            connection.Select(
                "SELECT turn, user, state, forced FROM guests WHERE live = ?1 ORDER BY turn",
                row => new Guest(row.GetInt64(0), row.GetString(1), (GuestState)row.GetInt32(2), row.GetBoolean(3)),
                live
            )
        );

    public GuestState? StateOf(int live, string user) => Of(live).FirstOrDefault(guest => guest.User == user)?.State;

    public bool HasRoom(Live live) => Of(live.Id).Count(guest => guest.State == GuestState.Joined) < live.Rules.GuestsLimit;

    /// <summary>Adds a request to join. Changes nothing for users who have asked already, or are on stage.</summary>
    public void Apply(Live live, string user, bool isForced = false) =>
        database.Write(_ =>
        {
            if (StateOf(live.Id, user) is null or GuestState.Left)
                Set(live.Id, user, GuestState.Applied, isForced);
        });

    /// <summary>False when the stage is full.</summary>
    public bool TryJoin(Live live, string user, bool isForced = false)
    {
        var (wasOnStage, isOnStage) = database.Write(_ =>
        {
            if (StateOf(live.Id, user) == GuestState.Joined)
                return (true, true);
            var hasRoom = HasRoom(live);
            if (hasRoom)
                Set(live.Id, user, GuestState.Joined, isForced);
            return (false, hasRoom);
        });
        if (isOnStage && !wasOnStage)
            JoinedStage?.Invoke(live.Id, user);
        return isOnStage;
    }

    /// <summary>Removes somebody from the stage, or cancels their request.</summary>
    public void Remove(int live, string user)
    {
        var wasOnStage = database.Write(connection =>
        {
            var state = StateOf(live, user);
            connection.Execute("UPDATE guests SET state = ?3 WHERE live = ?1 AND user = ?2", live, user, (int)GuestState.Left);
            return state == GuestState.Joined;
        });
        Left?.Invoke(live, user);
        if (wasOnStage)
            LeftStage?.Invoke(live, user);
    }

    /// <summary>
    /// Applies a new limit. Guests stay as long as the stage has places for them; otherwise the last ones leave. With a limit of 0 all leave, and the
    /// requests to join are removed.
    /// </summary>
    public void ApplyLimit(Live live)
    {
        var limit = live.Rules.GuestsLimit;
        var places = limit == 0 ? 0 : Math.Max(limit, PlacesOnStage);
        foreach (
            var guest in Of(live.Id)
                .Where(guest => guest.State == GuestState.Joined || (limit == 0 && guest.State == GuestState.Applied))
                .Skip(places)
        )
            Remove(live.Id, guest.User);
    }

    private void Set(int live, string user, GuestState state, bool isForced = false) =>
        database.Write(connection =>
            connection.Execute("INSERT OR REPLACE INTO guests (live, user, state, forced) VALUES (?1, ?2, ?3, ?4)", live, user, (int)state, isForced)
        );
}
