namespace Tesmira.Worlds;

/// <summary>The furniture that the user has placed before, or had at their first visit. All other furniture is marked as new.</summary>
public sealed class RoomTriedOnSaveService(AppDataHolder appDataHolder, Preference preference)
{
    private HashSet<long> _tried = RoomJson.Read<Stored>(Text(appDataHolder, preference))?.Target ?? [];

    /// <summary>False until the end of the first visit.</summary>
    public bool HasLocalSaveData() => Text(appDataHolder, preference) != "";

    public bool IsContainsTriedSet(long itemId) => _tried.Contains(itemId);

    public void UpdateSelectedRoomItemSetsIfNeed(long itemId)
    {
        if (_tried.Add(itemId) && HasLocalSaveData())
            Save();
    }

    public void SetAllTriedSet(IEnumerable<long> newList)
    {
        _tried = [.. newList];
        Save();
    }

    private static string Text(AppDataHolder user, Preference stored) => stored.Load(PreferenceKey.RoomTriedOnItemSetKeyPrefix, user.PumloId) ?? "";

    private void Save() => preference.Store(PreferenceKey.RoomTriedOnItemSetKeyPrefix, appDataHolder.PumloId, RoomJson.Write(new Stored(_tried)));

    private sealed record Stored(HashSet<long>? Target);
}
