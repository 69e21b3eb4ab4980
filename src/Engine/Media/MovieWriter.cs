using System.Collections.Concurrent;

namespace Engine;

/// <summary>
/// Writes a capture of the screen into a video file. Frames are counted by the clock, and each is repeated until the next one comes, so a
/// movie keeps time with its sound however slow the machine is. The main thread only reads the pixels; it never waits for the encoder.
/// </summary>
public sealed class MovieWriter : IDisposable
{
    public const int FrameRate = 30;

    /// <summary>At most this many frames wait for the encoder; further ones are dropped.</summary>
    private const int MaxBuffers = 8;

    /// <summary>Flips the frames, since captures begin at the bottom, and tells players their colour space.</summary>
    private const string Video = "-vf vflip,scale=out_color_matrix=bt709,format=yuv420p -colorspace bt709 -color_primaries bt709 -color_trc bt709";

    private static readonly AppLocal<Subject<string>> Failures = new(() => new Subject<string>());

    private readonly ScreenCapture _capture;
    private readonly Ffmpeg _ffmpeg;
    private readonly Task _encoderTask;
    private readonly BlockingCollection<(int Frame, byte[]? Pixels)> _waiting = [];
    private readonly ConcurrentQueue<byte[]> _free = [];
    private int _buffers;
    private int _nextFrame;
    private volatile int _encodedFrames;
    private bool _isKept;

    /// <param name="capture">Of an even width and height.</param>
    /// <param name="codec">One of <see cref="Codecs"/>.</param>
    public MovieWriter(ScreenCapture capture, string file, MovieCodec codec)
    {
        _capture = capture;
        File = file;
        Directory.CreateDirectory(Path.GetDirectoryName(file)!);
        var input = $"-f rawvideo -pix_fmt rgba -s {capture.Width}x{capture.Height} -r {FrameRate} -i pipe:0";
        _ffmpeg = new Ffmpeg([.. $"{input} {codec.Arguments} -threads 2".Split(' '), "file:" + file]);
        _encoderTask = _ffmpeg.RunAsync(Write);
    }

    /// <summary>The first is the usual one; the second keeps transparency.</summary>
    public static IReadOnlyList<MovieCodec> Codecs { get; } =
    [
        new("H264", ".mp4", Video + " -c:v libx264 -preset superfast -crf 21"),
        new("ProRes 4444", ".mov", "-vf vflip -c:v prores_ks -profile:v 4444 -pix_fmt yuva444p10le"),
        // Apple's players open only "hvc1". The encoder must be silent, because every word on the error stream counts as a failure.
        new("HEVC", ".mp4", Video + " -c:v libx265 -preset ultrafast -crf 24 -tag:v hvc1 -x265-params log-level=error"),
    ];

    /// <summary>Emits why a movie could not be made, so that somebody can tell the user.</summary>
    public static Subject<string> Failed => Failures.Value;

    public string File { get; }

    /// <summary>How many frames the encoder has received.</summary>
    public int EncodedFrames => _encodedFrames;

    /// <summary>The same in whole seconds.</summary>
    public uint EncodedSeconds => (uint)(_encodedFrames / FrameRate);

    /// <summary>Whether the encoder has ended. Before <see cref="FinishAsync"/> that means it failed, and that method throws the reason.</summary>
    public bool HasEnded => _encoderTask.IsCompleted;

    /// <summary>Adds the captured frame at this time of the movie, unless there is one already or the encoder is too far behind.</summary>
    public void Add(double seconds)
    {
        var frame = (int)(seconds * FrameRate);
        if (frame < _nextFrame || Rent() is not { } pixels)
            return;
        _capture.Read(pixels);
        _waiting.Add((frame, pixels));
        _nextFrame = frame + 1;
    }

    /// <summary>Completes when the file is whole and of this length. From then on, disposing the writer no longer deletes it.</summary>
    public async Task FinishAsync(double seconds, CancellationToken cancel)
    {
        _waiting.Add(((int)Math.Round(seconds * FrameRate), null));
        _waiting.CompleteAdding();
        await _encoderTask.WaitAsync(cancel);
        _isKept = true;
    }

    /// <summary>Ends the encoder, and deletes the file if it is unfinished.</summary>
    public void Dispose()
    {
        _waiting.CompleteAdding();
        _ffmpeg.Dispose();
        // Killing the encoder makes its task fail. Reading the exception marks it as observed.
        _encoderTask.ContinueWith(static task => task.Exception, TaskScheduler.Default);
        if (!_isKept && System.IO.File.Exists(File))
            System.IO.File.Delete(File);
    }

    private byte[]? Rent()
    {
        if (_free.TryDequeue(out var pixels) || _buffers == MaxBuffers)
            return pixels;
        _buffers++;
        return GC.AllocateUninitializedArray<byte>(_capture.Width * _capture.Height * PixelRows.PixelBytes);
    }

    private void Write(Stream encoder)
    {
        byte[]? lastPixels = null;
        foreach (var (frame, pixels) in _waiting.GetConsumingEnumerable())
        {
            while (lastPixels != null && _encodedFrames < frame)
            {
                encoder.Write(lastPixels);
                _encodedFrames++;
            }
            if (pixels == null)
                return;
            if (lastPixels != null)
                _free.Enqueue(lastPixels);
            encoder.Write(pixels);
            lastPixels = pixels;
            _encodedFrames++;
        }
    }
}

/// <param name="Arguments">For ffmpeg.</param>
public sealed record MovieCodec(string Name, string Extension, string Arguments);
