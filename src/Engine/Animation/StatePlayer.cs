namespace Engine;

/// <summary>One state of a running controller: its clip, the time in that clip, and the slots of its tracks.</summary>
internal sealed class StatePlayer(AnimatorStateRule rule)
{
    private const float LengthWithoutClip = 1;

    public AnimatorStateRule Rule => rule;
    public AnimationClip? Clip { get; private set; }

    /// <summary>Slots of the clip's tracks in the pose; null until they are needed.</summary>
    public int[]? Slots { get; private set; }

    /// <summary>In repetitions of the clip.</summary>
    public double Time { get; set; }

    private float Length => Clip == null ? LengthWithoutClip : Clip.Length;

    public void Take(AnimationClip? clip)
    {
        if (ReferenceEquals(clip, Clip))
            return;
        Clip = clip;
        Slots = null;
    }

    public void ForgetSlots() => Slots = null;

    /// <summary>Goes to the start, which for a clip that runs backwards is its end.</summary>
    public void Begin(ReadOnlySpan<float> parameters) => Time = SpeedAt(parameters) < 0 ? 1 : 0;

    /// <summary>Advances the time, and adds the events that were passed to the list, if there is one.</summary>
    public void Advance(float seconds, ReadOnlySpan<float> parameters, List<ClipEvent>? passed)
    {
        var previousTime = Time;
        Time += (double)seconds * SpeedAt(parameters) / Length;
        if (passed != null && Clip != null)
            Clip.CollectEvents(previousTime, Time, passed);
    }

    /// <summary>How far the clip has come towards its end, which for a clip that runs backwards is its beginning.</summary>
    public double Progress(ReadOnlySpan<float> parameters) => SpeedAt(parameters) < 0 ? 1 - Time : Time;

    public AnimatorState Describe(ReadOnlySpan<float> parameters) => new(rule.Name, rule.Path, (float)Time, Length, SpeedAt(parameters));

    public PosePart PartOf(IPoseTargets targets, uint regions)
    {
        if (Clip == null)
            return PosePart.Empty;
        Slots ??= targets.SlotsFor(Clip, regions);
        return new PosePart(Clip.Tracks, Slots, Clip.SecondsAt(Time));
    }

    private float SpeedAt(ReadOnlySpan<float> parameters) => rule.SpeedParameter < 0 ? rule.Speed : parameters[rule.SpeedParameter];
}

/// <summary>Finds the slots in a pose for what a clip moves; -1 where it has no object or the regions leave it out.</summary>
internal interface IPoseTargets
{
    int[] SlotsFor(AnimationClip clip, uint regions);
}
