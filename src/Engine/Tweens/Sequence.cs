namespace Engine;

/// <summary>
/// Plays tweens one after another or in parallel, as one tween. A tween that is added no longer runs by itself, and reads
/// its start value when its turn comes.
/// </summary>
public sealed class Sequence : Tween
{
    private readonly List<(double Start, Tween Tween)> _parts = [];
    private double _lastStart;
    private double _position = -1;

    public Sequence()
        : base(0) => With(Ease.Linear);

    /// <summary>After everything so far.</summary>
    public Sequence Append(Tween tween)
    {
        _lastStart = Seconds;
        return Add(Seconds, tween);
    }

    /// <summary>Together with the last one appended.</summary>
    public Sequence Join(Tween tween) => Add(_lastStart, tween);

    public Sequence Insert(float atSeconds, Tween tween) => Add(atSeconds, tween);

    public Sequence Wait(float seconds)
    {
        _lastStart = Seconds;
        Seconds += Math.Max(seconds, 0);
        return this;
    }

    /// <summary>Calls the action each time the sequence passes this point, but not on its way back.</summary>
    public Sequence Call(Action action) => Add(Seconds, new Marker().Then(action));

    internal override void KillIfBoundTo(EngineObject owner)
    {
        base.KillIfBoundTo(owner);
        foreach (var (_, tween) in _parts)
            tween.KillIfBoundTo(owner);
    }

    private protected override void KillParts()
    {
        foreach (var (_, tween) in _parts)
            tween.Kill();
    }

    private protected override void Begin() { }

    private protected override void Apply(float progress)
    {
        var position = progress * Seconds;
        if (position >= _position)
            GoForward(position);
        else
            GoBack(position);
        _position = position;
    }

    private protected override void Rewind()
    {
        GoBack(-1);
        _position = -1;
    }

    private void GoForward(double position)
    {
        foreach (var (start, tween) in _parts)
            if (start <= position && tween.IsPlaying)
                tween.Seek(position >= start + tween.Length ? tween.Length : position - start);
    }

    /// <summary>Rewinds the later tweens first, so that the start value of the earliest one is what remains.</summary>
    private void GoBack(double position)
    {
        for (var i = _parts.Count - 1; i >= 0; i--)
            if (_parts[i].Start + _parts[i].Tween.Length > position && _parts[i].Start <= _position)
                _parts[i].Tween.Seek(position - _parts[i].Start);
    }

    private Sequence Add(double start, Tween tween)
    {
        tween.EnterSequence();
        var after = _parts.FindIndex(part => part.Start > start);
        _parts.Insert(after < 0 ? _parts.Count : after, (start, tween));
        Seconds = Math.Max(Seconds, start + tween.Length);
        return this;
    }

    /// <summary>An empty tween that marks a point in a sequence, for <see cref="Call"/>.</summary>
    private sealed class Marker() : Tween(0)
    {
        private protected override void Begin() { }

        private protected override void Apply(float progress) { }
    }
}
