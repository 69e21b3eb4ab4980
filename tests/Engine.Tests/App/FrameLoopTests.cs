/// <summary>
/// Runs the real loop of AppHost, which blocks in Run until something calls Quit, and checks its
/// pace, its handling of errors and its pause. Whatever ends the loop must therefore be set up
/// before Run.
/// </summary>
public class FrameLoopTests
{
    private const int Frames = 20;

    [Fact]
    public void Frames_follow_the_target_rate_until_the_app_quits_even_after_errors()
    {
        using var host = AppHost.Start(new AppOptions { Offscreen = true });
        host.Log.Output = TextWriter.Null;
        var errors = new List<string>();
        var quitting = 0;
        App.Log.Written.Subscribe(entry => errors.Add(entry.Message));
        App.Lifecycle.Quitting.Subscribe(_ => quitting++);
        App.Screen.TargetFrameRate = 100;
        App.Frame.Join(Stage.Update, 0, () => throw new InvalidOperationException("broken"));
        QuitAsync().Forget();

        // Twenty frames at 100 per second take 0.2 s. The lower bound, 20 / 110 or about 0.18 s,
        // leaves a little slack for the clock.
        host.Run();

        // A busy machine may be late, but no frame comes early.
        Assert.InRange(App.Time.Real, Frames / 110.0, 10);
        Assert.Equal(["broken"], errors);
        // Quitting is announced when the host is disposed, not when the loop ends.
        Assert.Equal(0, quitting);
        host.Dispose();
        Assert.Equal(1, quitting);

        static async Task QuitAsync()
        {
            for (var frame = 0; frame < Frames; frame++)
                await App.Frame.Next(default);
            App.Lifecycle.Quit();
        }
    }

    [Fact]
    public void A_hidden_app_pauses_once_no_work_is_left()
    {
        using var host = AppHost.Start(new AppOptions { Offscreen = true });
        host.Lifecycle.SetPaused(true);
        var talk = App.Lifecycle.WorkWhilePaused();
        // Ending one piece of work must not pause the app while talk still lasts.
        App.Lifecycle.WorkWhilePaused().Dispose();
        App.Frame.Join(
            Stage.Update,
            0,
            () =>
            {
                if (App.Time.FrameCount < Frames)
                    return;
                talk.Dispose();
                // A paused loop runs no more callbacks, so Quit has to come from a timer. The 100
                // ms would let a loop that failed to pause count beyond 20 frames.
                Task.Delay(100).ContinueWith(_ => host.Lifecycle.Quit());
            }
        );

        host.Run();

        Assert.Equal(Frames, App.Time.FrameCount);
    }
}
