using System.Collections;

namespace Engine;

/// <summary>A list that tells every change.</summary>
public sealed class ReactiveList<T> : IList<T>, IReadOnlyList<T>
{
    /// <summary>Emits after each change, before the changing call returns.</summary>
    public Observable<ListChange<T>> Changes => throw null!;

    public int Count => throw null!;
    public bool IsReadOnly => false;
    public T this[int index]
    {
        get => throw null!;
        set => throw null!;
    }

    public void Add(T item) => throw null!;

    public void Insert(int index, T item) => throw null!;

    public bool Remove(T item) => throw null!;

    public void RemoveAt(int index) => throw null!;

    public void Clear() => throw null!;

    public int IndexOf(T item) => throw null!;

    public bool Contains(T item) => throw null!;

    public void CopyTo(T[] array, int arrayIndex) => throw null!;

    public IEnumerator<T> GetEnumerator() => throw null!;

    IEnumerator IEnumerable.GetEnumerator() => GetEnumerator();
}

/// <summary>One change of a <see cref="ReactiveList{T}"/>; a cleared list has no index and no items.</summary>
public readonly record struct ListChange<T>(ChangeKind Kind, int Index, T? Old, T? New);

public enum ChangeKind
{
    Added,
    Removed,
    Replaced,
    Cleared,
}
