/*
 * Times single video frames in a loop of its own. SetUp starts the player; Measure then runs the
 * app frame by frame, times the rounds that bring a new picture, and stops after 150 of them or at
 * the player's first error.
 */
using System.Diagnostics;
using Tesmira.Core;

namespace Benchmarks;

/// <summary>What each new frame of a playing 720p video costs the main thread: taking it over and sending it to the graphics card.</summary>
public sealed class WorldMedia : Benchmark
{
    private const int Frames = 150;

    private MediaPlayer _player = null!;

    public override void SetUp()
    {
        _player = new SceneObject("Screen").Add<MediaPlayer>();
        _player.OpenFile(Path.Combine(AppSetup.ContentFolder, "master/files/worlds/world_lobby/videos/hills.mp4"), play: true);
    }

    public override string Measure()
    {
        using var app = TestApp.Start();
        SetUp();
        var gpu = AppHost.Current.Window.Gpu;
        var times = new List<double>();
        var version = 0;
        while (times.Count < Frames && _player.Error is null)
        {
            Thread.Sleep(1000 / 60);
            var start = Stopwatch.GetTimestamp();
            app.Frames();
            // A round without a new picture is not counted; the version tells whether the picture
            // has changed.
            if (_player.Texture is not { } frame || frame.Version == version)
                continue;
            version = frame.Version;
            frame.HandleOn(gpu);
            // Waits until the card has carried out its commands, so that the time covers the
            // upload and not just the call.
            gpu.Gl.Finish();
            times.Add(Stopwatch.GetElapsedTime(start).TotalMilliseconds);
        }
        times.Sort();
        // Without an error the list is full, so places 75 and 135 of the sorted 150 exist.
        return _player.Error is { } error
            ? $"{Name}: {error}"
            : FormattableString.Invariant($"{Name}: median {times[Frames / 2]:0.00} ms, nine in ten within {times[Frames * 9 / 10]:0.00} ms");
    }
}
