using System.Diagnostics.Metrics;

namespace Tesmira.Desktop;

/// <summary>
/// Detects when the program is idle: no request is pending, no avatar is loading, and no control moves. Steps that wait for this take the same path
/// on a fast machine and on a busy one.
/// </summary>
internal sealed class IdleDetector : IDisposable
{
    private const float SecondsBetweenChecks = 0.1f;
    private const int StillChecks = 4;

    /// <summary>For a screen without any control, which may still be opening.</summary>
    private const int EmptyChecks = 15;

    /// <summary>The limit for screens that are never idle, such as one with a countdown.</summary>
    private const int MaxChecks = 80;

    private readonly MeterListener _listener = new();
    private long _requests;

    public IdleDetector()
    {
        // Other programs in this process have servers of their own, whose requests don't count.
        var port = Uri.TryCreate(HostApp.Current.Address, UriKind.Absolute, out var servers) ? servers.Port : 0;
        _listener.InstrumentPublished = static (instrument, listener) =>
        {
            if (instrument.Name == "http.client.active_requests")
                listener.EnableMeasurementEvents(instrument);
        };
        _listener.SetMeasurementEventCallback<long>(
            (_, change, tags, _) =>
            {
                if (PortIn(tags) == port)
                    Interlocked.Add(ref _requests, change);
            }
        );
        _listener.Start();
    }

    private bool IsBusy =>
        Interlocked.Read(ref _requests) > 0 || App.Scene.GetAll<AvatarModerator>().Any(static avatar => avatar.IsLoading.CurrentValue);

    /// <summary>Waits until the program is idle, and returns the controls that can be touched; none, for example, in a cut scene.</summary>
    public async Task<SceneObject[]> WaitAsync()
    {
        var last = Array.Empty<(SceneObject Control, Vector2 Middle)>();
        var still = 0;
        for (var check = 0; check < MaxChecks && still < (last.Length > 0 ? StillChecks : EmptyChecks); check++)
        {
            await SightSteps.Wait(SecondsBetweenChecks);
            var now = Array.ConvertAll(Controls.InReach(), static control => (control, Controls.MiddleOf(control)));
            still = !IsBusy && now.SequenceEqual(last) ? still + 1 : 0;
            last = now;
        }
        return Array.ConvertAll(last, static entry => entry.Control);
    }

    public void Dispose() => _listener.Dispose();

    private static int PortIn(ReadOnlySpan<KeyValuePair<string, object?>> tags)
    {
        foreach (var (name, value) in tags)
            if (name == "server.port")
                return (int)value!;
        return 0;
    }
}
