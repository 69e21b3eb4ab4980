/*
 * Draws animated scenes frame by frame and pipes the raw pixels into ffmpeg, which encodes them to
 * one file or to a stream's segments. Make runs everything in a temporary folder: Arguments writes
 * the music there and builds the command line, WriteFrames feeds the pipe, and the finished files
 * are then served. DrawFrame and Poster both let the scene draw on a canvas 100 units high, so
 * that one scene serves every size.
 */
using Engine;
using SkiaSharp;

namespace Tesmira.Content;

/// <summary>
/// A film for the screens of worlds, and its poster. Journeys find each frame's number in the black bar below the picture, in binary with the lowest
/// bit on the left. People see nothing of it: its bits are black and a very dark blue.
/// </summary>
/// <param name="served">"X.mp4", or the pattern of a stream's segments, "%d.ts".</param>
internal sealed class Film(FilmScene scene, string served, int height, int seconds, string? score = null, string? poster = null) : Generator
{
    private const int FrameRate = 30;
    private const int FramesAtOnce = 16;
    /// <summary>
    /// Twelve bits number 4096 frames, enough for 136 seconds at 30 frames a second. A longer film
    /// would repeat its numbers.
    /// </summary>
    private const int Bits = 12;
    private const float BarHeight = 6;
    private const float TitleSeconds = 3;
    private const int SegmentSeconds = 2;

    public static IEnumerable<Film> All =>
        [
            new(
                new HillsScene(),
                "world_lobby/videos/hills.mp4",
                540,
                48,
                "content/bundled/MultiGames/world_lobby/Sounds/BGM/terrace.score",
                "hills"
            ),
            new(new StarsScene(), "world_lobby/videos/stars.mp4", 360, 16, poster: "stars"),
            new(new SeaScene(), "world_beach/videos/sea.mp4", 360, 16, poster: "sea"),
            new(new StarsScene(), "world_beach/live/%d.ts", 360, 24),
        ];

    /// <summary>
    /// The served path tells films apart where the scene cannot, since the stars are shown in two
    /// of them.
    /// </summary>
    public override string Name => served;

    public override bool StandsAlone => true;

    public override IReadOnlyList<string> Sources => score is null ? [StampArt.Font] : [score, StampArt.Font];

    /// <summary>
    /// These values stand in code and not in a source file, so they are listed here.
    /// </summary>
    public override string Settings => $"{scene.Title} {height} {seconds} {poster}";

    /// <summary>
    /// 540 gives 960 and 360 gives 640. The encoder's yuv420p needs both sides to be even.
    /// </summary>
    private int Width => height * 16 / 9;

    public override void Make(ProjectFolder project, ContentOutput output)
    {
        using var typeface = SKTypeface.FromFile(Path.Combine(project.Root, StampArt.Font));
        var folder = Directory.CreateTempSubdirectory("film-");
        try
        {
            // The results get a subfolder of their own, so that the music beside it is not served
            // with them. The block disposes the process before its files are read.
            using (
                var ffmpeg = new Ffmpeg([
                    .. Arguments(project, folder.FullName),
                    Path.Combine(folder.CreateSubdirectory("made").FullName, Path.GetFileName(served)),
                ])
            )
                ffmpeg.RunAsync(pipe => WriteFrames(pipe, typeface)).GetAwaiter().GetResult();
            // CreateSubdirectory returns the folder that already exists. A stream leaves many
            // files in it, a film just one.
            foreach (var file in folder.CreateSubdirectory("made").GetFiles())
                output.WriteServed($"worlds/{served[..served.LastIndexOf('/')]}/{file.Name}", File.ReadAllBytes(file.FullName));
        }
        catch (IOException error)
        {
            throw new ContentException($"{served}: {error.Message}");
        }
        finally
        {
            folder.Delete(recursive: true);
        }
        if (poster is null)
            return;
        using var font = FontOf(typeface);
        output.WriteServed($"worlds/world_lobby/textures/{poster}.png", Poster(900, font));
        output.WriteServed($"worlds/world_lobby/textures/{poster}_low.png", Poster(150, font));
    }

