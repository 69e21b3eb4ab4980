/*
 * Gives a user 50,000 stored responses, so that RunOnce refuses a new request, and checks that it
 * runs again after 31 days while the old responses can still be found.
 */
using Microsoft.AspNetCore.Http;

namespace Tesmira.LocalServers;

public class IdempotentResponsesTests
{
    private const string FiftyThousand = """
        WITH RECURSIVE ids (id) AS (SELECT 1 UNION ALL SELECT id + 1 FROM ids WHERE id < 50000)
        INSERT INTO given_answers SELECT 'user-1', 'gacha', id, unixepoch(), x'' FROM ids
        """;

    [Fact]
    public async Task A_user_with_too_many_stored_responses_can_continue_once_these_have_expired()
    {
        await using var servers = await RunningServers.StartAsync();
        await servers.SignInAsync("anna");
        // RunOnce is called without a server round it, so the context needs by hand what it reads:
        // the user in Items and the request's id in the header.
        var context = new DefaultHttpContext { Items = { [typeof(User)] = servers.Get<Users>().Get("user-1") } };
        context.Request.Headers["x-pumlo-request-id"] = "new";
        servers.Get<Database>().Write(connection => connection.Execute(FiftyThousand));
        Assert.Throws<RefusedException>(Ask);

        await servers.SendCommandAsync("clock +31d");

        Assert.Equal([1], Ask());
        // Nor is the last one paid twice, if the clock was only ahead for a while.
        Assert.NotNull(servers.Get<IdempotentResponses>().Find(servers.Get<Users>().Get("user-1"), "gacha", "50000"));

        byte[] Ask() => servers.Get<IdempotentResponses>().RunOnce(context, "gacha", () => [1]);
    }
}
