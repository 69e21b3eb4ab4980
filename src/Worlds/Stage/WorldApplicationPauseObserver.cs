namespace Tesmira.Worlds;

/// <summary>For what must not play on while the program is hidden.</summary>
public sealed class WorldApplicationPauseObserver
{
    public ReadOnlyReactiveProperty<bool> IsPaused { get; } = App.Lifecycle.Resting;
}
