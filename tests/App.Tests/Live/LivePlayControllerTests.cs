/*
 * Drives a whole live through TestLive, from permission and creation to its end, and checks what
 * the program, the host and the servers each end up believing. Most tests arrange trouble first
 * with ServerCommand, then start the live and compare live.Play, live.State and the collected
 * live.Errors. App.Finish runs one task to its end, while Until waits for effects that no returned
 * task stands for. PC lives take a longer path: PreparePCLiveAsync offers a media in PCLiveMedia,
 * and StartPCLiveAsync puts that media on air.
 */
using Google.Protobuf;

namespace Tesmira.Features;

public class LivePlayControllerTests
{
    /// <summary>
    /// A null answer counts as permission; only an explicit false keeps the live off air. That
    /// refusal reports no error, so Errors is empty in all three cases.
    /// </summary>
    [Theory]
    [InlineData(null, true)]
    [InlineData(true, true)]
    [InlineData(false, false)]
    public void A_live_begins_once_the_microphone_is_permitted(bool? answer, bool begins)
    {
        using var live = new TestLive();
        ((QuietDevice)live.Get<IAppPermission>()).AllowsMicrophone = answer;
        live.Start("Hello");
        Assert.Equal((begins, begins), (live.Play.OnAir.CurrentValue, live.State.IsOnAir));
        Assert.Equal(begins, live.Host.Received.Contains("Media/Created 1 False"));
        Assert.Empty(live.Errors);
    }

