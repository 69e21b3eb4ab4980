using System.Diagnostics;

namespace Tesmira.Desktop;

/// <summary>
/// Tells when a step has run out of time. The time must have passed both in frames, which take longer on a busy machine, and by the real clock, since
/// the servers need real time even if frames run quickly.
/// </summary>
internal sealed class Deadline(float seconds)
{
    private const int FrameRate = 60;

    private readonly long _started = Stopwatch.GetTimestamp();
    private readonly double _lastFrame = App.Time.FrameCount + seconds * FrameRate;

    public bool HasPassed => Stopwatch.GetElapsedTime(_started).TotalSeconds >= seconds && App.Time.FrameCount >= _lastFrame;
}
