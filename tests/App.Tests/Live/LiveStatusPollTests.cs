/*
 * Checks when the status of a live is requested, and which of the polled or pushed statuses is
 * published. WatchedLive keeps the request times in RequestSeconds and puts titles and error codes
 * into one list, TitlesAndErrors, so a single comparison covers both. Time moves only through
 * live.App.
 */
using Google.Protobuf;

namespace Tesmira.Features;

public sealed class LiveStatusPollTests
{
    [Theory]
    [InlineData(0, new[] { 5, 10, 15, 20, 25 })]
    [InlineData(7, new[] { 5, 15, 25 })]
    [InlineData(100, new[] { 5, 20 })]
    public void No_status_is_requested_while_the_last_request_is_unanswered(float afterSeconds, int[] asked)
    {
        using var live = new WatchedLive { SecondsToAnswer = afterSeconds };
        live.Start();
        live.App.Seconds(27);
        Assert.Equal(asked, live.RequestSeconds);
    }

    [Theory]
    [InlineData(WatchedLive.Id, new[] { 20 })]
    [InlineData(WatchedLive.Id + 1, new[] { 5, 10, 15, 20 })]
    public void A_status_from_the_host_delays_the_next_request(int mediaId, int[] asked)
    {
        using var live = new WatchedLive();
        live.Start();
        live.SendFromHost("LiveStatus", "protobufBase64", Convert.ToBase64String(WatchedLive.Status(mediaId, "From the host").ToByteArray()));
        live.App.Frames(2);
        Assert.Equal(mediaId == WatchedLive.Id, live.TitlesAndErrors.Contains("From the host"));
        live.App.Seconds(22);
        Assert.Equal(asked, live.RequestSeconds);
    }

    [Theory]
    [InlineData(false, "8001")]
    [InlineData(true, "From the host")]
    public void A_lost_response_is_reported_only_when_no_newer_status_has_arrived(bool hostTells, string told)
    {
        // The request goes out at second 5 and its loss shows at 8. A host status at 6 is newer
        // than that request, so the loss is then kept quiet.
        using var live = new WatchedLive { SecondsToAnswer = 3, LosesAnswers = true };
        live.Start();
        live.App.Seconds(6);
        if (hostTells)
            live.SendFromHost(
                "LiveStatus",
                "protobufBase64",
                Convert.ToBase64String(WatchedLive.Status(WatchedLive.Id, "From the host").ToByteArray())
            );
        live.App.Seconds(3);
        Assert.Equal(told, Assert.Single(live.TitlesAndErrors));
    }

    [Fact]
    public void After_the_end_no_status_is_requested_or_published()
    {
        using var live = new WatchedLive { SecondsToAnswer = 2 };
        live.Start();
        // At second 6 the request of second 5 is still open; its answer, due at 7, must not be
        // published after Stop.
        live.App.Seconds(6);
        live.Stop();
        live.App.Seconds(10);
        Assert.Equal((1, 0), (live.RequestSeconds.Count, live.TitlesAndErrors.Count));
    }

    /// <summary>
    /// Statuses of another live or without media are ignored in JSON, broken JSON gives 7001, and
    /// unusable protobuf data gives 16001.
    /// </summary>
    [Theory]
    [InlineData("json", """{"ok":true,"payload":{"media":{"mediaId":7,"title":"As text"}}}""", "As text")]
    [InlineData("json", """{"ok":true,"payload":{"media":{"mediaId":8,"title":"Another"}}}""", "")]
    [InlineData("json", """{"ok":true,"payload":{"media":null}}""", "")]
    [InlineData("json", "", "")]
    [InlineData("json", "{", "7001")]
    [InlineData("protobufBase64", "no base64", "16001")]
    [InlineData("protobufBase64", "KgA=", "16001")] // a share, and no media
    public void A_viewer_never_polls_but_uses_the_statuses_that_the_host_pushes(string key, string value, string told)
    {
        using var live = new WatchedLive();
        live.Start(canPoll: false);
        live.SendFromHost("LiveStatus", key, value);
        live.App.Seconds(22);
        Assert.Equal((told, 0), (string.Concat(live.TitlesAndErrors), live.RequestSeconds.Count));
    }
}
