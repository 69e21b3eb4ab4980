/*
 * Wraps a List and publishes its changes through a subject. Changes go through the indexer,
 * Insert, RemoveAt or Clear; Add and Remove lead to these. Each updates the list first and emits
 * afterwards, so handlers see the new contents.
 */
using System.Collections;

namespace Engine;

/// <summary>A list that reports every change.</summary>
public sealed class ReactiveList<T> : IList<T>, IReadOnlyList<T>
{
    private readonly List<T> _items = [];
    private readonly Subject<ListChange<T>> _changes = new();

    /// <summary>Emits after each change, before the changing call returns.</summary>
    public Observable<ListChange<T>> Changes => _changes;

    public int Count => _items.Count;
    public bool IsReadOnly => false;
    public T this[int index]
    {
        get => _items[index];
        set
        {
            // Read before it is overwritten; a bad index throws here, before anything changes or
            // is emitted. An equal value is still reported as Replaced.
            var old = _items[index];
            _items[index] = value;
            _changes.OnNext(new ListChange<T>(ChangeKind.Replaced, index, old, value));
        }
    }

    public void Add(T item) => Insert(_items.Count, item);

    public void Insert(int index, T item)
    {
        _items.Insert(index, item);
        _changes.OnNext(new ListChange<T>(ChangeKind.Added, index, default, item));
    }

    public bool Remove(T item)
    {
        // Takes out only the first equal item. When there is none, nothing is emitted.
        var index = _items.IndexOf(item);
        if (index < 0)
            return false;
        RemoveAt(index);
        return true;
    }

    public void RemoveAt(int index)
    {
        var old = _items[index];
        _items.RemoveAt(index);
        // Handlers run after the later items have moved down: removing index 1 of a, b, c reports
        // 1 and b, while c already stands at 1.
        _changes.OnNext(new ListChange<T>(ChangeKind.Removed, index, old, default));
    }

    /// <summary>Empties the list. Emits nothing if it is empty already.</summary>
    public void Clear()
    {
        if (_items.Count == 0)
            return;
        _items.Clear();
        _changes.OnNext(new ListChange<T>(ChangeKind.Cleared, -1, default, default));
    }

    public int IndexOf(T item) => _items.IndexOf(item);

    public bool Contains(T item) => _items.Contains(item);

    public void CopyTo(T[] array, int arrayIndex) => _items.CopyTo(array, arrayIndex);

    /// <summary>
    /// Gives foreach on the list itself a struct enumerator without boxing; the interface versions
    /// box it.
    /// </summary>
    public List<T>.Enumerator GetEnumerator() => _items.GetEnumerator();

    IEnumerator<T> IEnumerable<T>.GetEnumerator() => GetEnumerator();

    IEnumerator IEnumerable.GetEnumerator() => GetEnumerator();
}

/// <summary>One change of a <see cref="ReactiveList{T}"/>; a cleared list has no index and no items.</summary>
public readonly record struct ListChange<T>(ChangeKind Kind, int Index, T? Old, T? New);

/// <summary>
/// Tells which values of a change count: New for Added, Old for Removed, both for Replaced, neither
/// for Cleared. Maps use it too.
/// </summary>
public enum ChangeKind
{
    Added,
    Removed,
    Replaced,
    Cleared,
}
