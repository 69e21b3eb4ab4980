using System.Text.Json;
using System.Text.Json.Nodes;

namespace Tesmira.LocalServers;

/// <summary>Each user's last replies, by the id that the program gave its request. They are stored in the same write as what they tell of.</summary>
[Schema(
    "fishing-3",
    "CREATE TABLE fishing_replies (user TEXT NOT NULL REFERENCES users (id), request TEXT NOT NULL, reply TEXT NOT NULL, PRIMARY KEY (user, request)) STRICT"
)]
internal sealed class GivenReplies(Database database)
{
    private const int MaxIdLength = 64;
    private const int Remembered = 20;

    /// <summary>A request without an id is answered anew each time. A refusal is not kept.</summary>
    public object Once(FishingCall call, Func<object> answer)
    {
        var user = call.User.Id;
        var request = call.Request.Headers["x-pumlo-request-id"].ToString();
        if (request.Length is 0 or > MaxIdLength)
            return answer();
        return database.Write<object>(connection =>
        {
            const string Earlier = "SELECT reply FROM fishing_replies WHERE user = ?1 AND request = ?2";
            if (connection.Select(Earlier, row => row.GetString(0), user, request) is [var given])
                return JsonNode.Parse(given)!;
            var reply = JsonSerializer.SerializeToNode(answer(), GameMessage.Format)!;
            connection.Execute("INSERT INTO fishing_replies VALUES (?1, ?2, ?3)", user, request, reply.ToJsonString());
            connection.Execute(
                "DELETE FROM fishing_replies WHERE user = ?1 AND rowid NOT IN (SELECT rowid FROM fishing_replies WHERE user = ?1 ORDER BY rowid DESC LIMIT ?2)",
                user,
                Remembered
            );
            return reply;
        });
    }
}
