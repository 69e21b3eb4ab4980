using System.Collections;

namespace Engine;

/// <summary>Enumerates a list without allocating. Unlike the list's own enumerator, it allows changes during the loop, and sees them.</summary>
public struct UncheckedEnumerator<T> : IEnumerator<T>
{
    private readonly List<T> _items;
    private int _next;

    internal UncheckedEnumerator(List<T> items) => _items = items;

    public T Current { get; private set; } = default!;

    public bool MoveNext()
    {
        if (_next >= _items.Count)
            return false;
        Current = _items[_next++];
        return true;
    }

    readonly object? IEnumerator.Current => Current;

    readonly void IEnumerator.Reset() => throw new NotSupportedException();

    public readonly void Dispose() { }
}
