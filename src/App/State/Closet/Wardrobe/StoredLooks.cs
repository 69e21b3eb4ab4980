namespace Tesmira.Features;

/// <summary>Which looks a save has to change on the servers, by their keys. All others stay, whatever another program of this user made of them.</summary>
public sealed record LookChanges(IReadOnlyList<string> Changed, IReadOnlyList<string> Deleted)
{
    public bool IsEmpty => Changed.Count == 0 && Deleted.Count == 0;
}

/// <summary>The looks as the servers have them, as far as this program knows.</summary>
public sealed class StoredLooks(PartsMasterService partsMasterService)
{
    /// <summary>By key. Null while a save has no response: then the servers may have either look, or none.</summary>
    private readonly Dictionary<string, UserAvatar?> _looks = [];

    public LookChanges FindChanges(IReadOnlyList<UserAvatar> looks) =>
        new(
            [.. looks.Where(look => _looks.GetValueOrDefault(look.Key) is not { } stored || ContentOf(stored) != ContentOf(look)).Select(KeyOf)],
            [.. _looks.Keys.Except(looks.Select(KeyOf))]
        );

    /// <summary>Call it before these changes are sent.</summary>
    public void Doubt(LookChanges changes)
    {
        foreach (var key in changes.Changed.Concat(changes.Deleted))
            _looks[key] = null;
    }

    /// <summary>Call it after a save, with the looks that the servers have now.</summary>
    public void Set(IEnumerable<UserAvatar> looks)
    {
        _looks.Clear();
        foreach (var look in looks)
            _looks[look.Key] = look;
    }

    /// <summary>The same after a read, which settles no doubt: there the user's own looks count. Returns the looks to go on with.</summary>
    public IReadOnlyList<UserAvatar> Update(IReadOnlyList<UserAvatar> read, IReadOnlyList<UserAvatar> own)
    {
        var doubtful = _looks.Where(static entry => entry.Value is null).Select(static entry => entry.Key).ToHashSet();
        Set(read.Where(look => !doubtful.Contains(look.Key)));
        foreach (var key in doubtful)
            _looks[key] = null;
        var ownByKey = own.Where(look => doubtful.Contains(look.Key)).ToDictionary(KeyOf);
        var kept = read.Select(look => doubtful.Contains(look.Key) ? ownByKey.GetValueOrDefault(look.Key) : look).OfType<UserAvatar>();
        var missing = ownByKey.Values.ExceptBy(read.Select(KeyOf), KeyOf);
        return [.. kept.Concat(missing).Select(static (look, id) => look with { Id = id })];
    }

    /// <summary>Without the items that have gone from the catalogue: a look that the closet returns lacks them.</summary>
    private string ContentOf(UserAvatar look) =>
        UserAvatarService.ContentOf(
            partsMasterService.Master is { } master ? UserAvatarService.ContainerFromUserAvatarPartsSets(master, look).ToUserAvatar() : look
        );

    private static string KeyOf(UserAvatar look) => look.Key;
}
