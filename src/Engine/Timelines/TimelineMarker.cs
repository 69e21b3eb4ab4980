namespace Engine;

/// <summary>Something that happens when a playing timeline passes the marker's time. Setting the player's time triggers no markers.</summary>
public abstract record TimelineMarker(string Name, double Time)
{
    /// <summary>Happens once in each run, however often the timeline comes back to it.</summary>
    public bool Once { get; init; }
}

/// <summary>Plays sounds on the <see cref="AudioSource"/> of the player's object, if there is one.</summary>
public sealed record AudioMarker(string Name, double Time, IReadOnlyList<AudioClip> Clips) : TimelineMarker(Name, Time);

/// <summary>The destination of jumps. Jumps to an inactive one are not taken: it only names where code may skip to.</summary>
public sealed record DestinationMarker(string Name, double Time, bool Active) : TimelineMarker(Name, Time);

public sealed record JumpMarker(string Name, double Time, DestinationMarker Destination) : TimelineMarker(Name, Time);

/// <summary>Calls the <see cref="ClipEventAttribute"/> method of its name on the player's object.</summary>
public sealed record CallMarker(string Name, double Time, string Value) : TimelineMarker(Name, Time);
