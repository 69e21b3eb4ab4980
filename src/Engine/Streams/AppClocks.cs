namespace Engine;

/// <summary>
/// The stream library's default clocks. They are set once for the whole process and use the clocks of the app in the current
/// async context; without an app, time is the system's.
/// </summary>
internal static class AppClocks
{
    public static void Install()
    {
        ObservableSystem.DefaultTimeProvider = new AppTimeProvider();
        ObservableSystem.DefaultFrameProvider = new AppFrameProvider();
        ObservableSystem.RegisterUnhandledExceptionHandler(Log.Report);
    }

    private sealed class AppTimeProvider : TimeProvider
    {
        private static TimeProvider Clock => AppHost.Running?.Frame.Timers ?? System;

        public override DateTimeOffset GetUtcNow() => Clock.GetUtcNow();

        public override long GetTimestamp() => Clock.GetTimestamp();

        public override ITimer CreateTimer(TimerCallback callback, object? state, TimeSpan dueTime, TimeSpan period) =>
            Clock.CreateTimer(callback, state, dueTime, period);
    }

    private sealed class AppFrameProvider : FrameProvider
    {
        private static FrameProvider Updates => App.Frame.Provider(Stage.Update);

        public override long GetFrameCount() => Updates.GetFrameCount();

        public override void Register(IFrameRunnerWorkItem callback) => Updates.Register(callback);
    }
}
