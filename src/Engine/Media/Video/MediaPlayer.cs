using System.Globalization;
using Property = Engine.Playback.Property;

namespace Engine;

/// <summary>
/// Plays a video file or a live stream into a texture, by the wall clock and also while its object is inactive. Its sound goes straight
/// to the system, past the mixer. A failure is a warning in the log and a <see cref="MediaEvent.Error"/>.
/// </summary>
public sealed class MediaPlayer : Component
{
    /// <summary>Seeking nearer than this to the end of what has arrived would stall a stream.</summary>
    private const float LiveMarginSeconds = 2;

    private readonly Subject<MediaEvent> _events = new();
    private Playback? _playback;
    private IDisposable? _pump;
    private float _sentVolume;
    private float _seekTarget;
    private float _startTime;

    /// <summary>Whether this machine has libmpv.</summary>
    public static bool IsInstalled => Mpv.IsInstalled;

    [Authored]
    public bool Loop
    {
        get;
        set
        {
            field = value;
            SendLoop();
        }
    }

    /// <summary>1 for a media that has just been opened. The pitch of its sound stays the same.</summary>
    public float Speed
    {
        get;
        set
        {
            if (field == value)
                return;
            field = value;
            _playback?.Send("set", "speed", value.ToString("0.###", CultureInfo.InvariantCulture));
        }
    } = 1;

    [Authored]
    public float Volume { get; set; } = 1;

    public bool Muted { get; set; }

    public Observable<MediaEvent> Events => _events;

    /// <summary>What was opened last; empty when closed.</summary>
    public string Address { get; private set; } = "";

    /// <summary>Why the open media does not play.</summary>
    public string? Error { get; private set; }

    public bool IsReady { get; private set; }
    public bool IsPaused { get; private set; } = true;
    public bool IsSeeking { get; private set; }
    public bool IsPlaying => IsReady && !IsPaused && Read(Property.HasEnded) == 0;

    /// <summary>In seconds; during a seek, its target.</summary>
    public float Time => IsSeeking ? _seekTarget : Read(Property.Time);

    /// <summary>All of a file; of a live stream, what has arrived.</summary>
    public (float Start, float End) SeekableRange =>
        Read(Property.IsSeekable) != 0 ? (0, Read(Property.Duration)) : (_startTime, Math.Max(Read(Property.BufferedUntil) - LiveMarginSeconds, 0));

    /// <summary>The newest frame; null while there is none.</summary>
    public ImageTexture? Texture
    {
        get
        {
            if (_playback is null || Error is not null)
                return null;
            var wasWaiting = _playback.Picture.IsWaiting;
            var texture = _playback.Picture.Texture;
            // The next frame is only converted once this one has been taken.
            if (wasWaiting)
                _playback.Wake();
            return texture;
        }
    }

    /// <summary>An address that is not http or https fails: it could reach files and devices.</summary>
    public void Open(string address, bool play = false)
    {
        var isWeb = Uri.TryCreate(address, UriKind.Absolute, out var uri) && uri.Scheme is "http" or "https";
        Begin(address, isWeb ? new Playback(uri!.AbsoluteUri, SoundOption) : null, play);
    }

    /// <summary>Opens a file that the program has chosen. What the file holds cannot lead to other files.</summary>
    public void OpenFile(string path, bool play = false) =>
        Begin(path, new Playback(Path.GetFullPath(path), SoundOption + " access-references=no"), play);

    public void Play() => SetPaused(false);

    public void Pause() => SetPaused(true);

    /// <summary>Pauses, and goes back to the start.</summary>
    public void Stop()
    {
        Pause();
        Seek(SeekableRange.Start);
    }

    public void Seek(float seconds)
    {
        if (!IsReady || !float.IsFinite(seconds))
            return;
        IsSeeking = true;
        _seekTarget = seconds;
        _playback!.Send("seek", seconds.ToString("0.###", CultureInfo.InvariantCulture), "absolute+exact");
    }

    public void Close()
    {
        _pump?.Dispose();
        _playback?.Dispose();
        _pump = null;
        _playback = null;
        Address = "";
        Speed = 1;
        Error = null;
        IsReady = false;
        IsPaused = true;
        IsSeeking = false;
    }

    protected override void OnDestroy() => Close();

    private static string SoundOption => AppHost.Current.Options.Offscreen ? " ao=null" : " audio-fallback-to-null=yes";

    private float Read(Property property) => (float)(_playback?[property] ?? 0);

    private void Begin(string address, Playback? playback, bool play)
    {
        Close();
        Address = address;
        _playback = playback;
        _sentVolume = -1; // no volume, so that the first one is sent
        SendLoop();
        SendVolume();
        SetPaused(!play);
        _pump = App.Frame.Each(Stage.Update).Subscribe(_ => Pump());
    }

    private void SetPaused(bool isPaused)
    {
        IsPaused = isPaused;
        _playback?.Send("set", "pause", isPaused ? "yes" : "no");
    }

    private void SendLoop() => _playback?.Send("set", "loop-file", Loop ? "inf" : "no");

    private void SendVolume()
    {
        var volume = Muted ? 0 : Math.Clamp(Volume * App.Audio.Volume, 0, 1);
        if (volume == _sentVolume)
            return;
        _sentVolume = volume;
        // The library plays at the cube of the volume that it is told.
        _playback?.Send("set", "volume", (100 * MathF.Cbrt(volume)).ToString("0.##", CultureInfo.InvariantCulture));
    }

    private void Pump()
    {
        SendVolume();
        if (_playback is null && Error is null)
            Fail("Only http and https addresses are played.");
        // A listener may close the media, or open another.
        while (_playback is not null && _playback.Events.TryDequeue(out var mediaEvent))
            if (mediaEvent == MediaEvent.Error)
                Fail(_playback.Error!);
            else if (mediaEvent == MediaEvent.FinishedSeeking && !IsReady)
            {
                IsReady = true;
                _startTime = Time;
                _events.OnNext(MediaEvent.ReadyToPlay);
            }
            else
            {
                IsSeeking &= mediaEvent != MediaEvent.FinishedSeeking;
                _events.OnNext(mediaEvent);
            }
    }

    private void Fail(string error)
    {
        Error = error;
        IsReady = false;
        IsSeeking = false;
        App.Log.Warning($"{error} ({Address.Split('?')[0]})", this);
        _events.OnNext(MediaEvent.Error);
    }
}

public enum MediaEvent
{
    ReadyToPlay,
    FirstFrameReady,
    FinishedSeeking,
    Error,
}
