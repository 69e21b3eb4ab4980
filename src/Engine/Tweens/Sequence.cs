namespace Engine;

/// <summary>
/// Tweens one after another or side by side, as one tween. What is put in no longer runs by itself; it reads where it
/// starts from when its turn comes.
/// </summary>
public sealed class Sequence : Tween
{
    public Sequence() => throw null!;

    /// <summary>After everything so far.</summary>
    public Sequence Append(Tween tween) => throw null!;

    /// <summary>Together with the last one appended.</summary>
    public Sequence Join(Tween tween) => throw null!;

    public Sequence Insert(float atSeconds, Tween tween) => throw null!;

    public Sequence Wait(float seconds) => throw null!;

    public Sequence Call(Action action) => throw null!;
}
