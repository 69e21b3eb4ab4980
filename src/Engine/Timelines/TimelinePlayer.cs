namespace Engine;

/// <summary>
/// Plays a timeline. What its tracks show follows from <see cref="Time"/> alone, so to skip or to join late is to set it.
/// When it stops, objects stay as they are, the camera is given back and particles live out their lives.
/// </summary>
public sealed class TimelinePlayer : Component
{
    /// <summary>The limit for jumps that lead to each other without time between them: they must not block the frame.</summary>
    private const int MaxJumpsPerFrame = 64;

    private readonly Listeners<TimelineMarker> _passed = new();
    private readonly HashSet<TimelineMarker> _spent = new(ReferenceEqualityComparer.Instance);
    private readonly List<TimelineMarker> _due = [];
    private readonly List<(double From, double To)> _played = [];
    private TrackBinding[]? _bindings;
    private double _time;
    private bool _isPaused;

    /// <summary>Setting another one stops the player and ends all bindings.</summary>
    [Authored]
    public Timeline? Timeline
    {
        get;
        set
        {
            Stop();
            field = value;
            _bindings = null;
        }
    }

    [Authored]
    public bool PlayOnEnable { get; set; }

    public bool IsPlaying { get; private set; }

    /// <summary>In seconds. Setting it shows that moment at once and passes no marker on the way.</summary>
    public double Time
    {
        get => _time;
        set
        {
            if (double.IsNaN(value))
                return;
            _time = Math.Clamp(value, 0, Length);
            Apply();
        }
    }

    /// <summary>Emits each marker that playing passes.</summary>
    public Observable<TimelineMarker> Passed => _passed;

    private double Length => Timeline == null ? 0 : Timeline.Length;

    private TrackBinding[] Bindings => _bindings ??= Timeline == null ? [] : [.. Timeline.Tracks.Select(track => new TrackBinding(track, Owner))];

    /// <summary>Plays on from <see cref="Time"/>, or from the start after it has ended.</summary>
    public void Play()
    {
        if (IsPlaying || Timeline == null)
            return;
        if (!_isPaused)
            _spent.Clear();
        IsPlaying = true;
        _isPaused = false;
        Time = _time < Length ? _time : 0;
    }

    /// <summary>Holds the moment, with its camera and its particles.</summary>
    public void Pause()
    {
        _isPaused = IsPlaying || _isPaused;
        IsPlaying = false;
    }

    /// <summary>The time goes back to 0; the objects do not.</summary>
    public void Stop()
    {
        _time = 0;
        Release();
    }

    /// <summary>Shows the current time now, without waiting for the frame.</summary>
    public void Apply()
    {
        if (!Running)
            return;
        foreach (var binding in Bindings)
            binding.FindOutput()?.Show(_time);
        if (!IsPlaying && !_isPaused)
            Release();
    }

    /// <summary>Lets a track play on this object, or on the object of this component, until another is bound. Null unbinds.</summary>
    public void Bind(TimelineTrack track, EngineObject? target) => BindingOf(track).Bind(target, revert: IsPlaying || _isPaused);

    /// <summary>A muted track is as if it were not there, for this player only.</summary>
    public void SetMuted(TimelineTrack track, bool muted) => BindingOf(track).Muted = muted;

    public bool IsMuted(TimelineTrack track) => BindingOf(track).Muted;

    protected override void OnEnable()
    {
        if (PlayOnEnable)
            Play();
    }

    protected override void OnDisable() => Stop();

    internal void Advance(float seconds)
    {
        if (IsPlaying)
            Move(seconds);
        if (IsPlaying || _isPaused)
            Apply();
        if (IsPlaying && _time >= Length && !Timeline!.Loop)
            Release();
        // Last, because listeners may stop, skip or destroy the player.
        foreach (var (from, to) in _played)
        foreach (var binding in Bindings)
            binding.FindOutput()?.Pass(from, to);
        _played.Clear();
        foreach (var marker in _due)
            Send(marker);
        _due.Clear();
    }

    private TrackBinding BindingOf(TimelineTrack track) =>
        Array.Find(Bindings, binding => binding.Track == track)
        ?? throw new ArgumentException($"The timeline of '{Owner.Name}' has no track '{track.Name}'.", nameof(track));

    private void Release()
    {
        IsPlaying = false;
        _isPaused = false;
        foreach (var binding in _bindings ?? [])
            binding.Release();
    }

    /// <summary>After a jump, the rest of the frame's time is played from the destination on, so that slow devices keep up.</summary>
    private void Move(double seconds)
    {
        for (var jumps = 0; seconds > 0 && jumps < MaxJumpsPerFrame; jumps++)
        {
            var from = _time;
            var reachesEnd = _time + seconds >= Length;
            var jump = CollectMarkers(from, reachesEnd ? double.PositiveInfinity : from + seconds);
            var to = jump?.Time ?? Math.Min(from + seconds, Length);
            _played.Add((from, to));
            seconds -= to - from;
            if (jump is null && !(reachesEnd && Timeline!.Loop))
            {
                _time = to;
                return;
            }
            _time = jump?.Destination.Time ?? 0;
        }
    }

    /// <summary>Collects the markers from one time up to the other, or up to the first jump that is taken, which it returns.</summary>
    private JumpMarker? CollectMarkers(double from, double to)
    {
        var markers = Timeline!.Markers;
        for (var i = 0; i < markers.Count && markers[i].Time < to; i++)
        {
            if (markers[i].Time < from || (markers[i].Once && !_spent.Add(markers[i])))
                continue;
            _due.Add(markers[i]);
            if (markers[i] is JumpMarker { Destination.Active: true } jump)
                return jump;
        }
        return null;
    }

    private void Send(TimelineMarker marker)
    {
        if (marker is AudioMarker sound && Owner.Get<AudioSource>() is { Running: true } source)
            for (var i = 0; i < sound.Clips.Count; i++)
                source.PlayOnce(sound.Clips[i]);
        if (marker is CallMarker call)
            ClipEventCalls.Send(Owner, call.Name, call.Value);
        _passed.Emit(marker);
    }
}
