namespace Engine;

/// <summary>The engine's own work in one stage, by order.</summary>
internal sealed class StageSystems(Log log)
{
    private (int Order, Action Run)[] _systems = [];

    /// <summary>Makes a new array, so that a system may join while the stage runs; it takes part from the next time on.</summary>
    public void Join(int order, Action run)
    {
        var index = Array.FindIndex(_systems, system => system.Order > order);
        _systems = index < 0 ? [.. _systems, (order, run)] : [.. _systems[..index], (order, run), .. _systems[index..]];
    }

    public void Run()
    {
        foreach (var (_, run) in _systems)
        {
            try
            {
                run();
            }
            catch (Exception error)
            {
                log.StepError(error);
            }
        }
    }
}
