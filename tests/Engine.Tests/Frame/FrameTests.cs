/*
 * Checks the frame loop: the order of stages, waits, streams and systems, fixed steps, the work
 * budget, delays, limited waits and the return to the main thread. Tests start an app, register
 * callbacks or async methods on App.Frame, run frames by hand and compare what was recorded.
 * App.Frame and App.Time are static, so each test starts an app before it touches them and
 * disposes it at the end.
 */
using System.Collections;

public class FrameTests
{
    [Fact]
    public void Stages_run_in_order_and_waits_come_before_streams_and_systems()
    {
        using var app = TestApp.Start();
        var events = new List<string>();
        // Registers the system first and the wait last, the reverse of the expected order, so the
        // order within a stage cannot come from registration.
        foreach (var stage in Enum.GetValues<Stage>())
        {
            App.Frame.Join(stage, 0, () => events.Add($"{stage} system"));
            App.Frame.Each(stage).Subscribe(_ => events.Add($"{stage} stream"));
            Note(App.Frame.Yield(stage), $"{stage} wait").Forget();
        }
        // Joined after the order 0 system of Update, yet expected before it: the lower number runs
        // first.
        App.Frame.Join(Stage.Update, -1, () => events.Add("Update early system"));

        app.Frames();

        // New components start before each of Fixed, Update and Late, so the systems of Start run three times.
        var expected = Enum.GetValues<Stage>()
            .SelectMany(stage =>
                stage switch
                {
                    Stage.Fixed => (string[])["Start system", .. Of(stage)],
                    Stage.Update => ["Update wait", "Update stream", "Update early system", "Update system"],
                    Stage.Late => ["Start system", .. Of(stage)],
                    _ => Of(stage),
                }
            );
        Assert.Equal(expected, events);

        static string[] Of(Stage stage) => [$"{stage} wait", $"{stage} stream", $"{stage} system"];
        async Task Note(ValueTask wait, string text)
        {
            await wait;
            events.Add(text);
        }
    }

    [Fact]
    public void Yield_can_resume_in_the_same_frame_but_Next_cannot()
    {
        using var app = TestApp.Start();
        var frames = new Dictionary<string, int>();
        App.Frame.Join(Stage.Begin, 0, () => Start().Forget());
        async Task Start()
        {
            if (App.Time.FrameCount != 1)
                return;
            Note("yield", App.Frame.Yield(Stage.Late)).Forget();
            Note("next", App.Frame.Next(Stage.Late)).Forget();
            await App.Frame.Yield();
            // The await above resumed inside the default stage, so this wait asks for a stage
            // whose waits are already being resumed and has to go to frame 2.
            Note("yield in its own stage", App.Frame.Yield()).Forget();
        }
        async Task Note(string name, ValueTask wait)
        {
            await wait;
            frames[name] = App.Time.FrameCount;
        }

        app.Frames(3);

        Assert.Equal(1, frames["yield"]);
        Assert.Equal(2, frames["next"]);
        Assert.Equal(2, frames["yield in its own stage"]);
    }

    /// <summary>
    /// A step is 1/60 s: 30 frames of 1/30 s give two steps each, 240 frames of 1/240 s give one
    /// step in four frames, and both make 60. A frame of 0.3 s would need 18 steps but takes 5.
    /// </summary>
    [Theory]
    [InlineData(1 / 60f, 60, 60)]
    [InlineData(1 / 30f, 30, 60)]
    [InlineData(1 / 240f, 240, 60)]
    [InlineData(0.3f, 1, 5)]
    public void Fixed_steps_follow_the_clock_and_a_long_frame_takes_at_most_five(float seconds, int frames, int steps)
    {
        using var host = AppHost.Start(new AppOptions { Offscreen = true });
        var fixedSteps = 0;
        var last = 0;
        App.Frame.Join(Stage.Fixed, 0, () => fixedSteps++);
        App.Frame.Join(Stage.LastFixed, 0, () => last++);

        for (var i = 0; i < frames; i++)
            host.Step(seconds);

        Assert.InRange(fixedSteps, steps - 1, steps);
        // LastFixed runs once per fixed step, and once in a frame without any: at 1/240 s that is
        // 240 runs for about 60 steps.
        Assert.Equal(Math.Max(fixedSteps, frames), last);
    }

