/*
 * Exercises the client's requests, from the query string they build to the way failed calls and
 * maintenances reach the player. Most tests run against a Harbour, which signs in a player and
 * takes text commands that change how the server answers. Calls are started as tasks and may stay
 * pending; harbour.Until waits for a condition, and harbour.Finish returns a call's result or
 * throws its exception. Retry prompts are unfinished tasks kept in a list, so the test decides
 * when and how each question is answered.
 */
namespace Tesmira.Fishing;

public class RequestFlowTests
{
    [Fact]
    public void Parameters_go_out_under_their_names_and_in_their_order()
    {
        Assert.Equal("?", new GetUserRequest().ToQueryString());
        // A null value keeps its name with nothing after the equals sign, so the parameter is not
        // dropped.
        Assert.Equal("?lang=", new AreaListRequest(null).ToQueryString());
        // The ampersand must become %26 or it would split the query; ä goes out as its two UTF-8
        // bytes, %C3%A4.
        Assert.Equal("?host_user_id=a%26%C3%A4&area_id=3", new AreaLocationListRequest("a&ä", 3).ToQueryString());
        Assert.Equal("?display_place=2", new BannerListRequest(BannerDisplayPlace.MarinaLarge).ToQueryString());
        Assert.Equal(
            "?viewerCount=0&viewerOffset=0&mutualFollowCount=50&mutualFollowOffset=100",
            new UserInvitationListRequest(0, 0, 50, 100).ToQueryString()
        );
        Assert.Equal("{}", new UserGeneratorReceiveRequest().GetParams().ToJsonString());
        // In a JSON body a null list is written as null, not left out.
        Assert.Equal("""{"match_id":"m","location_id":1,"member_id_list":null}""", new MatchCreateRequest("m", 1, null).GetParams().ToJsonString());
    }

    [Fact]
    public void Requests_keep_their_order_during_retries_and_giving_up_ends_the_game_once()
    {
        using var harbour = new Harbour();
        var anna = harbour.SignIn("anna");
        var questions = new List<TaskCompletionSource<bool>>();
        var ends = 0;
        anna.Api.SetRetryPrompt(_ =>
        {
            questions.Add(new());
            return questions[^1].Task;
        });
        anna.Api.SetConnectionFailCallBack(() => ends++);

        // Area 99 is the call that fails here, and the call for area 1 has to queue behind it.
        var failing = anna.Api.GetAreaLocationList(99, anna.Id, default);
        var waiting = anna.Api.GetAreaLocationList(1, anna.Id, default);
        // Each answer is given only once its question has been asked: two retries raise questions
        // two and three, and the final false gives up.
        foreach (var (index, retry) in new[] { true, true, false }.Index())
        {
            harbour.Until(() => questions.Count > index);
            // The user data can still be fetched while the question is open; only the queued call
            // is held back.
            Assert.Equal(anna.Id, anna.Me.UserId);
            Assert.False(waiting.IsCompleted);
            questions[index].SetResult(retry);
        }
        // Giving up surfaces as a cancellation and releases the queue, so the waiting call now
        // gets its three locations, with the end callback run once.
        Assert.Throws<OperationCanceledException>(() => harbour.Finish(failing));
        Assert.Equal((3, 1), (harbour.Finish(waiting).Count, ends));

        using var leaving = new CancellationTokenSource();
        // Leaving by token while the fourth question is open also cancels the call, but it must
        // not count as giving up: ends stays at 1 and later calls still work.
        var left = anna.Api.GetAreaLocationList(99, anna.Id, leaving.Token);
        harbour.Until(() => questions.Count == 4);
        leaving.Cancel();
        Assert.ThrowsAny<OperationCanceledException>(() => harbour.Finish(left));
        Assert.Equal((3, 1), (anna.Ask(api => api.GetAreaLocationList(1, anna.Id, default)).Count, ends));
    }

    [Fact]
    public void Calls_that_fail_together_show_one_retry_prompt_and_background_calls_show_none()
    {
        using var harbour = new Harbour();
        var anna = harbour.SignIn("anna");
        // The token handed to the prompt is kept beside the answer, to check later that the open
        // question was withdrawn.
        var questions = new List<(TaskCompletionSource<bool> Answer, CancellationToken Withdrawn)>();
        anna.Api.SetRetryPrompt(withdrawn =>
        {
            questions.Add((new(), withdrawn));
            return questions[^1].Answer.Task;
        });
        using var leaving = new CancellationTokenSource();
        // The quiet call fails in the background; a second passes to show that it raises no
        // question.
        var quiet = anna.Api.Quietly.GetUserBetList(9999, leaving.Token);
        harbour.App.Seconds(1);
        Assert.Empty(questions);

        var bets = anna.Api.GetUserBetList(9999, leaving.Token);
        harbour.Until(() => questions.Count == 1);
        // This call fails while the question for the bets is still open, so it has to share that
        // prompt instead of adding another.
        var spots = anna.Api.GetAreaLocationList(99, anna.Id, leaving.Token);
        harbour.App.Seconds(1);
        Assert.Equal(anna.Id, anna.Me.UserId);
        Assert.Single(questions);
        // No question is ever answered, so only the shared token can end the three calls.
        leaving.Cancel();
        foreach (var call in (Task[])[quiet, bets, spots])
            Assert.ThrowsAny<OperationCanceledException>(() => harbour.Finish(call));
        Assert.True(questions[0].Withdrawn.IsCancellationRequested);
    }

