using System.Diagnostics;
using System.Globalization;
using System.Runtime;

namespace Benchmarks;

/// <summary>
/// What the steady frames of a case cost. "Work" is the processor time of all threads, which a busy machine changes least.
/// </summary>
public sealed record Measurement(string Name, double Milliseconds, long Bytes, double Work)
{
    /// <summary>What a frame asks of the graphics card.</summary>
    public string Drawn { get; private init; } = "";

    private const int NameWidth = 40;

    // The runtime recompiles code that runs often, with more optimisation. Until that is done it takes up to a fifth of the processor time.
    private const double WarmUpSeconds = 2;
    private const double MaxCompilingSeconds = 0.03;
    private const int MaxWarmUps = 10;
    private const double Seconds = 3;
    private const int MinFrames = 30;
    private const int MaxFrames = 1_000_000;

    public static Measurement Of(Benchmark benchmark)
    {
        using var app = TestApp.Start(
            benchmark.Options ?? new AppOptions { AssetRoots = [Folder("build/fonts"), Path.Combine(AppContext.BaseDirectory, "Files")] }
        );
        benchmark.SetUp();
        var times = new List<double>(MaxFrames);
        WarmUp();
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

        void WarmUp()
        {
            for (var i = 0; i < MaxWarmUps; i++)
            {
                var compiling = JitInfo.GetCompilationTime();
                Run(WarmUpSeconds);
                times.Clear();
                if ((JitInfo.GetCompilationTime() - compiling).TotalSeconds < MaxCompilingSeconds)
                    return;
            }
        }

        void Run(double seconds)
        {
            var start = Stopwatch.GetTimestamp();
            while (times.Count < MinFrames || (times.Count < MaxFrames && Stopwatch.GetElapsedTime(start).TotalSeconds < seconds))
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

    /// <summary>Names the columns of each line that follows.</summary>
    public static string Head =>
        $"{"", -NameWidth}{"frame", 10}{"work", 10}{"allocated", 12}{"draws", 8}{"triangles", 11}{"changes of program, texture, setting", 38}{"sent", 10}";

    public override string ToString() =>
        string.Create(CultureInfo.InvariantCulture, $"{Name, -NameWidth}{Milliseconds, 7:0.00} ms{Work, 7:0.00} ms{Bytes, 10:N0} B{Drawn}");

    private static string Difference(GpuCounts before, GpuCounts now, int frames)
    {
        var changes = string.Create(
            CultureInfo.InvariantCulture,
            $"{Each(now.Programs, before.Programs)} / {Each(now.Textures, before.Textures)} / {Each(now.Settings, before.Settings)}"
        );
        return string.Create(
            CultureInfo.InvariantCulture,
            $"{Each(now.Draws, before.Draws), 8}{Each(now.Triangles, before.Triangles), 11:N0}{changes, 38}{Each(now.BytesUploaded, before.BytesUploaded) / 1000, 7} KB"
        );

        long Each(long last, long first) => (last - first) / frames;
    }

    /// <summary>Without a display the picture is drawn when asked for; the graphics card may still be drawing when the call returns.</summary>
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
