/// <summary>
/// Checks in which order and how often a ReactiveProperty hands out its values when handlers set
/// it, subscribe, unsubscribe or dispose it during a callback. Handlers write to _log and each test
/// compares the log as a whole, so a repeated, missing or misplaced call fails it. xUnit makes a
/// new instance for each test, so _log starts empty.
/// </summary>
public class ReactivePropertyTests
{
    private readonly List<string> _log = [];

    [Fact]
    public void All_subscribers_get_all_values_in_order()
    {
        var property = new ReactiveProperty<int>(1);

        // The first handler changes the value while it subscribes. Later both handlers answer the 6 by setting 7.
        property.Subscribe(value =>
        {
            _log.Add($"first {value}");
            if (value is 1 or 2 or 6)
                property.Value++;
        });
        property.Subscribe(value =>
        {
            _log.Add($"second {value}");
            // Value still reads 6 here although the first handler has already set 7. Both
            // increments therefore give 7, each handler logs it once, and no 8 follows.
            if (value == 6)
                property.Value++;
        });
        property.Value = 6;

        Assert.Equal([.. (string[])["first 1", "first 2", "first 3", "second 3"], .. (string[])["first 6", "second 6", "first 7", "second 7"]], _log);
    }

    [Fact]
    public void Subscribing_or_unsubscribing_within_a_callback_repeats_no_value()
    {
        var property = new ReactiveProperty<int>();
        IDisposable? leaving = null;
        var late = new SerialDisposable();
        property.Subscribe(value =>
        {
            // Subscribing logs "late 1" at once; the 1 that is still being handed out must not
            // reach this handler again.
            if (value == 1)
                late.Disposable = property.Subscribe(value => _log.Add($"late {value}"));
            // Runs before the leaving handler has its turn, so no "leaving 2" is logged. The
            // initial 0 skips this branch while leaving is still null.
            if (value == 2)
                leaving!.Dispose();
        });
        leaving = property.Subscribe(value => _log.Add($"leaving {value}"));
        property.Subscribe(value => _log.Add($"staying {value}"));
        property.Where(static value => value == 2).Take(1).Subscribe(value => _log.Add($"once {value}"));

        property.Value = 1;
        property.Value = 2;
        property.Value = 3;

        Assert.Equal(
            [
                .. (string[])["leaving 0", "staying 0", "late 1", "leaving 1", "staying 1"],
                .. (string[])["staying 2", "once 2", "late 2", "staying 3", "late 3"],
            ],
            _log
        );
    }

    [Fact]
    public void A_handler_may_end_the_property_while_it_subscribes()
    {
        var property = new ReactiveProperty<int>(1);
        property.Subscribe(value => _log.Add($"first {value}"), _ => _log.Add("first ends"));
        // The property ends inside this Subscribe call, yet the new subscriber must hear of the
        // end too, after the first one.
        property.Subscribe(_ => property.Dispose(), _ => _log.Add("second ends"));

        Assert.Equal(["first 1", "first ends", "second ends"], _log);
        Assert.Throws<ObjectDisposedException>(() => property.Value = 2);
    }

    [Fact]
    public void A_property_made_from_a_stream_also_gives_all_values_in_order()
    {
        var source = new ReactiveProperty<int>(1);
        var half = source.Select(static value => value / 2).ToReadOnlyReactiveProperty();
        half.Subscribe(value =>
        {
            _log.Add($"{value}");
            // The source goes 1, 3, 5, which halves to 0, 1, 2; at 2 the handler stops adding.
            if (value < 2)
                source.Value += 2;
        });
        Assert.Equal(["0", "1", "2"], _log);

        half.Dispose();
        source.Value = 100;
        // Once disposed, half keeps its last value; following the source would have made it 50.
        Assert.Equal(2, half.CurrentValue);
    }
}
