namespace Tesmira.Features;

/// <summary>Tells how to go on smoothly from sample to sample, though they come more seldom than pictures and not quite regularly.</summary>
internal struct SampleGlide
{
    /// <summary>Arriving a little after the next sample is due, nothing ever stands still in between.</summary>
    private const float Margin = 1.3f;
    private const float LongestInterval = 0.5f;
    private float _interval;
    private double _lastSample;
    private float _secondsLeft;

    public void Arrive()
    {
        var interval = Math.Min((float)(App.Time.UnscaledNow - _lastSample), LongestInterval);
        // The first tells nothing yet, so it is shown at once.
        _interval = _lastSample == 0 ? 0 : float.Lerp(_interval == 0 ? interval : _interval, interval, 0.2f);
        (_lastSample, _secondsLeft) = (App.Time.UnscaledNow, _interval * Margin);
    }

    /// <summary>Which part of the way to the newest sample belongs to this frame.</summary>
    public float NextPart()
    {
        var part = _secondsLeft > App.Time.UnscaledDelta ? App.Time.UnscaledDelta / _secondsLeft : 1;
        _secondsLeft -= App.Time.UnscaledDelta;
        return part;
    }
}
