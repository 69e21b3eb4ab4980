/*
 * Checks that lowering a BooleanCounter lets one waiting caller raise it again before the others
 * get through, so that the callers take turns.
 */
namespace Engine;

public class BooleanCounterTests
{
    [Fact]
    public void When_the_flag_goes_down_only_the_first_waiting_caller_raises_it()
    {
        using var app = TestApp.Start();
        var flag = new BooleanCounter();
        var held = flag.Increment();
        List<IDisposable> holders = [];
        for (var i = 0; i < 3; i++)
            HoldAsync().Forget();

        for (var turn = 1; turn <= 3; turn++)
        {
            held.Dispose();
            app.Frames(2);
            Assert.Equal(turn, holders.Count);
            // The newest holder keeps the flag up now, so the next turn has to dispose that one.
            held = holders[^1];
        }

        async Task HoldAsync()
        {
            await flag.WaitOffAsync(default);
            holders.Add(flag.Increment());
        }
    }
}
