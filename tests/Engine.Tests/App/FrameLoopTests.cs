public class FrameLoopTests
{
    [Fact]
    public void Frames_follow_the_asked_rate_until_the_app_quits_whatever_fails()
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

        host.Run();

        Assert.InRange(App.Time.FrameCount, 3, 32);
        Assert.InRange(App.Time.Real, 0.3, 2);
        Assert.Equal(["broken"], errors);
        Assert.Equal(0, quitting);
        host.Dispose();
        Assert.Equal(1, quitting);

        static async Task QuitAsync()
        {
            await App.Frame.Delay(0.3f, clock: Clock.Real);
            App.Lifecycle.Quit();
        }
    }
}
