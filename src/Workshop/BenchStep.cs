/*
 * Runs a named action and publishes its progress in State, turning an exception into Failed and a
 * Failure message, so that awaiting RunAsync does not throw for it.
 */
namespace Tesmira.Workshop;

/// <summary>An action that a piece of the workshop offers.</summary>
internal sealed class BenchStep(string name, Func<Task> run)
{
    private readonly ReactiveProperty<StepState> _state = new();

    public string Name => name;

    public ReadOnlyReactiveProperty<StepState> State => _state;

    /// <summary>Why it failed, or null.</summary>
    public string? Failure { get; private set; }

    public async Task RunAsync()
    {
        Failure = null;
        _state.Value = StepState.Running;
        try
        {
            await run();
            _state.Value = StepState.Done;
        }
        catch (Exception error)
        {
            // Set before the state, so that an observer of Failed can already read it.
            Failure = error.Message;
            _state.Value = StepState.Failed;
        }
    }
}

internal enum StepState
{
    Waiting,
    Running,
    Done,
    Failed,
}
