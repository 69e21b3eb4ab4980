using System.Diagnostics;

namespace Tesmira.Desktop;

/// <summary>
/// Tells when a step has tried for long enough. That time must have passed in frames, which take longer where many programs share the machine, and
/// by the real clock, since servers need it where frames are stepped quickly.
/// </summary>
internal sealed class Deadline(float seconds)
{
    private const int FrameRate = 60;

    private readonly long _started = Stopwatch.GetTimestamp();
    private readonly double _lastFrame = App.Time.FrameCount + seconds * FrameRate;

    public bool HasPassed => Stopwatch.GetElapsedTime(_started).TotalSeconds >= seconds && App.Time.FrameCount >= _lastFrame;
}
