namespace Tesmira.Fishing;

/// <summary>What each reply said about maintenance; null when it said nothing.</summary>
public sealed class MaintenanceModel : IDisposable
{
    private readonly Subject<EntityMaintenance?> _changes = new();

    public Observable<EntityMaintenance?> OnMaintenanceStatusChange => _changes;

    /// <summary>Ignores a response that arrives after the game has ended.</summary>
    public void UpdateEntity(EntityMaintenance? entity)
    {
        if (!_changes.IsDisposed)
            _changes.OnNext(entity);
    }

    public void Dispose() => _changes.Dispose();
}
