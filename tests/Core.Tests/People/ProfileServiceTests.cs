/*
 * Tests fetching and updating the streamer's profile against a local server. The server's handler
 * reads the captured status and body at each request, so a test changes the next answer by
 * assigning to them.
 */
namespace Tesmira.Core;

public class ProfileServiceTests
{
    [Fact]
    public void The_users_profile_is_kept_when_it_cannot_be_fetched_again()
    {
        using var app = TestApp.Start();
        var status = 200;
        var body = """{ "ok": true, "payload": { "internalType": 2, "streamer": { "nickname": "Mio" } } }""";
        using var server = new TinyServer(context => TinyServer.Answer(context, status, body));
        var profile = new ProfileService(new StreamerRepository(GatewayTests.Gateway(server.Address), new ErrorHandler()), new Preference());

        Assert.True(app.Finish(profile.FetchSelfProfileAsync(default)).Ok);
        // Neither a good body under status 500 nor an ok without a payload may count as a success,
        // or replace the profile fetched before.
        foreach (var failure in new[] { (500, body), (200, """{"ok":true}"""), (200, "") })
        {
            (status, body) = failure;
            Assert.False(app.Finish(profile.FetchSelfProfileAsync(default)).Ok);
        }

        Assert.Equal(("Mio", 2), (profile.StreamerUser.Nickname, profile.InternalType));
        Assert.Equal("""{"isLatestCounting":false}""", server.Requests[0].Body);
    }

    [Fact]
    public void A_profile_is_sent_with_the_servers_field_names()
    {
        using var app = TestApp.Start();
        using var server = new TinyServer(context => TinyServer.Answer(context, 200, "{}"));
        var people = new StreamerRepository(GatewayTests.Gateway(server.Address), new ErrorHandler());

        app.Finish(people.UpdateProfileAsync(new UpdateProfileRequest("Hello", null, "Mio", "yes"), default));

        Assert.Equal("/api/v1/streamer/profile/update", server.Requests[0].Request.Url!.AbsolutePath);
        // Compares the exact text: a null is sent and not left out, and visible_sns_twitter_url
        // keeps its underscores while the other names are in camel case.
        Assert.Equal("""{"description":"Hello","iconUrl":null,"nickname":"Mio","visible_sns_twitter_url":"yes"}""", server.Requests[0].Body);
    }
}
