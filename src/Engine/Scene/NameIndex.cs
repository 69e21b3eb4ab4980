namespace Engine;

/// <summary>The objects of a scene by name. Objects of the same name form a linked list, so the index allocates no lists.</summary>
internal sealed class NameIndex
{
    private readonly Dictionary<string, SceneObject> _first = [];

    public void Add(SceneObject added)
    {
        added.NextOfName = _first.GetValueOrDefault(added.Name);
        if (added.NextOfName is { } next)
            next.PreviousOfName = added;
        _first[added.Name] = added;
    }

    public void Remove(SceneObject removed)
    {
        var previous = removed.PreviousOfName;
        var next = removed.NextOfName;
        if (next is not null)
            next.PreviousOfName = previous;
        if (previous is not null)
            previous.NextOfName = next;
        else if (next is not null)
            _first[removed.Name] = next;
        else
            _first.Remove(removed.Name);
        removed.PreviousOfName = null;
        removed.NextOfName = null;
    }

    /// <summary>All objects of the name, in no particular order.</summary>
    public IEnumerable<SceneObject> All(string name)
    {
        for (var current = _first.GetValueOrDefault(name); current is not null; current = current.NextOfName)
            yield return current;
    }

    /// <summary>The active object of the name that comes first in the tree.</summary>
    public SceneObject? Find(string name)
    {
        SceneObject? first = null;
        for (var current = _first.GetValueOrDefault(name); current is not null; current = current.NextOfName)
            if (current.ActiveInScene && (first is null || SceneObject.CompareOrder(current, first) < 0))
                first = current;
        return first;
    }
}
