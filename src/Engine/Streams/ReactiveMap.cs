/*
 * Wraps a Dictionary and publishes its changes through a subject. Writing goes through the
 * indexer, Remove or Clear, which update the dictionary first and emit afterwards, so handlers see
 * the new contents. Reads go straight to the dictionary.
 */
using System.Collections;
using System.Diagnostics.CodeAnalysis;

namespace Engine;

/// <summary>A dictionary that tells every change.</summary>
public sealed class ReactiveMap<TKey, TValue> : IReadOnlyDictionary<TKey, TValue>
    where TKey : notnull
{
    private readonly Dictionary<TKey, TValue> _items = [];
    private readonly Subject<MapChange<TKey, TValue>> _changes = new();

    /// <summary>Emits after each change, before the changing call returns.</summary>
    public Observable<MapChange<TKey, TValue>> Changes => _changes;

    public int Count => _items.Count;
    public IEnumerable<TKey> Keys => _items.Keys;
    public IEnumerable<TValue> Values => _items.Values;
    public TValue this[TKey key]
    {
        // Throws for a missing key, whereas the setter adds it.
        get => _items[key];
        set
        {
            // Must look before the write, which would hide whether the key was there. On an empty
            // map of ints, setting a key to 1 emits Added with old 0 and new 1; setting it to 2
            // then emits Replaced with 1 and 2.
            var kind = _items.TryGetValue(key, out var old) ? ChangeKind.Replaced : ChangeKind.Added;
            _items[key] = value;
            _changes.OnNext(new MapChange<TKey, TValue>(kind, key, old, value));
        }
    }

    public bool Remove(TKey key)
    {
        // Removes and fetches the old value in one lookup; a missing key emits nothing.
        if (!_items.Remove(key, out var old))
            return false;
        _changes.OnNext(new MapChange<TKey, TValue>(ChangeKind.Removed, key, old, default));
        return true;
    }

    /// <summary>Empties the map; an empty one tells nothing.</summary>
    public void Clear()
    {
        if (_items.Count == 0)
            return;
        _items.Clear();
        // The key is only a default here, which for an int key is 0 and looks like a real one, so
        // handlers have to check Kind first.
        _changes.OnNext(new MapChange<TKey, TValue>(ChangeKind.Cleared, default, default, default));
    }

    public bool ContainsKey(TKey key) => _items.ContainsKey(key);

    public bool TryGetValue(TKey key, [MaybeNullWhen(false)] out TValue value) => _items.TryGetValue(key, out value);

    public Dictionary<TKey, TValue>.Enumerator GetEnumerator() => _items.GetEnumerator();

    IEnumerator<KeyValuePair<TKey, TValue>> IEnumerable<KeyValuePair<TKey, TValue>>.GetEnumerator() => GetEnumerator();

    IEnumerator IEnumerable.GetEnumerator() => GetEnumerator();
}

/// <summary>One change of a <see cref="ReactiveMap{TKey,TValue}"/>.</summary>
public readonly record struct MapChange<TKey, TValue>(ChangeKind Kind, TKey? Key, TValue? Old, TValue? New);
