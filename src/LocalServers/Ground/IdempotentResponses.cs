namespace Tesmira.LocalServers;

/// <summary>
/// Keeps the responses to requests that give or take something. Each such request has an id, so a retry after a lost response gets the first response
/// again and changes nothing more.
/// </summary>
[Schema(
    "drawn-answers-1",
    """
        CREATE TABLE drawn_answers (
            id INTEGER PRIMARY KEY, user TEXT NOT NULL REFERENCES users (id), request TEXT NOT NULL, answer BLOB NOT NULL, UNIQUE (user, request)
        ) STRICT
        """
)]
[Schema(
    "fishing-3",
    "CREATE TABLE fishing_replies (user TEXT NOT NULL REFERENCES users (id), request TEXT NOT NULL, reply TEXT NOT NULL, PRIMARY KEY (user, request)) STRICT"
)]
[Schema(
    "given-answers-4",
    """
        CREATE TABLE given_answers (
            user TEXT NOT NULL REFERENCES users (id), feature TEXT NOT NULL, request TEXT NOT NULL, time INTEGER NOT NULL, answer BLOB NOT NULL,
            PRIMARY KEY (user, feature, request)
        ) STRICT;
        CREATE INDEX given_answers_by_time ON given_answers (time);
        INSERT INTO given_answers SELECT user, 'gacha', request, unixepoch(), answer FROM drawn_answers;
        INSERT INTO given_answers SELECT user, 'fishing', request, unixepoch(), CAST(reply AS BLOB) FROM fishing_replies;
        DROP TABLE drawn_answers;
        DROP TABLE fishing_replies;
        """
)]
internal sealed class IdempotentResponses(Database database, TimeProvider clock)
{
    private const int MaxIdLength = 64;

    /// <summary>Long, since a program sometimes requests a lost draw only when it is started again.</summary>
    private static readonly TimeSpan RetentionTime = TimeSpan.FromDays(30);

    /// <summary>The newest of each user are kept however old they seem: the clock may be ahead for a while.</summary>
    private const int KeptAtLeast = 1000;

    /// <summary>For each user, far more than anybody needs. Beyond it requests are refused: without old responses, a retry could pay twice.</summary>
    private const int MaxKept = 50_000;

    /// <summary>Handles the request and keeps the response, in one write. Refusals aren't kept, and requests without an id always run.</summary>
    /// <param name="feature">Has request ids of its own, such as "gacha".</param>
    public byte[] RunOnce(HttpContext context, string feature, Func<byte[]> respond)
    {
        var user = Gateway.CurrentUser(context);
        var request = context.Request.Headers["x-pumlo-request-id"].ToString();
        if (request == "")
            return respond();
        if (request.Length > MaxIdLength)
            throw new RefusedException(ErrorCode.NotUnderstood, $"The id of a request has at most {MaxIdLength} characters.");
        return database.Write(connection =>
        {
            if (Find(user, feature, request) is { } given)
                return given;
            // Deleted before counting, or a user who has reached the limit would be refused forever.
            var now = clock.GetUtcNow();
            connection.Execute(
                """
                DELETE FROM given_answers WHERE user = ?1 AND time < ?2
                    AND rowid NOT IN (SELECT rowid FROM given_answers WHERE user = ?1 ORDER BY rowid DESC LIMIT ?3)
                """,
                user.Id,
                (now - RetentionTime).ToUnixTimeSeconds(),
                KeptAtLeast
            );
            if (connection.Select("SELECT COUNT(*) FROM given_answers WHERE user = ?1", row => row.GetInt32(0), user.Id)[0] >= MaxKept)
                throw new RefusedException(ErrorCode.NotUnderstood, "You did too much lately.", status: StatusCodes.Status429TooManyRequests);
            var fresh = respond();
            connection.Execute("INSERT INTO given_answers VALUES (?1, ?2, ?3, ?4, ?5)", user.Id, feature, request, now.ToUnixTimeSeconds(), fresh);
            return fresh;
        });
    }

    /// <summary>The response to an earlier request; null if that request has changed nothing.</summary>
    public byte[]? Find(User user, string feature, string request) =>
        database.Read(connection =>
            connection
                .Select(
                    "SELECT answer FROM given_answers WHERE user = ?1 AND feature = ?2 AND request = ?3",
                    row => row.GetFieldValue<byte[]>(0),
                    user.Id,
                    feature,
                    request
                )
                .FirstOrDefault()
        );
}
