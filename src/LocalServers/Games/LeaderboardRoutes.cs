/*
 * Keeps each user's best score per game, live and board in an SQLite table, and serves it through
 * four POST calls. Every call first passes ReadAsync, which turns two headers and the JSON body
 * into a Call. A synchronous handler then works from that Call alone, and Gateway.Answer wraps its
 * JsonObject. The queries take game, live and board as ?1 to ?3, so the checks in ReadAsync decide
 * which boards a user reaches. Ranks are not stored but computed at each read.
 */
using System.Globalization;
using System.Text.Json;
using System.Text.Json.Nodes;

namespace Tesmira.LocalServers;

/// <summary>
/// Each game has named leaderboards in each live, which keep every user's best score. Scores are sent as numbers or as text, and always
/// returned as text, which every game can read.
/// </summary>
[Schema(
    "games-1",
    """
        CREATE TABLE leaderboard_entries (
            game INTEGER NOT NULL, board TEXT NOT NULL, user TEXT NOT NULL REFERENCES users (id), score TEXT NOT NULL,
            PRIMARY KEY (game, board, user)
        ) STRICT
        """
)]
[Schema("games-2", "CREATE TABLE numeric_leaderboards (game INTEGER NOT NULL, board TEXT NOT NULL, PRIMARY KEY (game, board)) STRICT")]
[Schema(
    "games-3",
    """
        CREATE TABLE scores (
            game INTEGER NOT NULL, live INTEGER NOT NULL, board TEXT NOT NULL, user TEXT NOT NULL REFERENCES users (id), score INTEGER NOT NULL,
            PRIMARY KEY (game, live, board, user)
        ) STRICT;
        INSERT INTO scores SELECT game, 0, board, user, score FROM leaderboard_entries WHERE length(score) < 10 ORDER BY rowid;
        DROP TABLE leaderboard_entries;
        DROP TABLE numeric_leaderboards;
        """
)]
internal sealed class LeaderboardRoutes(Database database, Users users, GameCatalogue games, Lives lives) : IFeature
{
    private const int MaxNameLength = 200;
    /// <summary>
    /// Larger requests are cut to this size, not refused.
    /// </summary>
    private const int MaxPageSize = 100;

    /// <summary>Equal scores share a rank. The older entry is listed first.</summary>
    private const string Ranked = """
        SELECT * FROM (
            SELECT user, score, rank() OVER (ORDER BY score DESC) AS place, rowid AS age FROM scores WHERE game = ?1 AND live = ?2 AND board = ?3
        )
        """;

    public void Map(Routes routes)
    {
        Add("get", OwnEntry);
        Add("update", Update);
        Add("count", Count);
        Add("list", Page);

        // The cast picks the MapPost overload that takes a Delegate and writes the returned
        // IResult. The lambda would also fit RequestDelegate, which expects a handler that writes
        // the response itself.
        void Add(string verb, Func<Call, JsonObject> handler)
        {
            routes.SignedIn.MapPost(
                "games/api/v1/leaderboard/entry/" + verb,
                (Delegate)(async (HttpContext context) => Gateway.Answer(handler(await ReadAsync(context))))
            );
        }
    }

    private static JsonObject Entry(User user, int score, int rank) =>
        new()
        {
            ["score"] = $"{score}",
            ["rank"] = rank,
            ["player"] = new JsonObject
            {
                ["nickname"] = user.Name,
                ["iconUrl"] = user.IconUrl,
                ["avatarUrl"] = "",
            },
        };

    /// <summary>
    /// A missing or unreadable game header fails like an unknown game. A missing or unreadable live
    /// header leaves live at 0, the number under which the "games-3" migration put the older
    /// scores.
    /// </summary>
    private async Task<Call> ReadAsync(HttpContext context)
    {
        var currentUser = Gateway.CurrentUser(context);
        if (!int.TryParse(context.Request.Headers["X-PUMLO-GAME-ID"], out var game) || games.Find(game) is null)
            throw new RefusedException(ErrorCode.NotFound, "There is no such game.");
        // Without a live, the boards are those from before each live had its own.
        if (
            int.TryParse(context.Request.Headers["X-PUMLO-MEDIA-ID"], out var live)
            && live != 0
            && (lives.Find(live) is not { } found || lives.IsHidden(found, currentUser.Id))
        )
            throw new RefusedException(ErrorCode.NoLive, "There is no such live.");
        try
        {
            var body = await JsonSerializer.DeserializeAsync<Body>(context.Request.Body, JsonSerializerOptions.Web, context.RequestAborted);
            // The pattern also fails for a null body or a missing name. Throwing JsonException
            // here sends these cases, an empty name and one of 201 characters to the same refusal
            // as malformed JSON.
            return body is { Name.Length: > 0 and <= MaxNameLength } ? new Call(currentUser, game, live, body) : throw new JsonException();
        }
        catch (JsonException)
        {
            throw new RefusedException(ErrorCode.NotUnderstood, "This names no leaderboard.");
        }
    }

