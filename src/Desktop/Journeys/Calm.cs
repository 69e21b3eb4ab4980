using System.Diagnostics.Metrics;

namespace Tesmira.Desktop;

/// <summary>
/// Tells when the program has done what it was about to do: no request is out, no avatar loads, and what can be touched stays in place.
/// Whoever waits for that takes the same way on a quick machine and on a busy one.
/// </summary>
internal sealed class Calm : IDisposable
{
    private const float SecondsBetweenLooks = 0.1f;
    private const int StillLooks = 4;

    /// <summary>A screen without any control may still be on its way.</summary>
    private const int EmptyLooks = 15;

    /// <summary>Some screens never rest, as one with a countdown.</summary>
    private const int MostLooks = 80;

    private readonly MeterListener _listener = new();
    private long _requests;

    public Calm()
    {
        // Other programs in this process ask servers of their own.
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

    /// <summary>Completes with what can be touched then; with nothing on a screen that has no control, as a cut scene.</summary>
    public async Task<SceneObject[]> WaitAsync()
    {
        var last = Array.Empty<(SceneObject Control, Vector2 Middle)>();
        var still = 0;
        for (var look = 0; look < MostLooks && still < (last.Length > 0 ? StillLooks : EmptyLooks); look++)
        {
            await SightSteps.Wait(SecondsBetweenLooks);
            var now = Array.ConvertAll(Controls.InReach(), static control => (control, Controls.MiddleOf(control)));
            still = !IsBusy && now.SequenceEqual(last) ? still + 1 : 0;
            last = now;
        }
        return Array.ConvertAll(last, static place => place.Control);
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
