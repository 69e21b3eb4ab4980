/*
 * Starts the host and the boot scene, then steps the app until Home is on top and the avatar's
 * curtain is gone, or throws after 60 seconds. Cases that derive from it call this SetUp first and
 * build on the running program.
 */
using System.Diagnostics;
using Tesmira.Core;
using Tesmira.Desktop;
using Tesmira.Features;

namespace Benchmarks;

/// <summary>The program itself: Home with the user's avatar, which breathes and looks around. Without drawing.</summary>
public class Home : Benchmark
{
    private const double StartTimeout = 60;
    private static readonly ProgramOptions Program = ProgramOptions.Read(["--data", Path.Combine(Path.GetTempPath(), "tesmira-bench")]);

    public override AppOptions? Options => Program.ForApp();

    public override void SetUp()
    {
        HostApp.Start(Program.Host);
        App.Scene.LoadAsync("Tesmira/Scenes/Boot").Forget();
        var clock = Stopwatch.StartNew();
        while (!IsHomeShown)
        {
            if (clock.Elapsed.TotalSeconds > StartTimeout)
                throw new TimeoutException("The avatar does not come.");
            AppHost.Current.Step();
            Thread.Sleep(1);
        }
    }

    /// <summary>
    /// An inactive curtain still counts as present; it must have been removed.
    /// </summary>
    private static bool IsHomeShown => App.Scene.Get<Router>() is { Top: WindowType.Home } && App.Scene.Get<AvatarCurtain>(inactiveToo: true) == null;
}
