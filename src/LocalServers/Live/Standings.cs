namespace Tesmira.LocalServers;

/// <summary>What somebody's lives have gathered in a span of time.</summary>
/// <param name="Viewers">Counted once for each live that they have watched.</param>
/// <param name="People">Whoever has watched, counted once.</param>
/// <param name="GiftCoins">What the gifts have cost their senders.</param>
internal sealed record Standing(string User, int Lives = 0, int Viewers = 0, int People = 0, int Likes = 0, long GiftCoins = 0)
{
    public long Score => Likes + 10L * Viewers + GiftCoins;
}

/// <param name="Label">The key of a text that says what to do, and may hold the goal.</param>
internal sealed record Mission(int Id, string Label, int Progress, int Goal, int Coins, bool IsClaimed)
{
    public bool CanClaim => Progress >= Goal && !IsClaimed;
}

/// <summary>The score of the day, the ranking of the week and the daily missions. Days begin at midnight UTC, weeks on Monday.</summary>
[Schema(
    "missions-1",
    "CREATE TABLE mission_claims (user TEXT NOT NULL REFERENCES users (id), day TEXT NOT NULL, mission INTEGER NOT NULL, PRIMARY KEY (user, day, mission)) STRICT"
)]
internal sealed class Standings(Database database, Wallet wallet, GiftCatalogue gifts, TimeProvider clock)
{
    public const int MissionGroupId = 1;

    private DateTimeOffset Midnight => new(clock.GetUtcNow().UtcDateTime.Date, TimeSpan.Zero);
    private string Day => Midnight.ToString("O")[..10];

    public Standing Today(string user) => Since(Midnight).FirstOrDefault(standing => standing.User == user) ?? new(user);

    /// <summary>Since Monday, the best first.</summary>
    public IReadOnlyList<Standing> Week() => Since(Midnight.AddDays(-(((int)Midnight.DayOfWeek + 6) % 7)));

    public IReadOnlyList<Mission> MissionsOf(string user)
    {
        var today = Today(user);
        var claimed = database.Read(connection =>
            connection.Select("SELECT mission FROM mission_claims WHERE user = ?1 AND day = ?2", row => row.GetInt32(0), user, Day)
        );
        return
        [
            Make(1, "host_mission_live", today.Lives, 1, 100),
            Make(2, "host_mission_viewers", today.People, 3, 300),
            Make(3, "host_mission_likes", today.Likes, 20, 500),
        ];

        Mission Make(int id, string label, int progress, int goal, int coins) =>
            new(id, label, Math.Min(progress, goal), goal, coins, claimed.Contains(id));
    }

    public void Claim(string user, int missionId) =>
        database.Write(connection =>
        {
            var mission = MissionsOf(user).FirstOrDefault(mission => mission.Id == missionId);
            // This is a retry after a lost response.
            if (mission is { IsClaimed: true })
                return;
            if (mission is not { CanClaim: true })
                throw new RefusedException(ErrorCode.NotUnderstood, "This mission has no reward to take.");
            connection.Execute("INSERT INTO mission_claims VALUES (?1, ?2, ?3)", user, Day, missionId);
            wallet.Receive(user, mission.Coins, "mission");
        });

    /// <summary>For the overlay of a live's owner. In the first minute of a day, the day before is reported as still being counted.</summary>
    public void AddTo(Api.LiveStatusGetResponse status, string owner)
    {
        status.UserRank = new()
        {
            Score = Today(owner).Score,
            SnapshotTermKey = Day,
            IsAggregating = clock.GetUtcNow() - Midnight < TimeSpan.FromMinutes(1),
        };
        status.MissionGroup = new() { MissionGroupId = MissionGroupId, RewardBadgeCount = MissionsOf(owner).Count(mission => mission.CanClaim) };
        status.BroadcasterEvent = new() { EventId = 1, EventType = 1 };
        status.BroadcasterEventResult = new() { Rank = Week().TakeWhile(standing => standing.User != owner).Count() + 1 };
    }

    /// <summary>What a single live has gathered.</summary>
    public Standing Of(Live live) => Sum("lives.id = ?1", live.Id).Single();

    /// <summary>Without lives that ended while the clock was ahead: they would count every day until then.</summary>
    private List<Standing> Since(DateTimeOffset begin) =>
        Sum("close_time > ?1 AND (close_time <= ?2 OR NOT finished)", begin.ToUnixTimeMilliseconds(), clock.GetUtcNow().ToUnixTimeMilliseconds());

    /// <summary>What the chosen lives have gathered for each owner, the best first.</summary>
    private List<Standing> Sum(string chosen, params object[] values) =>
        database.Read(connection =>
        {
            var coins = connection
                .Select(
                    $"SELECT owner, gift, COUNT(*) FROM received_gifts JOIN lives ON id = live WHERE {chosen} GROUP BY owner, gift",
                    row => (Owner: row.GetString(0), Coins: row.GetInt64(2) * (gifts.Find(row.GetInt32(1))?.Coins ?? 0)),
                    values
                )
                .ToLookup(gift => gift.Owner, gift => gift.Coins);
            var people = connection
                .Select(
                    $"SELECT owner, COUNT(DISTINCT user) FROM viewers JOIN lives ON id = live WHERE {chosen} GROUP BY owner",
                    row => (Owner: row.GetString(0), Count: row.GetInt32(1)),
                    values
                )
                .ToDictionary(viewers => viewers.Owner, viewers => viewers.Count);
            var standings = connection.Select(
                $"""
                SELECT owner, COUNT(*), SUM((SELECT COUNT(*) FROM viewers WHERE live = lives.id)), SUM(likes)
                FROM lives WHERE {chosen} GROUP BY owner ORDER BY MIN(id)
                """,
                row => new Standing(
                    row.GetString(0),
                    Lives: row.GetInt32(1),
                    Viewers: row.GetInt32(2),
                    People: people.GetValueOrDefault(row.GetString(0)),
                    Likes: row.GetInt32(3),
                    GiftCoins: coins[row.GetString(0)].Sum()
                ),
                values
            );
            return standings.OrderByDescending(standing => standing.Score).ToList();
        });
}
