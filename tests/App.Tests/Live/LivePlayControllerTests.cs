using Google.Protobuf;

namespace Tesmira.Features;

public class LivePlayControllerTests
{
    [Theory]
    [InlineData(null, true)]
    [InlineData(true, true)]
    [InlineData(false, false)]
    public void A_live_begins_when_the_microphone_may_be_used(bool? answer, bool begins)
    {
        using var live = new TestLive { AllowsMicrophone = answer };
        live.Start("Hello");
        Assert.Equal((begins, begins), (live.Play.OnAir.CurrentValue, live.State.IsOnAir));
        Assert.Equal(begins, live.Host.Heard.Contains("Media/Created 1 False"));
        Assert.Empty(live.Errors);
    }

    [Theory]
    [InlineData("fault media/create=500")]
    [InlineData("fault live/start=500")]
    [InlineData("stop")]
    public void A_start_that_fails_is_told_and_leaves_nothing_loading(string trouble)
    {
        using var live = new TestLive();
        live.Servers(trouble);
        live.Start("Hello");
        Assert.Single(live.Errors);
        Assert.Equal((false, false), (live.Play.OnAir.CurrentValue, live.Get<LoadingManager>().Loading.Value));
    }

    [Fact]
    public void A_live_ends_with_results()
    {
        using var live = new TestLive();
        live.Get<ModerationService>().Load();
        live.Until(() => live.Get<ModerationService>().ReplaceNGWordImmediate("slut") != "slut");
        live.Start("My slut era");
        Assert.Equal("My **** era", live.State.Title.Value);
        Assert.Equal(new StopLiveResult(true, 1, 0), live.Stop());
        Assert.Equal((false, 0), (live.Play.OnAir.CurrentValue, live.State.MediaId.Value));
    }

    [Fact]
    public void A_live_that_the_server_closed_ends_here_too()
    {
        using var live = new TestLive();
        live.Start("Hello");
        live.App.Finish(live.Get<MediaRepository>().FinishMediaAsync(1, CancellationToken.None));
        live.Until(() => live.Errors.Count > 0);
        Assert.Equal((false, ClientErrorCode.LiveOverEndTime), (live.Play.OnAir.CurrentValue, live.Errors[0].Code));
    }

    [Fact]
    public void What_the_host_tells_of_the_live_counts_unless_it_is_older_than_what_is_known()
    {
        using var live = new TestLive();
        live.Start("Hello");
        live.HearStatus(viewers: 5, likes: 2, hoursLeft: 1);
        live.HearStatus(viewers: 4, likes: 3, hoursLeft: 1);
        Assert.Equal((5, 2), (live.State.ViewCount.Value, live.State.LikeCount.Value));

        live.HearStatus(viewers: 4, likes: 2, hoursLeft: -1);
        live.Until(() => live.Errors.Count > 0);
        Assert.Equal((false, ClientErrorCode.LiveOverEndTime), (live.Play.OnAir.CurrentValue, live.Errors[0].Code));
    }

    [Fact]
    public void Trouble_that_stays_is_not_told_again_while_its_dialog_is_open()
    {
        using var live = new TestLive();
        live.Start("Hello");
        live.Get<ErrorHandler>().OnErrorHandleEntry.Subscribe(_ => { });
        var told = new List<int>();
        for (var i = 0; i < 4; i++)
        {
            live.HearStatus(ByteString.CopyFrom(0xFF));
            told.Add(live.Errors.Count);
        }
        live.HearStatus(viewers: 5, likes: 2, hoursLeft: 1);
        live.HearStatus(ByteString.CopyFrom(0xFF));
        told.Add(live.Errors.Count);
        Assert.Equal([1, 1, 1, 1, 2], told);
    }

    [Fact]
    public void Without_a_network_the_live_goes_on_and_can_be_ended_later()
    {
        using var live = new TestLive();
        live.Start("Hello");
        live.Servers("stop");
        Assert.Equal(default, live.Stop());
        Assert.Equal((1, true), (live.Errors.Count, live.Play.OnAir.CurrentValue));
        live.HearStatus(viewers: 5, likes: 2, hoursLeft: 1);
        Assert.Equal(5, live.State.ViewCount.Value);
        live.Servers("start");
        Assert.True(live.Stop().ShouldOpenLiveResults);
    }
}
