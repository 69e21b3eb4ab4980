namespace Engine;

/// <summary>Plays a cut scene: tracks that move, show and hide what is bound to them.</summary>
public sealed class TimelinePlayer : Component
{
    [Authored]
    public Timeline? Timeline { get; set; }

    [Authored]
    public bool PlayOnEnable { get; set; }

    public bool IsPlaying => throw null!;

    /// <summary>In seconds; writable while it plays.</summary>
    public double Time
    {
        get => throw null!;
        set => throw null!;
    }

    public void Play() => throw null!;

    public void Pause() => throw null!;

    public void Stop() => throw null!;

    /// <summary>Writes the present time's values now.</summary>
    public void Apply() => throw null!;

    /// <summary>Gives a track what it acts on, until replaced; null binds nothing.</summary>
    public void Bind(TimelineTrack track, EngineObject? target) => throw null!;

    public EngineObject? Binding(TimelineTrack track) => throw null!;
}

/// <summary>An authored cut scene.</summary>
public sealed class Timeline : DataAsset
{
    public double Length => throw null!;

    /// <summary>In authored order. Names may repeat; the first counts.</summary>
    public IReadOnlyList<TimelineTrack> Tracks => throw null!;

    public IReadOnlyList<TimelineMarker> Markers => throw null!;
}

public sealed class TimelineTrack
{
    internal TimelineTrack() { }

    public string Name => throw null!;

    /// <summary>Belongs to the timeline: every player of it leaves the track out.</summary>
    public bool Muted { get; set; }
}

/// <summary>A named point in time. A jump marker names the marker to which it leads.</summary>
public sealed record TimelineMarker(string Name, double Time, string? JumpsTo);
