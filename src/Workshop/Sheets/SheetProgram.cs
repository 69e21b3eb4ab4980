namespace Tesmira.Workshop;

/// <summary>The real program with servers of its own, without a window and as fast as the machine can.</summary>
internal static class SheetProgram
{
    /// <summary>Returns when the work is done, and prints the errors that were logged meanwhile.</summary>
    public static void Run(string size, Func<TestApp, InProcessServers, Task> work)
    {
        var data = Directory.CreateTempSubdirectory("tesmira-sheets-").FullName;
        var options = ProgramOptions.Read(["--offscreen", "--language", "en", "--size", size, "--data", data]);
        var servers = Task.Run(() => InProcessServers.StartAsync(data)).GetAwaiter().GetResult();
        using (var app = TestApp.Start(Bench.WithTools(options.ForApp())))
        {
            HostApp.Start(options.Host with { StartsServers = false });
            app.Finish(App.Scene.LoadAsync(ProgramOptions.BootScene));
            app.Finish(work(app, servers), withinSeconds: float.MaxValue);
            foreach (var error in app.TakeErrors())
                Console.Error.WriteLine(error);
        }
        Task.Run(async () => await servers.DisposeAsync()).Wait();
        JourneyRunner.TryDelete(new DirectoryInfo(data));
    }
}
