namespace Tesmira.Worlds;

/// <param name="Data">Null if no data is stored yet, such as when only the owner has changed.</param>
/// <param name="DataVersion">Increases each time that data is stored.</param>
public readonly record struct WorldSyncMonoBehaviourState(int OwnerMemberId, byte[]? Data, int DataVersion);

/// <summary>The persistent state of the synchronised scene components, by their full sync tags.</summary>
public sealed class WorldSyncMonoBehaviourStateMap : IWorldPersistentMessage
{
    private readonly Subject<Unit> _onUpdated = new();
    private Protobuf.WorldSyncMonoBehaviourStateMap _states = new();

    public Observable<Unit> OnUpdated => _onUpdated;

    public void SetState(string syncTag, WorldSyncMonoBehaviourState state)
    {
        _states.StateMap[syncTag] = new()
        {
            OwnerMemberId = state.OwnerMemberId,
            Data = ByteString.CopyFrom(state.Data ?? []),
            DataVersion = state.DataVersion,
        };
        _onUpdated.OnNext(default);
    }

    public void UpdateStateOwnerMemberId(string syncTag, int ownerMemberId)
    {
        TryGetState(syncTag, out var state);
        SetState(syncTag, state with { OwnerMemberId = ownerMemberId });
    }

    public bool TryGetState(string syncTag, out WorldSyncMonoBehaviourState state)
    {
        var isStored = _states.StateMap.TryGetValue(syncTag, out var stored);
        state = isStored ? new(stored.OwnerMemberId, stored.DataVersion > 0 ? stored.Data.ToByteArray() : null, stored.DataVersion) : default;
        return isStored;
    }

    public void RemoveState(string syncTag)
    {
        _states.StateMap.Remove(syncTag);
        _onUpdated.OnNext(default);
    }

    public byte[] ToBytes() => _states.ToByteArray();

    public void Replace(byte[] bytes)
    {
        _states = Protobuf.WorldSyncMonoBehaviourStateMap.Parser.ParseFrom(bytes);
        _onUpdated.OnNext(default);
    }
}
