namespace Tesmira.Features;

/// <summary>The time that a recording shows: smooth, never backwards, and never far ahead of an encoder that counts whole seconds.</summary>
public sealed class MovieEncodeTimer
{
    private const float MaxLead = 1.5f;

    private double _offset;
    private uint _encodedSeconds;
    private float _elapsed;

    /// <param name="now">Seconds since the recording began.</param>
    public float Advance(double now, uint encodedSeconds)
    {
        if (encodedSeconds > _encodedSeconds)
        {
            _offset = now - encodedSeconds;
            _encodedSeconds = encodedSeconds;
        }
        _elapsed = Math.Max(_elapsed, Math.Min((float)(now - _offset), encodedSeconds + MaxLead));
        return _elapsed;
    }
}
