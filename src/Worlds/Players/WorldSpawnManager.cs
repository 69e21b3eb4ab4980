namespace Tesmira.Worlds;

/// <summary>Asks for the user's avatar to be put back; the runner does it.</summary>
public sealed class WorldSpawnManager
{
    private readonly Subject<Unit> _onRequestInitialSpawn = new();
    private readonly Subject<Unit> _onRequestRespawn = new();

    public Observable<Unit> OnRequestInitialSpawn => _onRequestInitialSpawn;
    public Observable<Unit> OnRequestRespawn => _onRequestRespawn;

    /// <summary>To where it first appeared.</summary>
    public void RequestInitialSpawn() => _onRequestInitialSpawn.OnNext(default);

    /// <summary>To where it comes back after a fall.</summary>
    public void RequestRespawn() => _onRequestRespawn.OnNext(default);
}
