/*
 * Times only the call that hands a captured frame to the movie writer, ninety times, in a loop of
 * its own in place of the common measurement. Each round draws a frame, waits for the graphics
 * work to end and then starts the clock.
 */
using System.Diagnostics;
using System.Globalization;

namespace Benchmarks;

/// <summary>What recording costs the main thread beside drawing: reading a frame of 720 x 1280 and handing it to the encoder.</summary>
public sealed class Movie : Benchmark
{
    private const int Frames = 90;

    public override void SetUp() => new SceneObject("Camera").Add<Camera>().Clear = CameraClear.Color;

    public override string Measure()
    {
        using var app = TestApp.Start();
        SetUp();
        using var capture = new ScreenCapture(720, 1280, 0);
        using var writer = new MovieWriter(capture, Path.Combine(Path.GetTempPath(), Path.GetRandomFileName() + ".mp4"), MovieWriter.Codecs[0]);
        var times = new List<double>();
        for (var frame = 0; frame < Frames; frame++)
        {
            app.Frames();
            _ = AppHost.Current.Graphics.Picture;
            // Without this wait, drawing still queued on the GPU would be counted as recording.
            AppHost.Current.Window.Gpu.Gl.Finish();
            var start = Stopwatch.GetTimestamp();
            writer.Add((frame + 0.5) / MovieWriter.FrameRate);
            times.Add(Stopwatch.GetElapsedTime(start).TotalMilliseconds);
            Thread.Sleep(1000 / MovieWriter.FrameRate);
        }
        // The report reads by rank: of 90 sorted times, index 45 is the median and index 81 the
        // nine-in-ten bound.
        times.Sort();
        return string.Create(
            CultureInfo.InvariantCulture,
            $"{Name}: median {times[Frames / 2]:0.00} ms, nine in ten within {times[Frames * 9 / 10]:0.00} ms"
        );
    }
}
