namespace Engine;

/// <summary>The times of keys. Tracks that were made together share one, so a time is looked up once for all of them.</summary>
internal sealed class KeyTimes
{
    private readonly float[] _times;

    /// <summary>Keys a second when all lie equally far apart, else 0.</summary>
    private readonly float _rate;

    public KeyTimes(float[] times)
    {
        if (times.Length == 0)
            throw new ArgumentException("A track needs a key.");
        for (var i = 1; i < times.Length; i++)
            if (!(times[i] > times[i - 1]))
                throw new ArgumentException($"The key at {times[i]} s does not come after the one at {times[i - 1]} s.");
        _times = times;
        _rate = EvenRate(times);
    }

    public int Count => _times.Length;
    public float End => _times[^1];
    public float this[int key] => _times[key];

    public KeySpot Find(float time)
    {
        if (time <= _times[0])
            return new KeySpot(this, 0, 0, 0);
        if (time >= _times[^1])
            return new KeySpot(this, _times.Length - 1, 0, 0);
        var index = _rate > 0 ? Guess(time) : Search(time);
        var seconds = _times[index + 1] - _times[index];
        return new KeySpot(this, index, (time - _times[index]) / seconds, seconds);
    }

    public bool Equals(KeyTimes other) => _times.AsSpan().SequenceEqual(other._times);

    /// <summary>Even keys may still lie a hundredth of a step off, so the guess can miss by one.</summary>
    private int Guess(float time)
    {
        var index = Math.Min((int)((time - _times[0]) * _rate), _times.Length - 2);
        if (time < _times[index])
            return index - 1;
        return time >= _times[index + 1] ? index + 1 : index;
    }

    private int Search(float time)
    {
        var found = Array.BinarySearch(_times, time);
        return found >= 0 ? found : ~found - 1;
    }

    private static float EvenRate(float[] times)
    {
        if (times.Length < 3)
            return 0;
        var step = (times[^1] - times[0]) / (times.Length - 1);
        for (var i = 1; i < times.Length; i++)
            if (Math.Abs(times[0] + i * step - times[i]) > step * 0.01f)
                return 0;
        return 1 / step;
    }
}

/// <summary>Where a time lies: after which key, at which fraction of the interval to the next key, and how long that interval is.</summary>
internal readonly record struct KeySpot(KeyTimes Times, int Index, float Fraction, float Seconds);
