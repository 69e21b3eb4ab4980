namespace Tesmira.Features;

/// <summary>The items that the signed-in user has tried on, as stored on this device.</summary>
public sealed class TriedOnRecord(Preference preference, AppDataHolder appDataHolder)
{
    private const string TriedOnPartsSetsKey = "TESMIRA_AVATAR_TRIED_ON_PARTSSETS_KEY_";

    private string _user = "";
    private HashSet<int>? _ids;

    public bool Exists => _ids is not null;

    /// <summary>Without a record nothing counts as new.</summary>
    public bool Lacks(int id) => _ids?.Contains(id) == false;

    public void Add(int id) => _ids?.Add(id);

    /// <summary>Reads the record once for each user; one that is damaged counts as none.</summary>
    public void Load()
    {
        if (_user == appDataHolder.PumloId)
            return;
        _user = appDataHolder.PumloId;
        _ids = preference.GetJson<StoredList<int>>(TriedOnPartsSetsKey + _user)?.Target?.ToHashSet();
    }

    public void Create(IEnumerable<int> ids)
    {
        _ids = _user == "" ? null : [.. ids];
        Save();
    }

    public void Save() => Store(_ids);

    public void StoreForNextStart(IEnumerable<int> ids)
    {
        Store(ids);
        preference.SyncSave();
    }

    private void Store(IEnumerable<int>? ids)
    {
        if (_user != "" && ids is not null)
            preference.SetJson(TriedOnPartsSetsKey + _user, new StoredList<int>([.. ids]));
    }
}
