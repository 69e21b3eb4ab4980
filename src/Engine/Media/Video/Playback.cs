using System.Collections.Concurrent;
using System.Runtime.InteropServices;

namespace Engine;

/// <summary>
/// One opened file or stream. A thread of its own talks to libmpv and draws the frames, so that the main thread never waits for
/// a decoder or a network.
/// </summary>
internal sealed unsafe class Playback : IDisposable
{
    private const int LongestSide = 1920;
    private const ulong SeekReply = 1;

    /// <summary>
    /// "vflip" because textures begin at the bottom, "keep-open" so that at the end the last frame stays and a seek still works. A film whose
    /// connection breaks goes on where it stopped; by itself the library would take a break of ten seconds for the film's end. A decoder that is
    /// too slow drops pictures instead of falling behind.
    /// </summary>
    private const string Options =
        "vo=libmpv profile=sw-fast vf=vflip keep-open=yes keep-open-pause=no pause=yes ytdl=no load-scripts=no osc=no load-osd-console=no "
        + "load-stats-overlay=no load-auto-profiles=no sid=no autoload-files=no tls-verify=yes vd-lavc-threads=2 video-timing-offset=0 framedrop=decoder+vo "
        + "demuxer=lavf demuxer-max-bytes=32MiB demuxer-max-back-bytes=16MiB stream-lavf-o=reconnect_delay_max=120";

    /// <summary>In the order of <see cref="Property"/>.</summary>
    private static readonly (string Name, int Format)[] Observed =
    [
        ("time-pos", Mpv.NumberFormat),
        ("duration", Mpv.NumberFormat),
        ("demuxer-cache-time", Mpv.NumberFormat),
        ("dwidth", Mpv.NumberFormat),
        ("dheight", Mpv.NumberFormat),
        ("seekable", Mpv.FlagFormat),
        ("eof-reached", Mpv.FlagFormat),
    ];

    private readonly double[] _properties = new double[Observed.Length];
    private readonly ConcurrentQueue<string?[]> _commands = new();
    private readonly Lock _handleGate = new();
    private nint _player;
    private volatile bool _isDisposed;

    /// <param name="moreOptions">"name=value", separated by spaces.</param>
    public Playback(string address, string moreOptions)
    {
        Send("loadfile", address);
        new Thread(() => Run(Options + moreOptions)) { Name = "Video", IsBackground = true }.Start();
    }

    public enum Property
    {
        Time,
        Duration,
        BufferedUntil,
        Width,
        Height,
        IsSeekable,
        HasEnded,
    }

    public StreamedTexture Picture { get; } = new();

    /// <summary>The first <see cref="MediaEvent.FinishedSeeking"/> means that the media is open.</summary>
    public ConcurrentQueue<MediaEvent> Events { get; } = new();

    public string? Error { get; private set; }

    /// <summary>0 while unknown. Of properties that are true or false, 1 is true.</summary>
    public double this[Property property] => Volatile.Read(ref _properties[(int)property]);

    public void Send(params ReadOnlySpan<string> command)
    {
        _commands.Enqueue([.. command, null]);
        Wake();
    }

    public void Wake()
    {
        lock (_handleGate)
            if (_player != 0)
                Mpv.Wakeup(_player);
    }

    /// <summary>Returns at once; the thread ends a moment later.</summary>
    public void Dispose()
    {
        _isDisposed = true;
        Wake();
        Picture.Dispose();
    }

    private void Run(string options)
    {
        if (!Mpv.IsInstalled || Mpv.Create() is not (not 0 and var player))
        {
            Fail("Playing video needs libmpv (Debian: libmpv2).");
            return;
        }
        foreach (var option in options.Split(' ').Select(static option => option.Split('=', 2)))
            Mpv.SetOption(player, option[0], option[1]);
        fixed (byte* software = "sw"u8)
        {
            var parameters = stackalloc Mpv.RenderParameter[] { new(Mpv.RenderKey.Api, software), default };
            if (Mpv.Initialize(player) < 0 || Mpv.CreateRenderer(out var renderer, player, parameters) < 0)
                Fail("libmpv does not start.");
            else
            {
                lock (_handleGate)
                    _player = player;
                Play(renderer);
                lock (_handleGate)
                    _player = 0;
                Mpv.FreeRenderer(renderer);
            }
        }
        Mpv.Destroy(player);
    }

