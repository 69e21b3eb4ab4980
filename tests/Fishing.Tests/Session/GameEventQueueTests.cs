/*
 * Checks that GameEventQueue plays events one at a time and in order, whether they arrive before
 * or after Start. Send feeds it ids through Accept, and the handler given to Start records an id
 * and then holds the queue for a second. Clear ends a trip, after which Start may be called again
 * with a new handler.
 */
namespace Tesmira.Fishing;

public sealed class GameEventQueueTests : IDisposable
{
    private readonly TestApp _app = TestApp.Start();
    private readonly GameEventQueue _queue = new();
    private readonly List<int> _played = [];

    public void Dispose() => _app.Dispose();

    [Fact]
    public void Events_that_arrive_early_or_twice_or_during_a_cut_scene_play_once_and_in_order()
    {
        // These arrive before Start and must be kept, with the second 1 dropped.
        Send(1, 2, 1);
        _queue.Start(PlayForASecond, default);
        Send(2, 3);
        Assert.Equal([1], _played);

        _app.Frames(200);
        // Both ids have already played, so they are ignored even though the queue is idle.
        Send(3, 1);
        Assert.Equal([1, 2, 3], _played);
    }

    [Fact]
    public void A_cancelled_event_does_not_hold_up_the_next()
    {
        _queue.Start(next => next.EventId == 1 ? Task.FromCanceled(new(canceled: true)) : PlayForASecond(next), default);
        Send(1, 2);
        Assert.Equal([2], _played);
    }

    [Fact]
    public void A_new_trip_starts_counting_again_and_plays_no_event_of_the_last_one()
    {
        using var trip = new CancellationTokenSource();
        _queue.Start(PlayForASecond, trip.Token);
        Send(1, 2);
        trip.Cancel();
        _queue.Clear();
        // After Clear, id 1 counts as new, while the 2 left from the cancelled trip must not play.
        Send(1);
        _queue.Start(PlayForASecond, default);

        _app.Frames(200);
        Assert.Equal([1, 1], _played);
    }

    [Fact]
    public void A_reset_ends_an_event_that_never_completes()
    {
        _queue.Start(_ => new TaskCompletionSource().Task, default);
        Send(1, 2);
        _queue.Clear();
        _queue.Start(PlayForASecond, default);
        // The first id after Clear need not be 1: 3 plays at once, without waiting for earlier
        // ones.
        Send(3);
        Assert.Equal([3], _played);
    }

    private void Send(params int[] ids) => Array.ForEach(ids, id => _queue.Accept(new(id, GameEventType.FirstHalfPhaseStart)));

    private async Task PlayForASecond(GameEvent next)
    {
        // Recorded before the pause, so _played lists events that have started, not finished.
        _played.Add(next.EventId);
        await App.Frame.Delay(1);
    }
}
