namespace Tesmira.LocalServers;

/// <summary>Which looks a program has changed, by their keys.</summary>
internal sealed record LookChanges(IReadOnlyList<string> Changed, IReadOnlyList<string> Deleted)
{
    /// <summary>Leaves all other looks as they are stored, since another program of the same user may have saved them.</summary>
    /// <param name="selected">The look that the user wears from now on. If the other program has deleted it, it comes back.</param>
    public IReadOnlyList<Look> ApplyTo(IReadOnlyList<Look> stored, IReadOnlyList<Look> sent, Look selected)
    {
        var changed = sent.Where(look => look.Key is { } key && Changed.Contains(key)).ToList();
        var looks = stored.Where(look => !Deleted.Contains(look.Key!)).Select(look => changed.Find(newer => newer.Key == look.Key) ?? look).ToList();
        foreach (var look in changed.Append(selected))
            if (!looks.Exists(other => other.Key == look.Key))
                looks.Add(look);
        return looks;
    }
}
