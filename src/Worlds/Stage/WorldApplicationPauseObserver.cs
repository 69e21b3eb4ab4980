namespace Tesmira.Worlds;

/// <summary>Reports when the program is hidden, for media that must pause then.</summary>
public sealed class WorldApplicationPauseObserver
{
    public ReadOnlyReactiveProperty<bool> IsPaused { get; } = App.Lifecycle.Suspended;
}
