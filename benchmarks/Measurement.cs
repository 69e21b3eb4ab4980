using System.Diagnostics;
using System.Globalization;

namespace Benchmarks;

/// <summary>
/// What the steady frames of a case cost. The work is that of all processors together, which a busy machine changes least.
/// </summary>
public sealed record Measurement(string Name, double Milliseconds, long Bytes, double Work)
{
    /// <summary>What a frame asks of the graphics card.</summary>
    public string Drawn { get; private init; } = "";

    // The runtime compiles what runs often a second time, better; that takes a while.
    private const double WarmUpSeconds = 2;
    private const double Seconds = 3;
    private const int FewestFrames = 30;
    private const int MostFrames = 1_000_000;

    public static Measurement Of(Benchmark benchmark)
    {
        using var app = TestApp.Start(
            benchmark.Options ?? new AppOptions { AssetRoots = [Folder("build/fonts"), Path.Combine(AppContext.BaseDirectory, "Files")] }
        );
        benchmark.SetUp();
        var times = new List<double>(MostFrames);
        Run(WarmUpSeconds);
        times.Clear();
        GC.Collect();
        var worked = Environment.CpuUsage.TotalTime;
        var counts = AppHost.Current.Window.Gpu.Counts;
        var before = counts with { };
        var allocated = GC.GetAllocatedBytesForCurrentThread();
        Run(Seconds);
        allocated = GC.GetAllocatedBytesForCurrentThread() - allocated;
        worked = Environment.CpuUsage.TotalTime - worked;
        benchmark.TearDown();
        times.Sort();
        return new Measurement(benchmark.Name, times[times.Count / 2], allocated / times.Count, worked.TotalMilliseconds / times.Count)
        {
            Drawn = benchmark.Draws ? Difference(before, counts, times.Count) : "",
        };

        void Run(double seconds)
        {
            var start = Stopwatch.GetTimestamp();
            while (times.Count < FewestFrames || (times.Count < MostFrames && Stopwatch.GetElapsedTime(start).TotalSeconds < seconds))
            {
                var frameStart = Stopwatch.GetTimestamp();
                benchmark.BeforeFrame();
                app.Frames();
                if (benchmark.Draws)
                    Draw();
                times.Add(Stopwatch.GetElapsedTime(frameStart).TotalMilliseconds);
                if (benchmark.Pause > TimeSpan.Zero)
                    Thread.Sleep(benchmark.Pause);
            }
        }
    }

    public override string ToString() =>
        string.Create(CultureInfo.InvariantCulture, $"{Name}: median {Milliseconds:0.00} ms, {Bytes} bytes, work {Work:0.00} ms{Drawn}");

    private static string Difference(GpuCounts before, GpuCounts now, int frames)
    {
        return $"; {Each(now.Draws, before.Draws)} draws of {Each(now.Triangles, before.Triangles)} triangles, changes: "
            + $"{Each(now.Programs, before.Programs)} programs, {Each(now.Textures, before.Textures)} textures, "
            + $"{Each(now.Settings, before.Settings)} settings; {Each(now.BytesSent, before.BytesSent)} bytes sent";

        long Each(long last, long first) => (last - first) / frames;
    }

    /// <summary>Without a display the picture is drawn when asked for; the card may still be at it when the call returns.</summary>
    private static void Draw()
    {
        _ = AppHost.Current.Graphics.Picture;
        AppHost.Current.Window.Gpu.Gl.Finish();
    }

    private static string Folder(string path)
    {
        for (var above = new DirectoryInfo(AppContext.BaseDirectory); above != null; above = above.Parent)
            if (Directory.Exists(Path.Combine(above.FullName, path)))
                return Path.Combine(above.FullName, path);
        throw new DirectoryNotFoundException(path);
    }
}
