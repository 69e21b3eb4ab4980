/*
 * Keeps one list of ticking services per app and runs it in the Update stage of each frame. A
 * service that throws is logged, and the others still run.
 */
namespace Engine;

/// <summary>Calls the services that tick, after the components' updates and the tweens.</summary>
internal sealed class Ticks
{
    private static readonly AppLocal<Ticks> OfApp = new(() => new Ticks(AppHost.Current));

    private readonly List<ITick> _all = [];
    private readonly List<ITick> _snapshot = [];
    private readonly Log _log;

    private Ticks(AppHost host)
    {
        _log = host.Log;
        host.Frame.Join(Stage.Update, 20, Run);
    }

    public static Ticks All => OfApp.Value;

    public void Add(ITick tick) => _all.Add(tick);

    public void Remove(ITick tick) => _all.Remove(tick);

    private void Run()
    {
        // Iterates over a copy, since a tick may add or remove services. One removed meanwhile is
        // skipped, and one added waits for the next frame.
        _snapshot.AddRange(_all);
        foreach (var tick in _snapshot)
            if (_all.Contains(tick))
                Run(tick);
        _snapshot.Clear();
    }

    private void Run(ITick tick)
    {
        try
        {
            tick.Tick();
        }
        catch (Exception error)
        {
            _log.StepError(error);
        }
    }
}
