using System.Collections.Concurrent;
using System.Security.Cryptography;
using Microsoft.Data.Sqlite;

namespace Tesmira.LocalServers;

/// <summary>All broadcasts: those on air, those that are over, and those that never began.</summary>
[Schema(
    "lives-0",
    """
        CREATE TABLE IF NOT EXISTS lives (
            id INTEGER PRIMARY KEY AUTOINCREMENT, owner TEXT NOT NULL REFERENCES users (id), title TEXT NOT NULL, close_time INTEGER,
            likes INTEGER NOT NULL DEFAULT 0) STRICT;
        CREATE TABLE IF NOT EXISTS viewers (
            live INTEGER NOT NULL REFERENCES lives (id), user TEXT NOT NULL REFERENCES users (id), PRIMARY KEY (live, user)) STRICT;
        """
)]
[Schema(
    "lives-1",
    "ALTER TABLE lives ADD COLUMN begin_time INTEGER; UPDATE lives SET begin_time = close_time",
    Unless = "SELECT 1 FROM pragma_table_info('lives') WHERE name = 'begin_time'"
)]
[Schema(
    "lives-2",
    """
        ALTER TABLE lives ADD COLUMN game INTEGER NOT NULL DEFAULT 0;
        ALTER TABLE lives ADD COLUMN guests_limit INTEGER NOT NULL DEFAULT 0;
        ALTER TABLE lives ADD COLUMN random_collab INTEGER NOT NULL DEFAULT 0;
        ALTER TABLE lives ADD COLUMN custom_rtmp INTEGER NOT NULL DEFAULT 0;
        ALTER TABLE lives ADD COLUMN client_rendering INTEGER NOT NULL DEFAULT 1;
        ALTER TABLE lives ADD COLUMN topic INTEGER NOT NULL DEFAULT 0;
        ALTER TABLE lives ADD COLUMN stream_key TEXT NOT NULL DEFAULT '';
        ALTER TABLE lives ADD COLUMN password_hash TEXT NOT NULL DEFAULT '';
        CREATE INDEX lives_by_close_time ON lives (close_time);
        """
)]
[Schema(
    "lives-scope-1",
    "ALTER TABLE lives ADD COLUMN test INTEGER NOT NULL DEFAULT 0; ALTER TABLE lives ADD COLUMN age_restricted INTEGER NOT NULL DEFAULT 0"
)]
[Schema(
    "lives-finished-1",
    "ALTER TABLE lives ADD COLUMN finished INTEGER NOT NULL DEFAULT 0; UPDATE lives SET finished = 1 WHERE close_time <= unixepoch() * 1000"
)]
[Schema("lives-music-1", "ALTER TABLE lives ADD COLUMN music INTEGER NOT NULL DEFAULT 0; ALTER TABLE lives ADD COLUMN music_begin INTEGER")]
internal sealed class Lives(Database database, Profiles profiles, TimeProvider clock)
{
    /// <summary>The longest time on air, after which a forgotten live ends by itself.</summary>
    private static readonly TimeSpan MaxDuration = TimeSpan.FromHours(24);
    private const string Columns = """
        SELECT lives.id, owner, name, title, begin_time, close_time, (SELECT COUNT(*) FROM viewers WHERE live = lives.id), likes,
            game, guests_limit, random_collab, custom_rtmp, client_rendering, topic, stream_key, password_hash, test, age_restricted, finished,
            music, music_begin
        FROM lives JOIN users ON users.id = owner
        """;
    private readonly ConcurrentDictionary<int, CancellationTokenSource> _ends = [];

    public Live Create(string owner, string title, LiveRules rules, string password) =>
        database.Write(connection =>
        {
            var streamKey = RandomNumberGenerator.GetHexString(32, lowercase: true);
            connection.Execute(
                "INSERT INTO lives (owner, title, stream_key, test, age_restricted) VALUES (?1, ?2, ?3, ?4, ?5)",
                owner,
                title,
                streamKey,
                rules.IsTest,
                rules.IsAgeRestricted
            );
            return Edit(connection.Select(Columns + " WHERE lives.id = last_insert_rowid()", Read)[0], title, rules, password);
        });

    /// <summary>Changes the settings, except for who may watch: that is fixed when the live is created.</summary>
    /// <param name="password">Empty for none; null leaves it as it is.</param>
    public Live Edit(Live live, string title, LiveRules rules, string? password) =>
        Update(
            live,
            "title = ?2, guests_limit = ?3, random_collab = ?4, custom_rtmp = ?5, client_rendering = ?6, topic = ?7, password_hash = ?8",
            title,
            rules.GuestsLimit,
            rules.IsRandomCollab,
            rules.IsCustomRtmp,
            rules.IsClientRendering,
            rules.TopicId,
            password is null ? live.PasswordHash : Live.Hash(password, live.StreamKey)
        );

