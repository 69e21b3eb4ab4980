namespace Tesmira.Core;

/// <summary>Tells whether something is loading that windows should wait for: true while there is any hold.</summary>
public sealed class LoadingManager
{
    private readonly BooleanCounter _holds = new();

    public ReadOnlyReactiveProperty<bool> Loading => _holds.Value;

    /// <summary>Keeps <see cref="Loading"/> true until the result is disposed.</summary>
    public IDisposable Hold() => _holds.Increment();

    /// <summary>Ends the loading state, even if some holds aren't disposed yet.</summary>
    public void Clear() => _holds.Reset();
}