    [Theory]
    [InlineData("fault media/create=500")]
    [InlineData("fault live/start=500")]
    [InlineData("stop")]
    public void A_failed_start_is_reported_and_ends_the_loading_screen(string trouble)
    {
        using var live = new TestLive();
        // The trouble has to be in place before Start, because the cases hit different steps:
        // creating the media, starting it, or reaching the servers at all. Each must leave one
        // error and no loading screen.
        live.ServerCommand(trouble);
        live.Start("Hello");
        Assert.Single(live.Errors);
        Assert.Equal((false, false), (live.Play.OnAir.CurrentValue, live.Get<LoadingManager>().Loading.CurrentValue));
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_live_whose_owner_leaves_while_it_starts_is_ended_on_the_servers(bool isFromPc)
    {
        using var live = new TestLive();
        using var leaving = new CancellationTokenSource();
        var post = new MediaCreatePost("Hello") { IsCustomRtmp = isFromPc };
        // StartPCLiveAsync takes the media that the preparation offers, so a PC live must be
        // prepared to the end first. Without this step PCLiveMedia would have nothing to pass on.
        if (isFromPc)
            live.App.Finish(live.Play.PreparePCLiveAsync(post, autoTweet: false, default));
        live.ServerCommand("once live/start=late");
        var start = isFromPc
            ? live.Play.StartPCLiveAsync(live.Play.PCLiveMedia.CurrentValue!, "avatar_home", leaving.Token)
            : live.Play.StartLiveAsync(post, false, "avatar_home", false, null, leaving.Token);
        // The servers must already count the live as on air while the program still waits for the
        // late reply. Cancelling earlier could leave nothing to end, and the test would not show
        // that the abandoned live is closed there.
        live.UntilOnAirAtServers(true);
        leaving.Cancel();
        live.UntilOnAirAtServers(false);
        // The start must end as cancelled, not as failed or completed, and the PC media must be
        // withdrawn as well.
        Assert.Equal((true, false, null), (start.IsCanceled, live.Play.OnAir.CurrentValue, live.Play.PCLiveMedia.CurrentValue));
    }

    /// <summary>
    /// From 1 to 3 guests is the normal range, tested here by 0 and 4 outside it and 3 inside. A
    /// password of four characters passes and one of five does not. The 99 guests are accepted with
    /// IsAvailableAprilFool set.
    /// </summary>
    [Theory]
    [InlineData(0, "", false, false)]
    [InlineData(4, "", false, false)]
    [InlineData(3, "12345", false, false)]
    [InlineData(3, "1234", false, true)]
    [InlineData(99, "", true, true)]
    public void A_collab_needs_a_valid_number_of_guests_and_a_valid_password(int guests, string password, bool isEvent, bool begins)
    {
        using var live = new TestLive();
        live.State.IsAvailableAprilFool.Value = isEvent;
        live.Start(
            new MediaCreatePost("Hello")
            {
                IsCollab = true,
                GuestsLimit = guests,
                Password = password,
            }
        );
        // A refused start leaves OnAirMedia null, so the guest limit reads as null too; the next
        // line expects exactly one error, with code 13000.
        Assert.Equal(begins ? guests : null, live.State.OnAirMedia?.Collab.GuestsLimit);
        Assert.Equal(begins ? [] : [13000u], live.Errors.Select(error => error.Code));
    }

    [Fact]
    public void A_PC_live_waits_for_its_start_and_sends_no_motion_until_it_is_switched()
    {
        using var live = new TestLive();
        var post = new MediaCreatePost("Hello") { IsCustomRtmp = true, BroadcastingMethod = Media.BroadcastingMethodRtmp };
        live.App.Finish(live.Play.PreparePCLiveAsync(post, autoTweet: false, default));
        // The first offer is finished without ever going on air, and a second one is prepared. The
        // media must therefore be read after the second preparation, since the first is over by
        // then.
        live.App.Finish(live.Play.FinishPCLiveMediaAsync(live.Play.PCLiveMedia.CurrentValue!));
        live.App.Finish(live.Play.PreparePCLiveAsync(post, autoTweet: false, default));
        var media = live.Play.PCLiveMedia.CurrentValue!;
        // Preparing yields a media with a streaming key of 32 characters, yet the live is not on
        // air until StartPCLiveAsync.
        Assert.Equal((false, 32), (live.State.IsOnAir, media.StreamingServer.StreamingKey.Length));

        live.App.Finish(live.Play.StartPCLiveAsync(media, "avatar_home", default));
        Assert.Equal((true, false), (live.State.CustomRtmp.Value, live.Get<SarnetMotionSyncService>().SarnetActive.CurrentValue));
        // The switch takes two steps: the servers change the broadcasting method, then the
        // returned media is handed to the state. IsClientRendering follows from that second step.
        var switched = live.App.Finish(live.Get<MediaRepository>().SwitchMediaAsync(new(media.MediaId, 0, Media.BroadcastingMethodCr), default));
        live.State.SetMediaForLiveSwitch(switched.Result);
        Assert.True(live.State.IsClientRendering.Value);
        Assert.Empty(live.Errors);
    }

    [Fact]
    public void A_PC_live_whose_start_fails_is_offered_again_with_its_key()
    {
        using var live = new TestLive();
        var post = new MediaCreatePost("Hello") { IsCustomRtmp = true, BroadcastingMethod = Media.BroadcastingMethodRtmp };
        live.App.Finish(live.Play.PreparePCLiveAsync(post, autoTweet: false, default));
        var offered = new List<Media>();
        // Subscribing after the preparation delivers the current offer at once, so offered[0]
        // exists before the start. Nulls are filtered out, so the list holds offers only.
        using var offers = live.Play.PCLiveMedia.WhereNotNull().Subscribe(offered.Add);
        live.ServerCommand("fault live/start=500");
        live.App.Finish(live.Play.StartPCLiveAsync(offered[0], "avatar_home", default));
        // The same media appears twice: once on subscribing and once more after the failed start,
        // so the user can retry with the same key.
        Assert.Equal([offered[0], offered[0]], offered);
        Assert.Single(live.Errors);
    }

    [Fact]
    public void A_live_masks_bad_words_in_its_title_and_ends_with_results()
    {
        using var live = new TestLive();
        live.Get<ModerationService>().Load();
        // Load only begins the loading. The word comes back unchanged until the list is usable, so
        // a changed result is the signal to go on; a live started earlier could keep its title
        // unmasked.
        live.Until(() => live.Get<ModerationService>().ReplaceNGWordImmediate("slut") != "slut");
        live.Start("My slut era");
        Assert.Equal("My **** era", live.State.Title.Value);
        Assert.Equal(new StopLiveResult(true, 1, 0), live.Stop());
        Assert.Equal((false, 0), (live.Play.OnAir.CurrentValue, live.State.MediaId.Value));
    }

    [Fact]
    public void A_live_closed_by_the_server_ends_in_the_program_too()
    {
        using var live = new TestLive();
        live.Start("Hello");
        // This ends the live through the repository and bypasses live.Play, so the program has to
        // learn of the end by itself. That happens later, hence the wait for an error.
        live.App.Finish(live.Get<MediaRepository>().FinishMediaAsync(1, CancellationToken.None));
        live.Until(() => live.Errors.Count > 0);
        Assert.Equal((false, ClientErrorCode.LiveOverEndTime), (live.Play.OnAir.CurrentValue, live.Errors[0].Code));
    }

    [Fact]
    public void The_hosts_status_of_the_live_is_used_unless_a_newer_one_is_known()
    {
        using var live = new TestLive();
        live.Start("Hello");
        live.SendStatusFromHost(viewers: 5, likes: 2, hoursLeft: 1);
        // Fewer viewers than the known 5 mark this status as older, and it is dropped as a whole:
        // its 3 likes are not taken either, and the state stays at (5, 2).
        live.SendStatusFromHost(viewers: 4, likes: 3, hoursLeft: 1);
        Assert.Equal((5, 2), (live.State.ViewCount.Value, live.State.LikeCount.Value));

        // The viewer count is again below 5, but a live past its end time is ended all the same.
        live.SendStatusFromHost(viewers: 4, likes: 2, hoursLeft: -1);
        live.Until(() => live.Errors.Count > 0);
        Assert.Equal((false, ClientErrorCode.LiveOverEndTime), (live.Play.OnAir.CurrentValue, live.Errors[0].Code));
    }

    [Fact]
    public void An_older_status_does_not_undo_a_change_of_game()
    {
        using var live = new TestLive();
        live.Start("Hello");
        live.State.SetPlayingLiveGame(new LiveGame { GameId = 2 });
        // Two of the following statuses leave game 2 in place, and the third sets the game to 0.
        // The protection is thus limited, and later statuses count again.
        live.State.IgnoreNextSetPlayingLiveGame();
        var playing = new List<int>();
        for (var i = 0; i < 3; i++)
        {
            live.SendStatusFromHost(viewers: 5, likes: 2, hoursLeft: 1);
            playing.Add(live.State.PlayingLiveGameId);
        }
        Assert.Equal([2, 2, 0], playing);
    }

    [Fact]
    public void A_lasting_error_is_not_reported_again_while_its_dialog_is_open()
    {
        using var live = new TestLive();
        live.Start("Hello");
        // Marking the router as open stands for an error dialog that the user has not closed yet.
        live.View.Router.MarkAsOpen();
        var errorCounts = new List<int>();
        for (var i = 0; i < 4; i++)
        {
            // A single 0xFF byte announces a further byte that never comes, so it cannot be parsed
            // as a protobuf message and each send fails in the same way.
            live.SendStatusFromHost(ByteString.CopyFrom(0xFF));
            errorCounts.Add(live.Errors.Count);
        }
        // One good status ends the row of failures. The next bad one is then reported although the
        // router is still marked as open, which takes the count from 1 to 2.
        live.SendStatusFromHost(viewers: 5, likes: 2, hoursLeft: 1);
        live.SendStatusFromHost(ByteString.CopyFrom(0xFF));
        errorCounts.Add(live.Errors.Count);
        Assert.Equal([1, 1, 1, 1, 2], errorCounts);
    }

    [Fact]
    public void A_live_survives_a_network_failure_and_can_be_ended_later()
    {
        using var live = new TestLive();
        live.Start("Hello");
        live.ServerCommand("stop");
        // With the servers down, Stop returns the default result and reports one error, but the
        // live stays on air. Statuses from the host still apply, and a second Stop succeeds once
        // the servers are back.
        Assert.Equal(default, live.Stop());
        Assert.Equal((1, true), (live.Errors.Count, live.Play.OnAir.CurrentValue));
        live.SendStatusFromHost(viewers: 5, likes: 2, hoursLeft: 1);
        Assert.Equal(5, live.State.ViewCount.Value);
        live.ServerCommand("start");
        Assert.True(live.Stop().ShouldOpenLiveResults);
    }

    [Fact]
    public void A_lost_status_is_not_reported_while_the_live_is_visible()
    {
        using var live = new TestLive();
        live.Start("Hello");
        var viewer = live.Watch("ben");
        List<ErrorHandleEntry> shown = [];
        using var errors = viewer.Get<ErrorHandler>().OnEntry.Subscribe(shown.Add);
        live.ServerCommand("fault live/status/get=500");
        using var card = new CancellationTokenSource();
        live.App.Finish(viewer.Get<DownloadClientRenderingViewerViewModel>().FetchOwnerStreamerAsync(card.Token));
        // An entry whose wait is already completed does not hold anything up for an answer from
        // the user. Assert.All also passes on an empty list, so the next line makes sure that
        // errors did occur.
        Assert.All(shown, static entry => Assert.True(entry.WaitAsync(CancellationToken.None).IsCompleted));
        Assert.NotEmpty(shown);
    }
}