    /// <param name="gameId">0 ends the game.</param>
    public Live SetGame(Live live, int gameId) => Update(live, "game = ?2", gameId);

    /// <summary>Begins this track for everybody in the live.</summary>
    public Live SetMusic(Live live, int track) => Update(live, "music = ?2, music_begin = ?3", track, Milliseconds(TimeSpan.Zero));

    /// <summary>Puts the live on air, and ends any other of the same owner. One that is on air already stays so.</summary>
    public Live Begin(int id, string owner)
    {
        var begun = Change(
            id,
            owner,
            live => live.IsOnAir || live.CloseTime is null,
            "UPDATE lives SET begin_time = ?2, close_time = ?2 + ?3 WHERE id = ?1 AND close_time IS NULL",
            Milliseconds(TimeSpan.Zero),
            (long)MaxDuration.TotalMilliseconds
        );
        foreach (var other in OnAir().Where(live => live.Owner == owner && live.Id != id))
            Finish(other.Id, owner);
        return begun;
    }

    /// <summary>Ends the live for good: setting the clock back doesn't bring it back on air.</summary>
    public Live Finish(int id, string owner)
    {
        var live = Change(
            id,
            owner,
            live => live.IsOnAir,
            "UPDATE lives SET close_time = ?2, finished = 1 WHERE id = ?1",
            Milliseconds(TimeSpan.Zero)
        );
        Disconnect(id);
        return live;
    }

    /// <summary>Any live that was ever made; null for an unknown id.</summary>
    public Live? Find(int id) => database.Read(connection => Find(connection, id));

    /// <summary>A live that waits for video from other software, or receives it; null for a wrong key.</summary>
    public Live? FindByStreamKey(string key) =>
        database
            .Read(connection => connection.Select(Columns + " WHERE custom_rtmp AND stream_key = ?1 AND stream_key <> ''", Read, key))
            .FirstOrDefault(live => !live.IsOver);

    /// <summary>A test is for its owner alone, and whom the owner has blocked finds none of their lives.</summary>
    public bool IsHidden(Live live, string user) => live.Owner != user && (live.Rules.IsTest || profiles.BlockedBy(live.Owner).Contains(user));

    /// <summary>The live, which must be on air and not hidden from the user.</summary>
    public Live FindOnAir(int id, User currentUser) =>
        Check(Find(id) is { } found && !IsHidden(found, currentUser.Id) ? found : null, live => live.IsOnAir);

    /// <summary>The live, which must be on air and this user's.</summary>
    public Live FindOwn(int id, string owner) => Check(Find(id) is { } found && found.Owner == owner ? found : null, live => live.IsOnAir);

    /// <summary>The live that the user has on air; there must be one.</summary>
    public Live OnAirOf(User owner) => Check(OnAir().FirstOrDefault(live => live.Owner == owner.Id), _ => true);

    public int CountBegun(string owner) =>
        database.Read(connection => connection.Select("SELECT COUNT(begin_time) FROM lives WHERE owner = ?1", row => row.GetInt32(0), owner)[0]);

    public int LikesOf(string owner) =>
        database.Read(connection =>
            connection.Select("SELECT COALESCE(SUM(likes), 0) FROM lives WHERE owner = ?1", row => row.GetInt32(0), owner)[0]
        );

    /// <summary>Which day of streaming today is for the user, from 1. Days begin at midnight UTC, and tests don't count.</summary>
    public int DayOf(string owner)
    {
        const string DaysBefore = "SELECT COUNT(DISTINCT begin_time / 86400000) FROM lives WHERE owner = ?1 AND NOT test AND begin_time < ?2";
        var midnight = new DateTimeOffset(clock.GetUtcNow().UtcDateTime.Date, TimeSpan.Zero).ToUnixTimeMilliseconds();
        return 1 + database.Read(connection => connection.Select(DaysBefore, row => row.GetInt32(0), owner, midnight)[0]);
    }

    public IReadOnlyList<Live> OnAir() =>
        database.Read(connection =>
            connection.Select(Columns + " WHERE close_time > ?1 AND NOT finished ORDER BY lives.id DESC", Read, Milliseconds(TimeSpan.Zero))
        );

