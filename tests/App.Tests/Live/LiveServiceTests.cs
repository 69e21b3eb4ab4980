/*
 * Runs LiveService against a simulated clock and checks when it asks for the status and what it
 * tells. WatchedLive records the seconds of the questions in Asked and the published titles in
 * Titles. Start must come before time is advanced or the host is heard.
 */
using Engine;

namespace Tesmira.Features;

public sealed class LiveServiceTests
{
    [Theory]
    [InlineData(0, new[] { 5, 10, 15, 20, 25 })]
    [InlineData(7, new[] { 5, 15, 25 })]
    [InlineData(100, new[] { 5, 20 })]
    public void A_question_without_an_answer_holds_back_the_next_ones(float afterSeconds, int[] asked)
    {
        using var live = new WatchedLive { SecondsToAnswer = afterSeconds };
        live.Start();
        live.App.Seconds(27);
        Assert.Equal(asked, live.Asked);
    }

    [Theory]
    [InlineData(WatchedLive.Id, new[] { 20 })]
    [InlineData(WatchedLive.Id + 1, new[] { 5, 10, 15, 20 })]
    public void What_the_host_tells_of_this_live_need_not_be_asked(int mediaId, int[] asked)
    {
        using var live = new WatchedLive();
        live.Start();
        live.Hear("LiveStatus", "protobufBase64", Convert.ToBase64String(WatchedLive.Status(mediaId, "From the host")));
        Assert.Equal(mediaId == WatchedLive.Id, live.Titles.Contains("From the host"));
        live.App.Seconds(22);
        Assert.Equal(asked, live.Asked);
    }

    [Fact]
    public void After_the_end_nothing_is_asked_or_told()
    {
        using var live = new WatchedLive { SecondsToAnswer = 2 };
        live.Start();
        live.App.Seconds(6);
        live.Service.StopMediaPolling();
        live.App.Seconds(10);
        Assert.Equal((1, 0), (live.Asked.Count, live.Titles.Count));
    }

    [Fact]
    public void A_muted_microphone_is_silent_whatever_the_host_hears()
    {
        using var live = new WatchedLive();
        var heard = new List<int>();
        live.Service.LoudnessMeterPercentage.Subscribe(heard.Add);
        live.Start();
        live.Hear("Loudness", "percentage", 40L);
        live.State.MicMuted = true;
        live.App.Frames(2);
        live.Hear("Loudness", "percentage", 50L);
        live.App.Seconds(1.1f);
        live.State.MicMuted = false;
        live.App.Frames(2);
        // Muting gives -1 and hides the host's 50; unmuting gives 0, not an earlier level.
        Assert.Equal([0, 40, -1, -1, 0], heard);
    }
}
