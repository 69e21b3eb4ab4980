/// <summary>
/// Checks how tweens and sequences run over time, with most tests stepping a TestApp by frames or
/// seconds and reading plain variables or object transforms that the tweens write. Callbacks add to
/// lists or counters, so the order and number of calls can be compared as well as the values. Times
/// are chosen to fall between the ends of the steps or exactly on the last one, so changing a
/// duration means working out the expected numbers again.
/// </summary>
public class TweenTests
{
    [Fact]
    public void A_tween_leads_from_where_it_begins_to_its_exact_target()
    {
        using var app = TestApp.Start();
        var value = 0f;
        var completed = 0;
        var tween = Tween.To(() => value, read => value = read, 3, 0.5f).Delay(0.5f).With(Ease.Linear).Then(() => completed++);
        app.Seconds(0.4f);
        // Changed during the delay, so the tween has to read its start when it begins at 0.5, not
        // when it is created. At 0.75 it is then halfway from 1 to 3, at 2; from 0 it would be at
        // 1.5.
        value = 1;
        app.Seconds(0.35f);
        Assert.Equal(2, value, 0.1f);
        app.Seconds(0.25f);
        Assert.Equal((3f, 1, false), (value, completed, tween.IsPlaying));
    }

    [Fact]
    public void Kill_stops_without_callbacks_and_Complete_jumps_to_the_end()
    {
        using var app = TestApp.Start();
        var killed = 0f;
        var completed = 0f;
        var events = new List<string>();
        var first = Tween.Value(0, 1, 1, value => killed = value).With(Ease.Linear).Then(() => events.Add("killed"));
        var second = Tween.Value(0, 1, 1, value => completed = value).Then(() => events.Add("completed"));
        var ends = (first.Finished(), second.Finished());
        app.Seconds(0.5f);
        first.Kill();
        second.Complete();
        app.Seconds(1);
        Assert.Equal(0.5f, killed, 0.01f);
        Assert.Equal(1, completed);
        Assert.Equal(["completed"], events);
        // A killed tween skips its Then callback, yet the task from Finished still completes, so
        // code waiting for it does not hang.
        Assert.True(ends.Item1.IsCompletedSuccessfully && ends.Item2.IsCompletedSuccessfully);
    }

    [Fact]
    public void Cancelling_the_wait_kills_the_tween()
    {
        using var app = TestApp.Start();
        using var cancel = new CancellationTokenSource();
        var tween = Tween.Value(0, 1, 1, _ => { });
        var end = tween.Finished(cancel.Token);
        cancel.Cancel();
        // Both results are expected at once, without a frame in between.
        Assert.True(end.IsCanceled);
        Assert.False(tween.IsPlaying);
    }

    [Fact]
    public void Tweens_end_with_their_owner_and_on_demand()
    {
        using var app = TestApp.Start();
        var first = new SceneObject("first");
        var second = new SceneObject("second");
        // The third tween sits inside a sequence, so KillTweens has to find it there too. That is
        // checked by the scale, which must stand still after the call.
        var tweens = new[] { first.MoveTo(Vector3.One, 1), second.MoveTo(Vector3.One, 1), new Sequence().Append(second.ScaleTo(Vector3.Zero, 1)) };
        first.Destroy();
        app.Frames(2);
        Assert.Equal([false, true, true], tweens.Select(tween => tween.IsPlaying));
        second.KillTweens();
        var scale = second.LocalScale;
        app.Frames();
        Assert.False(tweens[1].IsPlaying);
        Assert.Equal(scale, second.LocalScale);
    }