    [Fact]
    public void A_maintenance_is_announced_an_hour_ahead_and_can_be_cancelled()
    {
        using var harbour = new Harbour();
        var anna = harbour.SignIn("anna");
        using var watch = new MaintenanceWatch(anna.Maintenance, anna.Api);
        var begun = watch.OnBegun.ToLiveList();
        var gone = watch.OnEnded.ToLiveList();
        // Fetching the user first makes a request, so the time is read after the server has been
        // heard from.
        double Remaining() => anna.Me is { } ? watch.OnChangeRemainTime.CurrentValue.TotalSeconds : 0;

        // The first number is the seconds until the start: 4000 lies beyond the hour of 3600 and
        // leaves the countdown at zero, while 120 starts it.
        harbour.Command("fishing-maintenance 4000 600");
        Assert.Equal(0, Remaining());
        harbour.Command("fishing-maintenance 120 600");
        Assert.InRange(Remaining(), 1, 120);
        // During the countdown ordinary calls still succeed, and the maintenance must not be
        // reported as ended.
        Assert.Equal("ok", anna.Ask(api => api.SendMatchResult("none", 0)));
        Assert.False(harbour.Finish(watch.InformMaintenances(default)));
        Assert.Empty(gone);

        harbour.Command("fishing-open");
        Assert.Equal(0, Remaining());
        // Waiting past the 120 seconds shows that the cancelled countdown no longer fires: nothing
        // has begun and one end was reported.
        harbour.App.Seconds(121);
        Assert.Equal((0, 1), (begun.Count, gone.Count));

        // With a third argument InformMaintenances returns true, and its text key appears both in
        // the announcement and in the notice at the start.
        harbour.Command("fishing-maintenance 120 600 Season");
        Assert.True(harbour.Finish(watch.InformMaintenances(default)));
        harbour.App.Seconds(121);
        Assert.Equal(
            [new("common_label_maintenance_announcement", "maintenance_season"), new("common_label_maintenance", "maintenance_season")],
            begun
        );

        // Two minutes on the clock bring the maintenance itself into force, so the next request
        // throws and adds a third notice, without passing for a lost connection.
        harbour.Command("clock +2m");
        anna.Api.SetConnectionFailCallBack(() => Assert.Fail("A maintenance is no failed connection."));
        Assert.Throws<InMaintenanceException>(() => anna.Me);
        Assert.Equal(3, begun.Count);
    }

    [Fact]
    public void An_unavailable_server_is_asked_again_and_does_not_cancel_a_maintenance()
    {
        using var harbour = new Harbour();
        var anna = harbour.SignIn("anna");
        using var watch = new MaintenanceWatch(anna.Maintenance, anna.Api);
        var gone = watch.OnEnded.ToLiveList();
        harbour.Command("fishing-maintenance 120 600");
        Assert.Equal(anna.Id, anna.Me.UserId);

        // Only the next user/get is answered with 503, so the quiet call succeeds by asking again;
        // the failure must not be taken for the end of the announced maintenance.
        harbour.Command("once user/get=503");
        Assert.Equal(anna.Id, harbour.Finish(anna.Api.Quietly.GetUserData(default)).UserId);
        Assert.Empty(gone);
    }

    /// <summary>
    /// The code arrives as a string: "20001" parses, while "-1" does not fit a uint and falls back
    /// to 7997. A body without an error object, or a JSON null, gives None and 0.
    /// </summary>
    [Theory]
    [InlineData("""{"statusCode":409,"error":{"code":"20001","trace":"t"}}""", ErrorType.Server, 20001)]
    [InlineData("""{"error":{"code":"-1"}}""", ErrorType.Server, 7997)]
    [InlineData("""{"ok":false}""", ErrorType.None, 0)]
    [InlineData("null", ErrorType.None, 0)]
    public void An_error_keeps_its_whole_body(string body, ErrorType type, uint code)
    {
        var error = ServerErrorHandler.VodoErrorToPumloError(body);
        Assert.Equal((type, code, body), (error.Type, error.Code, error.Message));
    }

    [Fact]
    public void The_sample_shops_are_open_now_by_their_times_in_seconds()
    {
        using var app = TestApp.Start();
        var shop = new ShopListApi { Request = new() }
            .GetMockResponse()
            .ShopList![0];
        var now = ObservableSystem.DefaultTimeProvider.GetUtcNow();

        // The ranges hold only if the stamps are read as seconds; the end lies a year ahead, with
        // slack for 365 or 366 days.
        Assert.InRange(DateTimeUtility.UnixTimeStampToDateTime(shop.StartTime), now.AddDays(-1), now.AddDays(1));
        Assert.InRange(DateTimeUtility.UnixTimeStampToDateTime(shop.EndTime), now.AddDays(363), now.AddDays(367));
    }
}
