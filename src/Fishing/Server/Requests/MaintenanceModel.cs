namespace Tesmira.Fishing;

/// <summary>What each reply said about maintenance; null when it said nothing.</summary>
public sealed class MaintenanceModel : IDisposable
{
    private readonly Subject<EntityMaintenance?> _changes = new();

    public Observable<EntityMaintenance?> OnMaintenanceStatusChange => _changes;

    /// <summary>The reply to the game's last request may come after its end.</summary>
    public void UpdateEntity(EntityMaintenance? entity)
    {
        if (!_changes.IsDisposed)
            _changes.OnNext(entity);
    }

    public void Dispose() => _changes.Dispose();
}