    /// <summary>
    /// The lives that the user may find, the newest first, but those of their favourites before all others. Nobody finds a live of somebody whom they
    /// have blocked.
    /// </summary>
    public IEnumerable<Live> Listed(string user, IReadOnlyList<string> favourites) =>
        OnAir()
            .Where(live => !live.Rules.IsTest && !profiles.HaveBlocked(live.Owner, user))
            .OrderByDescending(live => favourites.Contains(live.Owner));

    /// <summary>Cancelled when the live ends, or at once if it isn't on air. Connections of its participants last until then.</summary>
    public CancellationToken EndOf(int id)
    {
        var end = _ends.GetOrAdd(id, _ => new CancellationTokenSource(Timeout.InfiniteTimeSpan, clock));
        if (Find(id) is { IsOnAir: true, CloseTime: { } close } && close - clock.GetUtcNow() is { Ticks: > 0 } left)
            end.CancelAfter(left < MaxDuration ? left : MaxDuration); // more is left after the clock was set back
        else
            Disconnect(id);
        return end.Token;
    }

    /// <summary>Who has watched the live, in the order of coming.</summary>
    public IReadOnlyList<string> ViewersOf(int id) =>
        database.Read(connection => connection.Select("SELECT user FROM viewers WHERE live = ?1 ORDER BY rowid", row => row.GetString(0), id));

    /// <summary>Admits and counts a viewer. Each viewer counts once, even after leaving: the number tells how many have seen the live.</summary>
    public void AddViewer(int id, string user)
    {
        var live = Find(id);
        if (live is not null && IsHidden(live, user))
            throw new RefusedException(ErrorCode.NoLive, "There is no such live.", "live_watch_ended");
        if (live is not { IsOnAir: true } || live.Owner == user)
            return;
        try
        {
            database.Write(connection => connection.Execute("INSERT OR IGNORE INTO viewers VALUES (?1, ?2)", id, user));
        }
        catch (DiskFullException)
        {
            // On a full disk viewers aren't counted, but may watch.
        }
    }

    public void Like(int id) => database.Write(connection => connection.Execute("UPDATE lives SET likes = likes + 1 WHERE id = ?1", id));

    /// <summary>Removes the token source too: one that was cancelled before the live began must not be used once it is on air.</summary>
    private void Disconnect(int id)
    {
        if (_ends.TryRemove(id, out var end))
            end.Cancel();
    }

    private Live Update(Live live, string assignments, params object[] values) =>
        database.Write(connection =>
        {
            connection.Execute($"UPDATE lives SET {assignments} WHERE id = ?1", [live.Id, .. values]);
            return Find(connection, live.Id)!;
        });

    private Live Change(int id, string owner, Func<Live, bool> mayChange, string sql, params object[] times) =>
        database.Write(connection =>
        {
            Check(Find(connection, id) is { } live && live.Owner == owner ? live : null, mayChange);
            connection.Execute(sql, [id, .. times]);
            return Find(connection, id)!;
        });

    private static Live Check(Live? live, Func<Live, bool> isRight)
    {
        if (live is null)
            throw new RefusedException(ErrorCode.NoLive, "There is no such live.", "live_watch_ended");
        return isRight(live) ? live : throw new RefusedException(ErrorCode.LiveNotOpen, "This live is over.", "live_watch_ended");
    }

    private Live? Find(SqliteConnection connection, int id) => connection.Select(Columns + " WHERE lives.id = ?1", Read, id).FirstOrDefault();

    private long Milliseconds(TimeSpan fromNow) => (clock.GetUtcNow() + fromNow).ToUnixTimeMilliseconds();

    private Live Read(SqliteDataReader row) =>
        new(
            row.GetInt32(0),
            row.GetString(1),
            row.GetString(2),
            row.GetString(3),
            ReadTime(row, 4),
            ReadTime(row, 5),
            row.GetInt32(6),
            row.GetInt32(7),
            IsOnAir: ReadTime(row, 5) > clock.GetUtcNow() && !row.GetBoolean(18),
            row.GetInt32(8),
            new LiveRules(
                row.GetInt32(9),
                row.GetBoolean(10),
                row.GetBoolean(11),
                row.GetBoolean(12),
                row.GetInt32(13),
                row.GetBoolean(16),
                row.GetBoolean(17)
            )
        )
        {
            StreamKey = row.GetString(14),
            PasswordHash = row.GetString(15),
            Music = row.GetInt32(19),
            MusicTime = clock.GetUtcNow() - ReadTime(row, 20) ?? TimeSpan.Zero,
        };

    private static DateTimeOffset? ReadTime(SqliteDataReader row, int column) =>
        row.IsDBNull(column) ? null : DateTimeOffset.FromUnixTimeMilliseconds(row.GetInt64(column));
}
