/*
 * Records small movies with MovieCaptureService and checks how each one ends: by its length, a
 * failed write, an abort or the closing of the camera. Mixer notes the service's calls in order,
 * so a test compares the whole sequence: start, stop, then the movie's path or an abort. Until
 * turns frames while the movie is written. The captures share one path, so the tests rely on xUnit
 * running those of a class one after another.
 */
using System.Diagnostics;
using Engine;

namespace Tesmira.Features;

public sealed class MovieCaptureTests
{
    /// <summary>
    /// Reading this also creates the folder, so a test can place something at the path before the
    /// capture starts.
    /// </summary>
    private static string Movie =>
        Path.Combine(Directory.CreateDirectory(Path.Combine(AppHost.Current.DataFolder, "cache", "Captures")).FullName, "MovieCapture.mp4");

    [Fact]
    public void A_movie_stops_by_itself_and_the_host_gets_its_file()
    {
        using var view = new TestView();
        using var capture = Start(view, out var host, seconds: 0.5f);
        App.Time.Scale = 0; // however long the encoder takes

        // The path and the file are checked right after this, so IsCapturing may turn false only
        // once both are there.
        Until(view, () => !capture.IsCapturing.CurrentValue);

        Assert.Equal(["start", "stop", Movie], host.Received);
        Assert.True(File.Exists(Movie));
    }

    [Theory]
    [InlineData("mkfifo")] // nobody reads it, so the encoder never ends
    [InlineData("ln -s /dev/full")]
    public void A_movie_that_cannot_be_written_is_deleted_and_reported_to_the_host(string spoil)
    {
        Assert.SkipUnless(OperatingSystem.IsLinux(), "It needs a pipe and a full disk.");
        using var view = new TestView();
        // In a script given to sh -c, $0 is the first argument after it, here the movie's path.
        // The pipe or link must be in place before the capture starts.
        Process.Start("sh", ["-c", $"{spoil} \"$0\"", Movie]).WaitForExit();
        var reasons = new List<string>();
        // Failed belongs to MovieWriter and not to one capture, so it can be subscribed before the
        // start.
        MovieWriter.Failed.Subscribe(reasons.Add);
        using var capture = Start(view, out var host, seconds: 0.2f);

        Until(view, () => !capture.IsCapturing.CurrentValue);

        Assert.Equal(["start", "stop", "abort"], host.Received);
        Assert.Single(reasons);
        // The listing includes pipes and links, so what was put at the path must be gone too.
        Assert.Empty(Directory.GetFileSystemEntries(Path.GetDirectoryName(Movie)!));
    }

    [Fact]
    public void An_abort_is_reported_once_and_ends_the_processing()
    {
        using var view = new TestView();
        // Fifteen seconds are far more than three frames, so the movie cannot end by itself before
        // StopCapture.
        using var capture = Start(view, out var host, seconds: 15);
        using var camera = new ShortsCameraService(capture, host);
        view.App.Frames(3);
        camera.StopCapture();
        // StopCapture ends the recording but not the processing, which leaves something to abort.
        Assert.True(camera.IsMovieProcessing.CurrentValue);

        // The second call must do nothing, or the host would receive "abort" twice.
        camera.AbortCapture();
        camera.AbortCapture();
        view.App.Frames(3);

        Assert.Equal(["start", "stop", "abort"], host.Received);
        Assert.False(camera.IsMovieProcessing.CurrentValue || camera.IsCapturing.CurrentValue || File.Exists(Movie));
    }

    [Fact]
    public void Closing_the_camera_ends_and_saves_the_movie()
    {
        using var view = new TestView();
        using var capture = Start(view, out var host, seconds: 600);
        using var camera = new ShortsCameraService(capture, host);
        camera.EnableShortsCamera.Value = true;
        view.App.Frames(3);
        App.Time.Scale = 0; // however long the encoder takes

        // Closing the camera keeps what was recorded: the host gets the path, where AbortCapture
        // would send "abort".
        camera.EnableShortsCamera.Value = false;
        Until(view, () => !capture.IsCapturing.CurrentValue);

        Assert.Equal(["start", "stop", Movie], host.Received);
    }

    [Fact]
    public void A_transparent_movie_has_no_background()
    {
        using var view = new TestView();
        var camera = new SceneObject("Camera").Add<Camera>();
        // If the capture kept this white background, the alpha values read below would be high.
        camera.Clear = CameraClear.Color;
        camera.Background = Color.White;
        camera.Main = true;
        using var capture = Start(view, out var host, seconds: 0.2f, isTransparent: true);
        App.Time.Scale = 0; // however long the encoder takes

        Until(view, () => !capture.IsCapturing.CurrentValue);

        // Has ffmpeg decode the movie whose path the host received last, and write its alpha
        // channel to the output as one byte per pixel without headers.
        var frames = new ProcessStartInfo(
            "ffmpeg",
            ["-v", "error", "-i", host.Received[^1], .. "-vf alphaextract -pix_fmt gray -f rawvideo -".Split(' ')]
        )
        {
            RedirectStandardOutput = true,
        };
        using var reader = Process.Start(frames)!;
        var alpha = new MemoryStream();
        reader.StandardOutput.BaseStream.CopyTo(alpha);
        // The first 64 * 64 = 4096 bytes are the first frame; values up to 2 of 255 pass as
        // transparent.
        Assert.All(alpha.ToArray().Take(64 * 64), static opacity => Assert.InRange(opacity, 0, 2));
        // The check above would also pass on no bytes at all, so this makes sure that a whole
        // frame was read.
        Assert.True(alpha.Length >= 64 * 64);
    }

    /// <summary>
    /// Starts the capture at once and leaves its disposal to the caller. The size of 64 by 64 is
    /// what the transparency test counts on.
    /// </summary>
    private static MovieCaptureService Start(TestView view, out Mixer host, float seconds, bool isTransparent = false)
    {
        host = new Mixer();
        var capture = new MovieCaptureService(view.Get<ScreenshotService>(), host, view.Get<IConfiguration>());
        capture.StartCaptureMovie(OutputPath.Cache, seconds, new() { CustomResolution = new(64, 64), EnableTransparent = isTransparent });
        return capture;
    }

    private static void Until(TestView view, Func<bool> condition) =>
        Assert.True(
            SpinWait.SpinUntil(
                () =>
                {
                    view.App.Frames();
                    return condition();
                },
                TimeSpan.FromMinutes(2)
            )
        );

    private sealed class Mixer : IMovieAudioMixer
    {
        public List<string> Received { get; } = [];

        public void StartRecord() => Received.Add("start");

        public void StopRecord() => Received.Add("stop");

        public void AbortRecord() => Received.Add("abort");

        public void NotifyMoviePath(string moviePath) => Received.Add(moviePath);

        public Observable<Unit> OnMovieProcessingCompleted() => Observable.Never<Unit>();
    }
}
