namespace Engine;

/// <summary>Something that happens when a playing timeline passes its time. Setting the time passes nothing.</summary>
public abstract record TimelineMarker(string Name, double Time)
{
    /// <summary>Happens once in each run, however often the timeline comes back to it.</summary>
    public bool Once { get; init; }
}

/// <summary>Plays sounds on the <see cref="AudioSource"/> beside the player, if there is one.</summary>
public sealed record AudioMarker(string Name, double Time, IReadOnlyList<AudioClip> Clips) : TimelineMarker(Name, Time);

/// <summary>Where jumps lead. Jumps to one that is not active are not taken: they only name where code may skip to.</summary>
public sealed record DestinationMarker(string Name, double Time, bool Active) : TimelineMarker(Name, Time);

public sealed record JumpMarker(string Name, double Time, DestinationMarker Destination) : TimelineMarker(Name, Time);

/// <summary>Calls the <see cref="ClipEventAttribute"/> method of its name beside the player.</summary>
public sealed record CallMarker(string Name, double Time, string Value) : TimelineMarker(Name, Time);