    [Fact]
    public void Long_work_gets_a_few_milliseconds_of_each_frame()
    {
        using var app = TestApp.Start();
        var steps = new List<int>();
        for (var worker = 0; worker < 3; worker++)
            WorkAsync().Forget();
        app.Frames(30);

        // Three workers take four steps each. A step blocks the thread for 5 ms, so 12 steps over
        // 6 to 12 frames mean one or two per frame on average.
        Assert.Equal(12, steps.Count);
        Assert.InRange(steps.Distinct().Count(), 6, 12);

        async Task WorkAsync()
        {
            for (var step = 0; step < 4; step++)
            {
                await App.Frame.WaitForBudget();
                steps.Add(App.Time.FrameCount);
                Thread.Sleep(5);
            }
        }
    }

    [Fact]
    public void A_delay_follows_its_clock_and_a_cancelled_one_ends_at_once()
    {
        using var app = TestApp.Start();
        App.Time.Scale = 0.5f;
        using var cancel = new CancellationTokenSource();
        var scaled = App.Frame.Delay(0.5f);
        var unscaled = App.Frame.Delay(0.5f, clock: Clock.Unscaled);
        var cancelled = App.Frame.Delay(5, cancel.Token);

        // At scale 0.5 the scaled clock reaches only 0.25 s here; it needs a full second for its
        // 0.5 s.
        app.Seconds(0.5f);
        Assert.True(unscaled.IsCompleted);
        Assert.False(scaled.IsCompleted);
        cancel.Cancel();
        // No frame runs between Cancel and this check, so the cancellation itself must complete
        // the task.
        Assert.True(cancelled.IsCanceled);
        app.Seconds(0.5f);
        Assert.True(scaled.IsCompleted);
    }

    [Fact]
    public void A_limited_wait_tells_whether_it_was_in_time_and_throws_when_cancelled()
    {
        using var app = TestApp.Start();
        using var cancel = new CancellationTokenSource();
        var work = new TaskCompletionSource();
        var isReady = false;
        var late = work.Task.Within(0.5f);
        var lateCondition = App.Frame.Until(() => isReady, 0.5f);
        var inTime = work.Task.Within(2);
        var conditionInTime = App.Frame.Until(() => isReady, 2);
        var cancelled = work.Task.Within(2, cancel.Token);

        // One second passes the limits of 0.5 s but not those of 2 s. Cancel comes before the work
        // ends, as the work would otherwise decide the cancelled wait.
        app.Seconds(1);
        cancel.Cancel();
        work.SetException(new IOException());
        isReady = true;
        app.Frames(1);

        // The work ended with an exception, yet inTime gives true: Within tells only that the task
        // ended and does not rethrow.
        Assert.Equal([false, false, true, true], new[] { late, lateCondition, inTime, conditionInTime }.Select(static wait => wait.Result));
        Assert.True(cancelled.IsCanceled);
    }

    [Fact]
    public void Work_of_other_threads_resumes_on_the_main_thread()
    {
        using var app = TestApp.Start();
        var main = Environment.CurrentManagedThreadId;
        Assert.Equal((main, true), app.Finish(LoadAsync()));

        static async Task<(int, bool)> LoadAsync()
        {
            var other = await Task.Run(() => Environment.CurrentManagedThreadId);
            return (Environment.CurrentManagedThreadId, other != Environment.CurrentManagedThreadId);
        }
    }

    [Fact]
    public void A_failing_system_is_reported_once_and_stops_nobody_else()
    {
        using var app = TestApp.Start();
        var others = 0;
        App.Frame.Join(Stage.Update, 0, () => throw new InvalidOperationException("broken"));
        App.Frame.Join(Stage.Update, 1, () => others++);

        app.Frames(3);

        Assert.Equal(3, others);
        app.ExpectError("broken");
    }

    [Fact]
    public void Waits_and_streams_of_steady_frames_allocate_nothing()
    {
        using var app = TestApp.Start();
        var resumed = 0;
        for (var i = 0; i < 50; i++)
        {
            LoopAsync().Forget();
            App.Frame.Each(Stage.Late).Subscribe(_ => resumed++);
            App.Frame.Watch(() => App.Time.Scale).Subscribe(_ => resumed++);
            App.Frame.Delay(1000).Forget();
        }
        Assert.Equal(0, Allocations.Of(() => app.Frames(50)));
        // Each of the 50 rounds adds two per frame, from the loop and the Late stream, and one for
        // the value Watch reports at the start, as Scale never changes. After 50 frames that is 50
        // * 101 = 5050; FrameCount keeps it right however many frames were run.
        Assert.Equal(50 * (2 * App.Time.FrameCount + 1), resumed);

        async Task LoopAsync()
        {
            while (true)
            {
                await App.Frame.Next();
                resumed++;
            }
        }
    }
}
