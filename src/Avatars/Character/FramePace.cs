using System.Diagnostics;

namespace Tesmira.Avatars;

/// <summary>Lets long work on the main thread take turns with frames, so that the picture never stands still.</summary>
internal sealed class FramePace(CancellationToken cancellationToken)
{
    private static readonly TimeSpan Turn = TimeSpan.FromMilliseconds(8);

    private long _begun = Stopwatch.GetTimestamp();

    /// <summary>Waits for the next frame if this one has given enough.</summary>
    public async ValueTask PauseAsync()
    {
        if (Stopwatch.GetElapsedTime(_begun) < Turn)
            return;
        await App.Frame.Next(cancellationToken);
        _begun = Stopwatch.GetTimestamp();
    }
}
