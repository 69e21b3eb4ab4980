/// <summary>
/// Checks when streams deliver: within a frame, over stepped time, when a subscriber throws and
/// around changes of a list. Tests that need frames, time or the log start a TestApp and move it on
/// by hand with Frames or Seconds; Signal and ReactiveList are tested without one. Most handlers
/// collect what they receive as strings, so one comparison covers both content and order.
/// </summary>
public class StreamTests
{
    [Fact]
    public void Frame_operators_reduce_the_values_of_a_frame_to_one()
    {
        using var app = TestApp.Start();
        var source = new Subject<int>();
        var events = new List<string>();
        source.LastOfFrame().Subscribe(value => events.Add($"{App.Time.FrameCount} last {value} {App.Frame.Stage}"));
        source.DebouncedByFrame().Subscribe(value => events.Add($"{App.Time.FrameCount} debounced {value} {App.Frame.Stage}"));
        source.FirstOfFrame().Subscribe(value => events.Add($"{App.Time.FrameCount} first {value} {App.Frame.Stage}"));
        // One array is taken per frame, at Animate. Four frames empty the queue, and a fifth would
        // make Dequeue throw.
        var frames = new Queue<int[]>([
            [1, 2],
            [3, 4],
            [],
            [],
        ]);
        App.Frame.Join(
            Stage.Animate,
            0,
            () =>
            {
                foreach (var value in frames.Dequeue())
                    source.OnNext(value);
            }
        );

        app.Frames(4);

        // The debounced 2 arrives in frame 2 although 3 follows in the same frame, because Update
        // runs before Animate. The empty frames 3 and 4 show that no value is repeated.
        Assert.Equal(
            ["1 first 1 Animate", "1 last 2 EndOfFrame", "2 debounced 2 Update", "2 first 3 Animate", "2 last 4 EndOfFrame", "3 debounced 4 Update"],
            events
        );
    }

    [Fact]
    public void Time_operators_follow_the_stepped_clock()
    {
        using var app = TestApp.Start();
        var ticks = 0;
        var late = false;
        using var interval = Observable.Interval(TimeSpan.FromSeconds(0.1)).Subscribe(_ => ticks++);
        Observable.Return(1).Delay(TimeSpan.FromSeconds(0.5)).Subscribe(_ => late = true);
        app.Seconds(0.45f);
        // Ticks at 0.1, 0.2, 0.3 and 0.4 make four by 0.45. The delayed value is due at 0.5, so it
        // comes with the next step, which ends at 0.55.
        Assert.Equal((4, false), (ticks, late));
        interval.Dispose();
        app.Seconds(0.1f);
        Assert.Equal((4, true), (ticks, late));
    }

    [Fact]
    public void An_error_in_a_subscriber_is_logged_and_ends_nothing()
    {
        using var app = TestApp.Start();
        var source = new Subject<int>();
        var kept = 0;
        source.Subscribe(_ =>
        {
            kept++;
            throw new InvalidOperationException("kept");
        });
        // Neither call may throw: the exception goes to the log instead, and the subscription
        // lives on to count the second value.
        source.OnNext(1);
        source.OnNext(2);
        Assert.Equal(2, kept);
        app.ExpectError("kept");
    }

    [Fact]
    public void A_signal_passes_errors_to_its_publisher_and_skips_former_subscribers()
    {
        var signal = new Signal<int>();
        var events = new List<string>();
        IDisposable? second = null;
        signal.Subscribe(value =>
        {
            events.Add($"first {value}");
            second!.Dispose();
        });
        second = signal.Subscribe(value => events.Add($"second {value}"));
        // Subscribed last, so a "second 1" would already be in the list when this ends Emit.
        signal.Subscribe(_ => throw new InvalidOperationException());
        Assert.Throws<InvalidOperationException>(() => signal.Emit(1));
        Assert.Equal(["first 1"], events);
    }

    [Fact]
    public void Lists_publish_each_change_after_it_happened()
    {
        var list = new ReactiveList<string>();
        var events = new List<string>();
        list.Changes.Subscribe(change => events.Add($"{change.Kind} {change.Index} {change.Old}>{change.New}, {list.Count} left"));

        // The list is empty, so this publishes nothing, unlike the Clear at the end.
        list.Clear();
        list.Add("b");
        list.Insert(0, "a");
        list[1] = "c";
        list.Remove("a");
        list.Clear();

        Assert.Equal(["Added 0 >b, 1 left", "Added 0 >a, 2 left", "Replaced 1 b>c, 2 left", "Removed 0 a>, 1 left", "Cleared -1 >, 0 left"], events);
    }
}