    /// <summary>A user without an entry has the score 0 and the rank 0.</summary>
    private JsonObject OwnEntry(Call call) =>
        new() { ["leaderboardEntry"] = Entries(call, " WHERE user = ?4", call.User.Id).FirstOrDefault() ?? Entry(call.User, 0, 0) };

    /// <summary>
    /// ToString gives the digits of both 120 and "120". NumberStyles.None then allows digits only,
    /// so -5, 1.5, 1e3 and 2147483648 are refused, as is a missing score.
    /// </summary>
    private JsonObject Update(Call call)
    {
        // Games read scores as 32-bit integers. Nobody reaches more in a live, which lasts a day at most.
        if (!int.TryParse(call.Body.Score?.ToString(), NumberStyles.None, CultureInfo.InvariantCulture, out var score))
            throw new RefusedException(ErrorCode.NotUnderstood, "A score is a whole number from 0.");
        // A lower or equal score changes nothing. A better one updates the row in place and keeps
        // its rowid, which decides ties: if A has 50, B then enters with 70 and A improves to 70,
        // both rank first and A is listed before B.
        const string KeepBest = "INSERT INTO scores VALUES (?1, ?2, ?3, ?4, ?5) ON CONFLICT DO UPDATE SET score = ?5 WHERE ?5 > score";
        database.Write(connection => connection.Execute(KeepBest, call.Game, call.Live, call.Body.Name, call.User.Id, score));
        // The answer is read back and so shows the kept score: whoever sends 40 after 90 gets
        // "90".
        return OwnEntry(call);
    }

    private JsonObject Count(Call call)
    {
        // An aggregate without GROUP BY gives exactly one row, so index 0 exists even for a board
        // nobody has used, whose count is 0.
        const string Sql = "SELECT count(*) FROM scores WHERE game = ?1 AND live = ?2 AND board = ?3";
        return new()
        {
            ["leaderboardCount"] = database.Read(connection => connection.Select(Sql, row => row.GetInt32(0), call.Game, call.Live, call.Body.Name))[
                0
            ],
        };
    }

    /// <summary>
    /// SQLite takes a negative LIMIT as no limit, hence the clamp from below. A body without a
    /// count asks for 0 entries and gets an empty list.
    /// </summary>
    private JsonObject Page(Call call)
    {
        var page = Entries(
            call,
            " ORDER BY place, age LIMIT ?4 OFFSET ?5",
            Math.Clamp(call.Body.Count, 0, MaxPageSize),
            Math.Max(call.Body.Offset, 0)
        );
        return new() { ["leaderboardEntries"] = new JsonArray([.. page]) };
    }

    /// <summary>
    /// The clause is applied outside the ranking subquery, so ranks cover the whole board: 90, 70,
    /// 70 and 50 get 1, 2, 2 and 4. Filtering inside it would give every single user rank 1. The
    /// extra values are bound from ?4 on, in the order given. Users are looked up only while the
    /// result is enumerated, after Read has returned.
    /// </summary>
    private IEnumerable<JsonObject> Entries(Call call, string clause, params object[] values)
    {
        object?[] all = [call.Game, call.Live, call.Body.Name, .. values];
        return database
            .Read(connection =>
                connection.Select(Ranked + clause, row => (User: row.GetString(0), Score: row.GetInt32(1), Rank: row.GetInt32(2)), all)
            )
            .Select(row => Entry(users.Get(row.User), row.Score, row.Rank));
    }

    /// <param name="Score">A number or its text.</param>
    private sealed record Body(string Name, JsonElement? Score, int Count, int Offset);

    /// <summary>
    /// Made only by ReadAsync, so handlers can rely on a known game and a name of valid length.
    /// Score, Count and Offset arrive unchecked, and the handlers that use them must bound them.
    /// </summary>
    private sealed record Call(User User, int Game, int Live, Body Body);
}
