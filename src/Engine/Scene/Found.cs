using System.Collections;

namespace Engine;

/// <summary>What a search gives: walked with foreach it allocates nothing. It sees the tree as it is while it walks: when the loop moves or adds objects, walk a copy.</summary>
public readonly struct Found<T> : IEnumerable<T>
    where T : class
{
    public Enumerator GetEnumerator() => throw null!;

    IEnumerator<T> IEnumerable<T>.GetEnumerator() => GetEnumerator();

    IEnumerator IEnumerable.GetEnumerator() => GetEnumerator();

    /// <summary>Walks the tree in order.</summary>
    public struct Enumerator : IEnumerator<T>
    {
        public readonly T Current => throw null!;

        public bool MoveNext() => throw null!;

        readonly object IEnumerator.Current => Current;

        readonly void IEnumerator.Reset() => throw new NotSupportedException();

        public readonly void Dispose() { }
    }
}
