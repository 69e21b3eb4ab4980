using Microsoft.AspNetCore.Http.HttpResults;

namespace Tesmira.LocalServers;

/// <summary>The answers to draws, for programs that never got them. A program names each draw, so one that asks again does not pay again.</summary>
[Schema(
    "drawn-answers-1",
    """
        CREATE TABLE drawn_answers (
            id INTEGER PRIMARY KEY, user TEXT NOT NULL REFERENCES users (id), request TEXT NOT NULL, answer BLOB NOT NULL, UNIQUE (user, request)
        ) STRICT
        """
)]
internal sealed class DrawnAnswers(Database database)
{
    private const int KeptForUser = 100;

    /// <summary>Draws and keeps the answer in one write, or gives the answer that the same request got before.</summary>
    public IResult DrawOnce(HttpContext context, User user, Func<IResult> draw) =>
        database.Write(connection =>
        {
            var request = context.Request.Headers["x-pumlo-request-id"].ToString();
            if (request == "")
                return draw();
            if (Find(user, request) is { } answer)
                return answer;
            var drawn = draw();
            connection.Execute(
                "INSERT INTO drawn_answers VALUES (NULL, ?1, ?2, ?3)",
                user.Id,
                request,
                ((FileContentHttpResult)drawn).FileContents.ToArray()
            );
            connection.Execute(
                "DELETE FROM drawn_answers WHERE user = ?1 AND id NOT IN (SELECT id FROM drawn_answers WHERE user = ?1 ORDER BY id DESC LIMIT ?2)",
                user.Id,
                KeptForUser
            );
            return drawn;
        });

    /// <summary>Null when this request has not drawn.</summary>
    public IResult? Find(User user, string request) =>
        database.Read(connection =>
            connection
                .Select(
                    "SELECT answer FROM drawn_answers WHERE user = ?1 AND request = ?2",
                    row => Results.Bytes((byte[])row.GetValue(0), "application/x-protobuf"),
                    user.Id,
                    request
                )
                .FirstOrDefault()
        );
}
