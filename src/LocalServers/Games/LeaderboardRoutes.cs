using System.Text.Json;
using System.Text.Json.Nodes;

namespace Tesmira.LocalServers;

/// <summary>Each game's named leaderboards keep every user's best score. Scores are decimal text, so that they can be of any size.</summary>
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
internal sealed class LeaderboardRoutes(Database database, Users users, GameCatalogue games) : IFeature
{
    private const int LongestText = 200;
    private const int LargestPage = 100;

    /// <summary>A longer number is larger, and equally long ones sort like texts. Of equal scores, the older entry comes first.</summary>
    private const string Ranked = """
        SELECT * FROM (
            SELECT user, score, row_number() OVER (ORDER BY length(score) DESC, score DESC, rowid) AS place
            FROM leaderboard_entries WHERE game = ?1 AND board = ?2
        )
        """;

    public void Map(Routes routes)
    {
        Add("get", OwnEntry);
        Add("update", Update);
        Add("count", Count);
        Add("list", Page);

        void Add(string verb, Func<Call, JsonObject> answer)
        {
            Func<HttpContext, Task<IResult>> handle = async context => Gateway.Answer(answer(await ReadAsync(context)));
            routes.SignedIn.MapPost("games/api/v1/leaderboard/entry/" + verb, (Delegate)handle);
        }
    }

    private JsonObject Entry(Call call, User user, string score, int rank) =>
        new()
        {
            ["score"] = IsNumeric(call) ? JsonNode.Parse(score) : score,
            ["rank"] = rank,
            ["player"] = new JsonObject
            {
                ["nickname"] = user.Name,
                ["iconUrl"] = user.IconUrl,
                ["avatarUrl"] = "",
            },
        };

    /// <summary>A board answers with numbers or with text, as its last score came.</summary>
    private bool IsNumeric(Call call) =>
        database
            .Read(connection =>
                connection.Select("SELECT 1 FROM numeric_leaderboards WHERE game = ?1 AND board = ?2", _ => true, call.Game, call.Body.Name)
            )
            .Count > 0;

    private async Task<Call> ReadAsync(HttpContext context)
    {
        if (!int.TryParse(context.Request.Headers["X-PUMLO-GAME-ID"], out var game) || games.Find(game) is null)
            throw new RefusedException(ErrorCode.NotFound, "There is no such game.");
        try
        {
            var body = await JsonSerializer.DeserializeAsync<Body>(context.Request.Body, JsonSerializerOptions.Web, context.RequestAborted);
            return body is { Name.Length: > 0 and <= LongestText } ? new Call(Gateway.Asker(context), game, body) : throw new JsonException();
        }
        catch (JsonException)
        {
            throw new RefusedException(ErrorCode.NotUnderstood, "This names no leaderboard.");
        }
    }

    /// <summary>Who has no entry has the score 0 and no rank.</summary>
    private JsonObject OwnEntry(Call call) =>
        new() { ["leaderboardEntry"] = Entries(call, " WHERE user = ?3", call.User.Id).FirstOrDefault() ?? Entry(call, call.User, "0", 0) };

    private JsonObject Update(Call call)
    {
        var digits = call.Body.Score?.ToString() ?? "";
        if (digits.Length is 0 or > LongestText || !digits.All(char.IsAsciiDigit))
            throw new RefusedException(ErrorCode.NotUnderstood, "A score is a whole number, 0 or more.");
        const string KeepBest = """
            INSERT INTO leaderboard_entries VALUES (?1, ?2, ?3, ?4)
            ON CONFLICT DO UPDATE SET score = ?4 WHERE (length(?4), ?4) > (length(score), score)
            """;
        database.Write(connection => connection.Execute(KeepBest, call.Game, call.Body.Name, call.User.Id, digits.TrimStart('0').PadLeft(1, '0')));
        var noteKind =
            call.Body.Score?.ValueKind == JsonValueKind.Number
                ? "INSERT OR IGNORE INTO numeric_leaderboards VALUES (?1, ?2)"
                : "DELETE FROM numeric_leaderboards WHERE game = ?1 AND board = ?2";
        database.Write(connection => connection.Execute(noteKind, call.Game, call.Body.Name));
        return OwnEntry(call);
    }

    private JsonObject Count(Call call)
    {
        const string Sql = "SELECT count(*) FROM leaderboard_entries WHERE game = ?1 AND board = ?2";
        return new()
        {
            ["leaderboardCount"] = database.Read(connection => connection.Select(Sql, row => row.GetInt32(0), call.Game, call.Body.Name))[0],
        };
    }

    private JsonObject Page(Call call)
    {
        var page = Entries(call, " ORDER BY place LIMIT ?3 OFFSET ?4", Math.Clamp(call.Body.Count, 0, LargestPage), Math.Max(call.Body.Offset, 0));
        return new() { ["leaderboardEntries"] = new JsonArray([.. page]) };
    }

    private IEnumerable<JsonObject> Entries(Call call, string clause, params object[] values)
    {
        object?[] all = [call.Game, call.Body.Name, .. values];
        return database
            .Read(connection =>
                connection.Select(Ranked + clause, row => (User: row.GetString(0), Score: row.GetString(1), Rank: row.GetInt32(2)), all)
            )
            .Select(row => Entry(call, users.Get(row.User), row.Score, row.Rank));
    }

    /// <param name="Score">A number or its text.</param>
    private sealed record Body(string Name, JsonElement? Score, int Count, int Offset);

    private sealed record Call(User User, int Game, Body Body);
}
