using System.Collections;
using System.Diagnostics.CodeAnalysis;

namespace Engine;

/// <summary>A dictionary that tells every change.</summary>
public sealed class ReactiveMap<TKey, TValue> : IReadOnlyDictionary<TKey, TValue>
    where TKey : notnull
{
    /// <summary>Emits after each change, before the changing call returns.</summary>
    public Observable<MapChange<TKey, TValue>> Changes => throw null!;

    public int Count => throw null!;
    public IEnumerable<TKey> Keys => throw null!;
    public IEnumerable<TValue> Values => throw null!;
    public TValue this[TKey key]
    {
        get => throw null!;
        set => throw null!;
    }

    public bool Remove(TKey key) => throw null!;

    public void Clear() => throw null!;

    public bool ContainsKey(TKey key) => throw null!;

    public bool TryGetValue(TKey key, [MaybeNullWhen(false)] out TValue value) => throw null!;

    public IEnumerator<KeyValuePair<TKey, TValue>> GetEnumerator() => throw null!;

    IEnumerator IEnumerable.GetEnumerator() => GetEnumerator();
}

/// <summary>One change of a <see cref="ReactiveMap{TKey,TValue}"/>.</summary>
public readonly record struct MapChange<TKey, TValue>(ChangeKind Kind, TKey? Key, TValue? Old, TValue? New);
