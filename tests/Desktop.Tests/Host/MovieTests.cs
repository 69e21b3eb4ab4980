/*
 * Checks recorded movies and saved album files by what ends up on disk. The movie test renders a
 * scene, writes picture and sound separately, joins them, and has ffprobe and ffmpeg, which must
 * be installed, decode the result. Finish keeps the app running while a task works, and Run
 * collects what a program prints. Each test has a temporary folder of its own, deleted by Dispose.
 */
using System.Diagnostics;
using System.Globalization;
using System.Runtime.InteropServices;
using System.Text;
using Engine;

namespace Tesmira.Desktop;

public sealed class MovieTests : IDisposable
{
    private readonly string _folder = Directory.CreateTempSubdirectory("tesmira-movie-").FullName;

    /// <summary>After one second the screen turns white and a tone begins.</summary>
    [Fact]
    public void At_five_frames_a_second_picture_and_sound_stay_together()
    {
        using var app = TestApp.Start();
        var camera = new SceneObject("Camera").Add<Camera>();
        camera.Clear = CameraClear.Color;
        camera.Background = Color.Black;
        var silent = Path.Combine(_folder, "silent.mp4");
        var movie = Path.Combine(_folder, "movie.mp4");
        using var capture = new ScreenCapture(64, 96, 0);
        using var writer = new MovieWriter(capture, silent, MovieWriter.Codecs[0]);
        using var track = new SoundTrack(null, () => false);
        for (var fifth = 0; fifth < 8; fifth++)
        {
            // Five steps of 0.2 seconds have passed, so picture and tone both change at second 1.
            if (fifth == 5)
            {
                camera.Background = Color.White;
                var tone = Enumerable.Range(0, 48_000).Select(i => MathF.Sin(i * 0.06f) / 2).ToArray();
                camera.Owner.Add<AudioSource>().PlayOnce(new AudioClip(tone, 1, 48_000));
            }
            app.Seconds(0.2f);
            writer.Add(fifth * 0.2);
        }
        var sound = track.Finish();
        // The last picture is added at 1.4 and lasts 0.2 seconds, so the movie ends at 1.6.
        Finish(app, writer.FinishAsync(1.6, default));
        Finish(app, SoundTrack.JoinAsync(silent, sound, movie, default));

        var streams = Encoding.ASCII.GetString(Run("ffprobe", "-show_entries stream=codec_name,duration,nb_frames -of csv=p=0", movie)).Split('\n');
        // Only eight pictures were added, yet 1.6 seconds hold 48 frames: the movie has 30 a
        // second, and pictures are repeated to fill them.
        Assert.Equal("h264,1.600000,48", streams[0].Trim());
        Assert.StartsWith("aac,", streams[1]);
        Assert.InRange(float.Parse(streams[1].Split(',')[1], CultureInfo.InvariantCulture), 1.55, 1.7);
        // Scaled to a single grey pixel, each frame is one byte, so the index of the first bright
        // byte is the frame number, and 30 means second 1.
        var brightness = Run("ffmpeg", "-vf scale=1:1 -pix_fmt gray -f rawvideo -", movie);
        Assert.Equal(30, Array.FindIndex(brightness, static gray => gray > 128));
        var samples = MemoryMarshal.Cast<byte, float>(Run("ffmpeg", "-ac 1 -f f32le -", movie)).ToArray();
        // The tone swings up to 0.5 and passes 0.1 within its first few samples, so this finds its
        // start. The range leaves room for small shifts in the sound.
        Assert.InRange(Array.FindIndex(samples, static sample => sample > 0.1f) / 48_000f, 0.95, 1.08);
    }

    [Fact]
    public void The_album_overwrites_nothing_and_keeps_no_half_file()
    {
        using var app = TestApp.Start();
        var album = new Album(_folder);

        app.Finish(album.SaveAsync("Photo", [1]));
        app.Finish(album.SaveAsync("Photo", [2]));
        var failed = album.SaveAsync(
            "Photo",
            ".png",
            draft =>
            {
                File.WriteAllBytes(draft, [3]);
                throw new IOException("No space left on device");
            }
        );

        // Nothing waits for this task, so it must already have failed when SaveAsync returns;
        // otherwise Exception would be null.
        Assert.IsType<IOException>(failed.Exception?.InnerException);
        // In ordinal order a space comes before a dot, so the second photo is listed first. A
        // draft left behind in the folder would be a third entry.
        Assert.Equal(
            [("Photo (2).png", 2), ("Photo.png", 1)],
            Directory.GetFiles(_folder).Order(StringComparer.Ordinal).Select(file => (Path.GetFileName(file), (int)File.ReadAllBytes(file)[0]))
        );
    }

    public void Dispose() => Directory.Delete(_folder, recursive: true);

    private static void Finish(TestApp app, Task task)
    {
        Assert.True(
            SpinWait.SpinUntil(
                () =>
                {
                    app.Frames();
                    return task.IsCompleted;
                },
                TimeSpan.FromMinutes(2)
            )
        );
        // The task is complete by now; this rethrows its own exception if it failed.
        task.GetAwaiter().GetResult();
    }

    private static byte[] Run(string program, string arguments, string file)
    {
        // The arguments are split at spaces, so none may contain one; the file is passed on whole.
        using var process = Process.Start(
            new ProcessStartInfo(program, ["-v", "error", "-i", file, .. arguments.Split(' ')]) { RedirectStandardOutput = true }
        )!;
        var output = new MemoryStream();
        process.StandardOutput.BaseStream.CopyTo(output);
        return output.ToArray();
    }
}
