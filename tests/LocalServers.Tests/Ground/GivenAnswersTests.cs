/*
 * Fills a user's stored answers up to the limit, checks that a further call is refused, and that
 * it runs once the clock is 31 days ahead.
 */
using Microsoft.AspNetCore.Http;

namespace Tesmira.LocalServers;

public class GivenAnswersTests
{
    private const string FiftyThousand = """
        WITH RECURSIVE ids (id) AS (SELECT 1 UNION ALL SELECT id + 1 FROM ids WHERE id < 50000)
        INSERT INTO given_answers SELECT 'user-1', 'gacha', id, unixepoch(), x'' FROM ids
        """;

    [Fact]
    public async Task Who_did_too_much_goes_on_when_that_is_long_ago()
    {
        await using var servers = await RunningServers.StartAsync();
        await servers.SignInAsync("anna");
        var context = new DefaultHttpContext { Items = { [typeof(User)] = servers.Get<Users>().Get("user-1") } };
        // The stored ids are the numbers 1 to 50000, so "new" matches none and can't be answered
        // from the store.
        context.Request.Headers["x-pumlo-request-id"] = "new";
        servers.Get<Database>().Write(connection => connection.Execute(FiftyThousand));
        Assert.Throws<RefusedException>(Ask);

        await servers.BehaveAsync("clock +31d");

        Assert.Equal([1], Ask());

        byte[] Ask() => servers.Get<GivenAnswers>().Once(context, "gacha", () => [1]);
    }
}