    private void Play(nint renderer)
    {
        Mpv.OnNewFrame(renderer, Mpv.WakeupCallback, _player);
        foreach (var (index, (name, format)) in Observed.Index())
            Mpv.Observe(_player, (ulong)index, name, format);
        var isBehind = false;
        var hasDrawn = false;
        while (!_isDisposed)
        {
            while (_commands.TryDequeue(out var command))
                Mpv.Command(_player, command[0] == "seek" ? SeekReply : 0, command);
            // Commands, new frames and the end wake it; without them it looks once a second.
            HandleEvent(Mpv.WaitEvent(_player, 1));
            var isNew = (Mpv.UpdateRenderer(renderer) & Mpv.NewFrame) != 0;
            // A frame that nobody would look at is not converted: a video out of sight costs its decoding only.
            var isWanted = !Picture.IsWaiting && this[Property.Width] > 0 && this[Property.Height] > 0;
            if (!isNew && !(isBehind && isWanted))
                continue;
            isBehind = !isWanted;
            Draw(renderer, skip: isBehind);
            if (isWanted && !hasDrawn)
                Events.Enqueue(MediaEvent.FirstFrameReady);
            hasDrawn |= isWanted;
        }
    }

    private void HandleEvent(Mpv.Event* mpvEvent)
    {
        switch (mpvEvent->Id)
        {
            case Mpv.EventId.PropertyChange:
                var property = (Mpv.Property*)mpvEvent->Data;
                _properties[mpvEvent->Reply] = property->Format switch
                {
                    Mpv.NumberFormat => *(double*)property->Value,
                    Mpv.FlagFormat => *(int*)property->Value,
                    _ => 0,
                };
                break;
            case Mpv.EventId.PlaybackRestart:
            case Mpv.EventId.CommandReply when mpvEvent->Reply == SeekReply && mpvEvent->Error < 0:
                // Properties that have changed arrive after this event. They are read first, since subscribers of the event will read them.
                Mpv.Event* next;
                while ((next = Mpv.WaitEvent(_player, 0.02))->Id != Mpv.EventId.None)
                    HandleEvent(next);
                Events.Enqueue(MediaEvent.FinishedSeeking);
                break;
            case Mpv.EventId.EndFile when *(Mpv.EndFile*)mpvEvent->Data is { Reason: Mpv.EndedByError } end:
                Fail($"The media cannot be played: {Marshal.PtrToStringUTF8(Mpv.ErrorText(end.Error))}.");
                break;
        }
    }

    private void Draw(nint renderer, bool skip)
    {
        var scale = Math.Min(1, LongestSide / Math.Max(1, Math.Max(this[Property.Width], this[Property.Height])));
        var size = stackalloc int[] { Math.Max(1, (int)(this[Property.Width] * scale)), Math.Max(1, (int)(this[Property.Height] * scale)) };
        var pixels = Picture.Begin(size[0], size[1]);
        var stride = (nuint)(size[0] * PixelRows.PixelBytes);
        var no = 0;
        var skips = skip ? 1 : 0;
        fixed (
            byte* format = "rgb0"u8,
                first = pixels
        )
        {
            var parameters = stackalloc Mpv.RenderParameter[]
            {
                new(Mpv.RenderKey.Size, size),
                new(Mpv.RenderKey.Format, format),
                new(Mpv.RenderKey.Stride, &stride),
                new(Mpv.RenderKey.Pixels, first),
                new(Mpv.RenderKey.BlockForTargetTime, &no),
                new(Mpv.RenderKey.Skip, &skips),
                default,
            };
            if (Mpv.Render(renderer, parameters) < 0 || skip)
                return;
        }
        // The library writes an alpha of 0.
        foreach (ref var pixel in MemoryMarshal.Cast<byte, uint>(pixels))
            pixel |= 0xFF000000;
        Picture.Publish();
    }

    private void Fail(string error)
    {
        Error = error;
        Events.Enqueue(MediaEvent.Error);
    }
}
