namespace Tesmira.Worlds;

/// <summary>The furniture that the user has placed before, or had at their first visit. All other furniture is marked as new.</summary>
public sealed class RoomTriedOnSaveService(AppDataHolder appDataHolder, Preference preference)
{
    private HashSet<long> _triedIds = RoomJson.Read<Stored>(ReadJson(appDataHolder, preference))?.Target ?? [];

    /// <summary>False until the end of the first visit.</summary>
    public bool HasLocalSaveData() => ReadJson(appDataHolder, preference) != "";

    public bool IsContainsTriedSet(long itemId) => _triedIds.Contains(itemId);

    public void UpdateSelectedRoomItemSetsIfNeed(long itemId)
    {
        if (_triedIds.Add(itemId) && HasLocalSaveData())
            Save();
    }

    public void SetAllTriedSet(IEnumerable<long> newList)
    {
        _triedIds = [.. newList];
        Save();
    }

    private static string ReadJson(AppDataHolder appData, Preference preferences) =>
        preferences.Load(PreferenceKey.RoomTriedOnItemSetKeyPrefix, appData.PumloId) ?? "";

    private void Save() => preference.Store(PreferenceKey.RoomTriedOnItemSetKeyPrefix, appDataHolder.PumloId, RoomJson.Write(new Stored(_triedIds)));

    private sealed record Stored(HashSet<long>? Target);
}
