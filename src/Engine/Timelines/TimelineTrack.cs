namespace Engine;

/// <summary>What happens to one object over time. Players share it; each has its own binding and mute.</summary>
public abstract class TimelineTrack
{
    private protected TimelineTrack(TrackHeader header) => Header = header;

    public string Name => Header.Name;

    internal TrackHeader Header { get; }

    /// <summary>The time at which everything on it has ended.</summary>
    internal abstract double End { get; }

    /// <summary>The object that it controls until code binds another.</summary>
    internal virtual SceneObject? DefaultTarget(SceneObject player)
    {
        if (Header.Object == null)
            return null;
        if (Header.Object == ".")
            return player;
        var found = player.Find(Header.Object);
        if (found is null)
            Header.Source.WarnOnce($"There is no object '{Header.Object}' below '{player.Name}'.", player);
        return found;
    }

    /// <summary>Null when the target lacks what the track needs.</summary>
    internal abstract TrackOutput? OutputOn(SceneObject target, SceneObject player);

    private protected T? Need<T>(SceneObject target)
        where T : Component
    {
        var found = target.Get<T>();
        if (found is null)
            Header.Source.WarnOnce($"The track '{Name}' needs a {typeof(T).Name} on '{target.Name}'.", target);
        return found;
    }
}

/// <param name="Object">The name of its target below the player; null for one that code binds.</param>
internal sealed record TrackHeader(string Name, string? Object, bool Muted, SourceLocation Source);

/// <summary>A stretch of a track. Without a length of its own it never ends.</summary>
internal readonly record struct TimeRange(double Start, double End)
{
    /// <summary>The last time that the file sets: the end, or the start if it never ends.</summary>
    public double Last => double.IsInfinity(End) ? Start : End;

    public bool Contains(double time) => time >= Start && time < End;
}

/// <summary>A track at work on one target.</summary>
internal abstract class TrackOutput
{
    /// <summary>Puts the target into the state of that time, whatever was shown before.</summary>
    public abstract void Show(double time);

    /// <summary>Sends the events that lie between two times.</summary>
    public virtual void Pass(double from, double to) { }

    /// <summary>Called when the timeline has stopped: the target stays as it is and is no longer controlled.</summary>
    public virtual void Release() { }

    /// <summary>Called when the track was muted, or got another target during a run: takes back what it has shown, as far as it can.</summary>
    public virtual void Revert() => Release();
}
