namespace Engine;

/// <summary>Plays a film or a live stream into a texture.</summary>
public sealed class MediaPlayer : Component
{
    /// <summary>Null until the first picture is there.</summary>
    public Texture? Texture => throw null!;

    public ReadOnlyReactiveProperty<MediaState> State => throw null!;

    [Authored]
    public bool Loop { get; set; }

    [Authored]
    public float Volume { get; set; } = 1;

    /// <summary>In seconds; setting it seeks.</summary>
    public double Time
    {
        get => throw null!;
        set => throw null!;
    }

    /// <summary>In seconds; endless for a live stream.</summary>
    public double Length => throw null!;

    /// <summary>The part that can be reached now; its end is the live edge of a stream.</summary>
    public (double Start, double End) Seekable => throw null!;

    /// <summary>Ends when it is ready to play; throws when it cannot be.</summary>
    public Task OpenAsync(string address, CancellationToken cancel = default) => throw null!;

    public void Play() => throw null!;

    public void Pause() => throw null!;

    public void Close() => throw null!;
}

public enum MediaState
{
    Empty,
    Opening,
    Paused,
    Playing,
    Seeking,
    Ended,
    Failed,
}
