/*
 * Lets callers edit and watch a list without knowing its item type. The adapter stores no list: an
 * edit asks the wrapped source for the current one, changes it in place and emits through a
 * subject, because the source still holds the same List<T> and sees no change. The Try methods
 * unbox the item before they use the typed methods or the list. Edits that bypass an adapter are
 * not announced by its subject.
 */
namespace Tesmira.Worlds;

/// <summary>A list whose item type callers need not know. Methods return false for a wrong item type or index, or without a list.</summary>
public interface IWorldListValueSource : IWorldValueSource
{
    Observable<Unit> OnListItemChanged { get; }

    int GetCount(IWorldVariableContext context);

    /// <param name="item">Valid until the next operation on this list.</param>
    bool TryGetItem(IWorldVariableContext context, int index, out IWorldBoxedValue item);

    bool TryAddItem(IWorldVariableContext context, IWorldBoxedValue item);

    bool TrySetItem(IWorldVariableContext context, int index, IWorldBoxedValue item, out bool modified);

    bool TryInsertItem(IWorldVariableContext context, int index, IWorldBoxedValue item);

    bool TryRemove(IWorldVariableContext context, IWorldBoxedValue item, out bool removed);

    bool RemoveAt(IWorldVariableContext context, int index);
}

/// <summary>Changes the list of a variable, a constant or an action parameter in place, and reports the change.</summary>
public sealed class WorldListValueSourceAdapter<T>(IWorldValueSource<List<T>> listSource) : IWorldListValueSource, IWorldValueSource<List<T>>
{
    private readonly Subject<Unit> _onUpdated = new();
    /// <summary>
    /// One box serves all calls of TryGetItem, so a second read overwrites the first: after reading
    /// index 0 and then 1, both results hold item 1.
    /// </summary>
    private readonly WorldBoxedValue<T> _temporaryValue = new();

    public Observable<Unit> OnListItemChanged => _onUpdated;

    public int GetCount(IWorldVariableContext context) => GetValue(context)?.Count ?? 0;

    public T? GetItem(IWorldVariableContext context, int index) => ListWithIndex(context, index) is { } list ? list[index] : default;

    public bool AddItem(IWorldVariableContext context, T item) => InsertItem(context, GetCount(context), item);

    public bool InsertItem(IWorldVariableContext context, int index, T item)
    {
        var list = GetValue(context);
        list?.Insert(index, item);
        return NotifyIf(list is not null);
    }

    /// <returns>Whether the item has changed.</returns>
    public bool SetItem(IWorldVariableContext context, int index, T item)
    {
        // An equal value counts as no change, by the tolerance of the type: vectors 0.000005 apart
        // have a squared distance of 2.5e-11, below 1e-10, so nothing is written or emitted.
        if (ListWithIndex(context, index) is not { } list || WorldValueTypeHelper<T>.Instance.Compare(list[index], item))
            return false;
        list[index] = item;
        return NotifyIf(true);
    }

    /// <returns>Whether there is a list, with or without the item.</returns>
    public bool RemoveItem(IWorldVariableContext context, T item)
    {
        var list = GetValue(context);
        // List.Remove takes out the first match by the type's default equality, not by the
        // tolerance that SetItem uses.
        NotifyIf(list is not null && list.Remove(item));
        return list is not null;
    }

    public bool RemoveAt(IWorldVariableContext context, int index)
    {
        var list = ListWithIndex(context, index);
        list?.RemoveAt(index);
        return NotifyIf(list is not null);
    }

    public bool TryGetItem(IWorldVariableContext context, int index, out IWorldBoxedValue item)
    {
        // Without such an item the box gets the default value, so item is never null and only the
        // return value tells a miss from a stored default.
        _temporaryValue.Value = GetItem(context, index);
        item = _temporaryValue;
        return ListWithIndex(context, index) is not null;
    }

    public bool TryAddItem(IWorldVariableContext context, IWorldBoxedValue item) => item.TryGetValue<T>(out var value) && AddItem(context, value!);

    public bool TryInsertItem(IWorldVariableContext context, int index, IWorldBoxedValue item) =>
        item.TryGetValue<T>(out var value) && InsertItem(context, index, value!);

    public bool TrySetItem(IWorldVariableContext context, int index, IWorldBoxedValue item, out bool modified)
    {
        // Fit is checked apart from SetItem, whose false may also mean that the item was equal
        // already. Writing 5 over 5 returns true with modified false.
        var fits = item.TryGetValue<T>(out var value) && ListWithIndex(context, index) is not null;
        modified = fits && SetItem(context, index, value!);
        return fits;
    }

    public bool TryRemove(IWorldVariableContext context, IWorldBoxedValue item, out bool removed)
    {
        if (GetValue(context) is not { } list || !item.TryGetValue<T>(out var value))
        {
            removed = false;
            return false;
        }

        removed = list.Remove(value!);
        return NotifyIf(true);
    }

    public List<T>? GetValue(IWorldVariableContext context) => listSource.GetValue(context);

    public bool SetValue(IWorldVariableContext context, List<T>? newValue) => listSource.SetValue(context, newValue);

    public bool IsObservable(IWorldVariableContext context) => listSource.IsObservable(context);

    public bool IsReadOnly(IWorldVariableContext context) => listSource.IsReadOnly(context);

    public WorldPrimitiveType GetPrimitiveType(IWorldVariableContext context) => listSource.GetPrimitiveType(context);

    public IWorldBoxedValue? GetBoxedValue(IWorldVariableContext context) => listSource.GetBoxedValue(context);

    public bool TrySetBoxedValue(IWorldVariableContext context, IWorldBoxedValue newValue, out bool modified) =>
        listSource.TrySetBoxedValue(context, newValue, out modified);

    /// <summary>
    /// The source reports a replaced list and the subject an edited one, so observers need both.
    /// </summary>
    public Observable<Unit> OnUpdated(IWorldVariableContext context) => listSource.OnUpdated(context).Merge(_onUpdated);

    /// <summary>
    /// As uint, -1 becomes 4294967295, so one comparison rejects negative indexes as well as those
    /// past the end.
    /// </summary>
    private List<T>? ListWithIndex(IWorldVariableContext context, int index) =>
        GetValue(context) is { } list && (uint)index < list.Count ? list : null;

    /// <summary>
    /// Call it after the edit, since subscribers run inside OnNext and may read the list.
    /// </summary>
    private bool NotifyIf(bool changed)
    {
        if (changed)
            _onUpdated.OnNext(default);
        return changed;
    }
}
