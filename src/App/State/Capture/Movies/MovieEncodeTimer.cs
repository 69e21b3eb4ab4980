namespace Tesmira.Features;

/// <summary>The time that a recording shows: smooth, never backwards, and never far ahead of an encoder that counts whole seconds.</summary>
public sealed class MovieEncodeTimer
{
    private const float MaxLead = 1.5f;

    private double _base;
    private uint _encoded;
    private float _elapsed;

    /// <param name="now">Seconds since the recording began.</param>
    public float Advance(double now, uint encodedSeconds)
    {
        if (encodedSeconds > _encoded)
        {
            _base = now - encodedSeconds;
            _encoded = encodedSeconds;
        }
        _elapsed = Math.Max(_elapsed, Math.Min((float)(now - _base), encodedSeconds + MaxLead));
        return _elapsed;
    }
}
