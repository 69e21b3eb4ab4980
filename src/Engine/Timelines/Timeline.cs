namespace Engine;

/// <summary>A cut scene as it was authored: tracks and markers. A <see cref="TimelinePlayer"/> plays it.</summary>
public sealed class Timeline : EngineObject
{
    internal Timeline(TimelineTrack[] tracks, TimelineMarker[] markers, double length, bool loop)
    {
        Tracks = tracks;
        Markers = markers;
        Length = length;
        Loop = loop;
    }

    /// <summary>In seconds.</summary>
    public double Length { get; }

    public bool Loop { get; }

    /// <summary>In the order of the file; if two animate the same value, the later one overrides the earlier.</summary>
    public IReadOnlyList<TimelineTrack> Tracks { get; }

    /// <summary>Ordered by time.</summary>
    public IReadOnlyList<TimelineMarker> Markers { get; }

    /// <summary>The first track with this name.</summary>
    public TimelineTrack? FindTrack(string name) => Tracks.FirstOrDefault(track => track.Name == name);

    /// <summary>The first jump with this name; to skip, set the player's time to that of its destination.</summary>
    public JumpMarker? FindJump(string name) => Markers.OfType<JumpMarker>().FirstOrDefault(jump => jump.Name == name);
}