    private List<string> Arguments(ProjectFolder project, string folder)
    {
        // Raw video has no header, so size, pixel format and rate must agree with what DrawFrame
        // returns.
        List<string> arguments = [.. $"-f rawvideo -pix_fmt rgba -s {Width}x{height} -r {FrameRate} -i pipe:0".Split(' ')];
        if (score is not null)
        {
            var music = Path.Combine(folder, "music.wav");
            File.WriteAllBytes(music, new Recording(Score.Read(project, score)).Write());
            // The music is repeated without end, and "-t" cuts it off at the film's length.
            arguments.AddRange(["-stream_loop", "-1", "-i", music, "-c:a", "aac", "-t", $"{seconds}"]);
        }
        var video = "-vf scale=out_color_matrix=bt709,format=yuv420p -colorspace bt709 -c:v libx264 -preset veryfast -crf 24 -threads 2";
        var container = served.EndsWith(".ts") ? $"-f segment -segment_time {SegmentSeconds} -segment_time_delta 0.1" : "-movflags +faststart";
        // A stream can only be cut before a key frame, so one stands at the beginning of each segment and nowhere else.
        return [.. arguments, .. $"{video} -g {SegmentSeconds * FrameRate} -sc_threshold 0 {container}".Split(' ')];
    }

    /// <summary>A few frames are drawn at once, and written in their order.</summary>
    private void WriteFrames(Stream pipe, SKTypeface typeface)
    {
        // ToList finishes all 16 pictures before the first is written, which limits memory to
        // about 33 MB of pixels at 960 by 540. AsOrdered keeps them in sequence, as the pipe
        // carries no frame numbers.
        foreach (var frames in Enumerable.Range(0, seconds * FrameRate).Chunk(FramesAtOnce))
        foreach (var picture in frames.AsParallel().AsOrdered().Select(frame => DrawFrame(frame, typeface)).ToList())
        {
            pipe.Write(picture.GetPixelSpan());
            picture.Dispose();
        }
    }

    /// <summary>
    /// Runs on several threads at once. Canvas, font and paints are made anew for each frame, but
    /// the scene is shared, so its Draw must not keep state between calls.
    /// </summary>
    private SKBitmap DrawFrame(int frame, SKTypeface typeface)
    {
        var bitmap = new SKBitmap(Width, height, SKColorType.Rgba8888, SKAlphaType.Premul);
        using var canvas = new SKCanvas(bitmap);
        using var font = FontOf(typeface);
        using var black = Ink.Fill(SKColors.Black);
        using var darkBlue = Ink.Fill(Ink.Rgb(0x00001c));
        canvas.Scale(height / 100f);
        var width = 100f * Width / height;
        // The scene's time runs from 0 to just below 1; the last of 1440 frames gets 1439 / 1440.
        using (var brush = new FilmBrush(canvas, width))
            scene.Draw(brush, (float)frame / (seconds * FrameRate));
        // The bars come after the scene, to cover whatever it draws there and keep the bits
        // readable.
        canvas.DrawRect(0, 0, width, BarHeight, black);
        canvas.DrawRect(0, 100 - BarHeight, width, BarHeight, black);
        // Each bit has a twelfth of the width. Frame 5 is binary 101, so the first and third
        // fields are blue and the others stay black.
        for (var bit = 0; bit < Bits; bit++)
            if ((frame >> bit & 1) == 1)
                canvas.DrawRect(bit * width / Bits, 95.5f, width / Bits, 3, darkBlue);
        var isLive = served.EndsWith(".ts");
        // A film's title is opaque for two seconds and fades during the third: frame 75 gives 3 -
        // 2.5 = 0.5. A stream keeps its sign throughout.
        using var title = Ink.Fill(Ink.Rgb(0xffffff, isLive ? 1 : Math.Clamp(TitleSeconds - (float)frame / FrameRate, 0, 1)));
        canvas.DrawText(isLive ? "LIVE" : scene.Title, 6, 89, SKTextAlign.Left, font, title);
        return bitmap;
    }

    private static SKFont FontOf(SKTypeface typeface) => new(typeface, 7) { Subpixel = true, LinearMetrics = true };

    /// <summary>
    /// Posters are two thirds as wide as high, 600 by 900 or 100 by 150 pixels. In units that is
    /// 200 / 3 by 100, so the title is centred at 100 / 3.
    /// </summary>
    private byte[] Poster(int posterHeight, SKFont font) =>
        Picture.Png(
            posterHeight * 2 / 3,
            posterHeight,
            SKColors.White,
            canvas =>
            {
                using var ink = Ink.Fill(Ink.Rgb(0xfff4de));
                canvas.Scale(posterHeight / 100f);
                using var brush = new FilmBrush(canvas, 200 / 3f);
                // A fixed moment a little before the middle, so both sizes show the same picture.
                scene.Draw(brush, 0.45f);
                canvas.DrawText(scene.Title, 100 / 3f, 97, SKTextAlign.Center, font, ink);
            }
        );
}