    [Fact]
    public void A_sequence_plays_its_tweens_in_turn_each_from_the_current_value()
    {
        using var app = TestApp.Start();
        var position = 0f;
        var events = new List<string>();
        // The steps lie at 0 to 0.2 for the first move, 0.3 for the call, 0.3 to 0.4 for the
        // second move and 0.3 to 0.6 for the joined tween. Insert places its sequence at 0.05
        // without moving the others. So at 0.45 the position is already 5, but the end waits for
        // the joined tween until 0.6.
        var sequence = new Sequence()
            .Append(To(1, 0.2f).Then(() => events.Add("there")))
            .Wait(0.1f)
            .Call(() => events.Add("called"))
            .Append(To(5, 0.1f))
            .Join(Tween.Value(0, 1, 0.3f, _ => { }).Then(() => events.Add("joined")))
            .Insert(0.05f, new Sequence().Call(() => events.Add("inserted")));
        var end = sequence.Finished();

        app.Seconds(0.25f);
        Assert.Equal(["inserted", "there"], events);
        Assert.Equal(1, position);
        app.Seconds(0.2f);
        Assert.Equal(5, position);
        Assert.False(end.IsCompleted);
        app.Seconds(0.15f);
        Assert.True(end.IsCompletedSuccessfully);
        Assert.Equal(["inserted", "there", "called", "joined"], events);

        Tween To(float target, float seconds) => Tween.To(() => position, value => position = value, target, seconds);
    }

    /// <summary>
    /// One round takes 0.2 seconds, three take 0.6. Back and forth, the second round runs backwards
    /// and does not call, which leaves 2 calls, and the third runs forwards again and ends at 2. A
    /// frame of 0.5 seconds crosses two calls in a single step and must not lose any.
    /// </summary>
    [Theory]
    [InlineData(1 / 60f, false, 3)]
    [InlineData(0.5f, false, 3)]
    [InlineData(1 / 60f, true, 2)]
    public void A_repeated_sequence_starts_over_and_calls_again(float frame, bool backAndForth, int expectedCalls)
    {
        using var host = AppHost.Start(new AppOptions { Offscreen = true });
        var position = 0f;
        var calls = 0;
        new Sequence()
            .Append(Tween.To(() => position, value => position = value, 1, 0.1f))
            .Call(() => calls++)
            .Append(Tween.To(() => position, value => position = value, 2, 0.1f))
            .Repeat(3, backAndForth);
        for (var passed = 0f; passed < 0.61f; passed += frame)
            host.Step(frame);
        Assert.Equal(expectedCalls, calls);
        Assert.Equal(2, position);
    }

    [Fact]
    public void Every_ease_starts_at_0_and_ends_at_1_without_a_jump()
    {
        foreach (var ease in Enum.GetValues<Ease>())
        {
            var last = ease.At(0);
            for (var i = 1; i <= 1000; i++)
            {
                var next = ease.At(i / 1000f);
                // The limit is fifty times the step of a linear ease, 0.001, so steep curves pass
                // while a break in the curve is caught. A new Ease value is covered without a
                // change here.
                Assert.True(Math.Abs(next - last) < 0.05f, $"{ease} jumps at {i / 1000f}");
                last = next;
            }
            Assert.Equal(1, last);
        }
    }

    [Fact]
    public void Objects_move_through_points_jump_and_swing_back()
    {
        using var app = TestApp.Start();
        var mover = new SceneObject("mover");
        var jumper = new SceneObject("jumper");
        var swinger = new SceneObject("swinger");
        mover.MoveThrough([new(1, 0, 0), new(1, 1, 0)], 1).With(Ease.Linear);
        jumper.JumpTo(new(2, 0, 0), height: 3, jumps: 2, seconds: 1);
        swinger.PunchScale(new(0.5f), 0.2f);
        var widest = 0f;
        // The punch is over after 0.2 seconds, so its widest point has to be caught frame by
        // frame. The 30 frames end at 0.5 seconds.
        for (var i = 0; i < 30; i++)
        {
            app.Frames();
            widest = Math.Max(widest, swinger.LocalScale.X);
        }
        // The path is 2 long, so half the time leads to its corner. The jumper is then on the
        // ground between its two jumps, and at 0.75 at the top of the second.
        Assert.True(Vector3.Distance(mover.LocalPosition, new(1, 0, 0)) < 0.01f, mover.LocalPosition.ToString());
        Assert.Equal(1, jumper.LocalPosition.X, 0.01f);
        Assert.Equal(0, jumper.LocalPosition.Y, 0.01f);
        Assert.Equal(1.5f, widest, 0.05f);
        Assert.Equal(Vector3.One, swinger.LocalScale);
        app.Seconds(0.25f);
        Assert.Equal(3, jumper.LocalPosition.Y, 0.01f);
        app.Seconds(0.25f);
        Assert.Equal(new(2, 0, 0), jumper.LocalPosition);
    }
}
