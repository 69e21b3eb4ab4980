/*
 * Checks the cover that LoadingCover lays over the window during a wait: how its holds are
 * counted, what the back key does meanwhile, and which sign it displays. The tests take the cover
 * from a DialogStage and drive time and input through stage.App, so a state that needs frames is
 * read after they have run.
 */
namespace Tesmira.Core;

public class LoadingCoverTests
{
    [Fact]
    public void The_loading_cover_stays_while_anybody_holds_it_and_lies_below_dialogs()
    {
        using var stage = new DialogStage();
        var cover = stage.Get<LoadingCover>();
        var first = cover.Hold();
        var second = cover.Hold();
        first.Dispose();
        // A repeated Dispose must not count as a second release; the other hold is still open, so
        // the cover stays.
        first.Dispose();
        Assert.True(cover.IsShown);

        // The cover is still held here, so the tap can finish the question because the dialog lies
        // above it.
        var question = stage.Factory.MakeConfirmDialog().ShowDialogAsync("?", false, CancellationToken.None);
        stage.App.Seconds(0.5f);
        stage.App.Tap("OkButton");
        Assert.True(stage.App.Finish(question));

        cover.Clear();
        using var later = cover.Hold();
        // Clear has already dropped this hold, so releasing it late must not take away the newer
        // one.
        second.Dispose();
        Assert.True(cover.IsShown);
    }

    /// <summary>
    /// With null and 6 seconds a "Leave" object exists, and Escape cancels the work and hides the
    /// cover: (0, false, true). After 1 second it is absent and Escape does nothing. With true,
    /// Escape reaches the header's back button at once and the cover stays: (1, true, false).
    /// </summary>
    [Theory]
    [InlineData(true, 0, 1, true)]
    [InlineData(false, 6, 0, true)]
    [InlineData(null, 1, 0, true)]
    [InlineData(null, 6, 0, false)]
    public void The_back_key_closes_the_window_or_cancels_a_long_wait_or_is_ignored(bool? canLeave, float seconds, int backs, bool isShown)
    {
        using var stage = new DialogStage();
        var cover = stage.Get<LoadingCover>();
        var header = App.Assets.Load<ObjectTemplate>("Look/Header")!.Create(stage.Get<UIManager>().LowCanvas).GetBelow<TopBar>()!;
        var backCount = 0;
        header.Back.Subscribe(_ => backCount++);
        // A bool goes with a task that is already running, while null passes the function itself,
        // so that the wait can hand Silent a token and cancel it.
        var work = canLeave is { } can
            ? cover.ShowWhileAsync(Silent(CancellationToken.None), can)
            : cover.ShowWhileAsync(Silent, CancellationToken.None);

        stage.App.Frames();
        stage.App.Seconds(seconds);
        Assert.Equal(!isShown, stage.Get<UIManager>().CoverCanvas.FindDeep("Leave") != null);
        stage.App.Press(Key.Escape);
        stage.App.Seconds(0.5f);
        Assert.Equal((backs, isShown, !isShown), (backCount, cover.IsShown, work.IsCanceled));

        // Ends by cancellation alone, so the wait cannot finish by itself and blur the result.
        static Task<int> Silent(CancellationToken cancel) => new TaskCompletionSource<int>().Task.WaitAsync(cancel);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_splash_takes_the_place_of_the_tab_but_not_of_the_bubble_that_takes_touches(bool takesTouches)
    {
        using var stage = new DialogStage();
        using var wait = stage.Get<LoadingCover>().Hold(takesTouches);
        // The sign is looked up while active and kept, so the same object is checked before,
        // during and after the splash.
        var sign = stage.Get<UIManager>().CoverCanvas.FindDeep(takesTouches ? "Bubble" : "Tab")!;
        Assert.True(sign.Active);

        var splash = new SceneObject("Splash").Add<Splash>().Owner;
        stage.App.Frames(2);
        Assert.Equal(takesTouches, sign.Active);

        splash.Destroy();
        stage.App.Frames(2);
        Assert.True(sign.Active);
    }

    private sealed class Splash : Component, IShowsWait
    {
        bool IShowsWait.FillsWindow => true;
    }
}
