namespace Tesmira.Worlds;

/// <summary>Requests that the user's avatar be put back; the runner does it.</summary>
public sealed class WorldSpawnManager
{
    private readonly Subject<Unit> _onRequestInitialSpawn = new();
    private readonly Subject<Unit> _onRequestRespawn = new();

    public Observable<Unit> OnRequestInitialSpawn => _onRequestInitialSpawn;
    public Observable<Unit> OnRequestRespawn => _onRequestRespawn;

    /// <summary>Puts the avatar back where it first appeared.</summary>
    public void RequestInitialSpawn() => _onRequestInitialSpawn.OnNext(default);

    /// <summary>Puts the avatar where it reappears after a fall.</summary>
    public void RequestRespawn() => _onRequestRespawn.OnNext(default);
}
