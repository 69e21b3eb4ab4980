/*
 * Wraps a dictionary so that changes to it end in one UpdateResult with the values added, removed
 * and changed. Merge, both Replace overloads, the indexer and Clear run through Update, while
 * Remove builds its own result. Both ways alter the items first and then call Notify, which the
 * observable subclass overrides to publish the differences.
 */
using System.Collections;
using System.Diagnostics.CodeAnalysis;

namespace Tesmira.Worlds;

/// <summary>A map that reports what a bulk change has added, removed and changed.</summary>
public class WorldDictionary<TKey, TValue> : IEnumerable<KeyValuePair<TKey, TValue>>
    where TKey : notnull
    where TValue : IEquatable<TValue>
{
    private readonly Dictionary<TKey, TValue> _items = [];

    public Dictionary<TKey, TValue>.KeyCollection Keys => _items.Keys;
    public Dictionary<TKey, TValue>.ValueCollection Values => _items.Values;
    public int Count => _items.Count;

    public TValue this[TKey key]
    {
        get => _items[key];
        set => Replace(key, value);
    }

    public bool ContainsKey(TKey key) => _items.ContainsKey(key);

    public bool TryGetValue(TKey key, [MaybeNullWhen(false)] out TValue value) => _items.TryGetValue(key, out value);

    public bool Remove(TKey key)
    {
        // An unknown key returns false without a call to Notify.
        if (!_items.Remove(key, out var removed))
            return false;
        Notify(new([], [removed], []));
        return true;
    }

    public void Clear() => Replace([]);

    /// <summary>Adds and changes, but removes nothing.</summary>
    public UpdateResult Merge(IEnumerable<(TKey, TValue)> items) => Update(items, []);

    public UpdateResult Replace(TKey key, TValue value) => Merge([(key, value)]);

    /// <summary>Afterwards it holds exactly these keys; if a key occurs twice, its first value counts.</summary>
    public UpdateResult Replace(IEnumerable<(TKey, TValue)> items)
    {
        // The list is built before the map changes, so the input is read only once. With a=1 and
        // b=2 in the map, replacing by b=3 and c=4 removes 1, changes 2 to 3 and adds 4.
        var unique = items.DistinctBy(static item => item.Item1).ToList();
        return Update(unique, [.. Keys.Except(unique.Select(static item => item.Item1))]);
    }

    public IEnumerator<KeyValuePair<TKey, TValue>> GetEnumerator() => _items.GetEnumerator();

    IEnumerator IEnumerable.GetEnumerator() => GetEnumerator();

    /// <summary>Called after each operation, when the map is consistent again.</summary>
    protected virtual void Notify(UpdateResult result) { }

    /// <summary>
    /// Expects removedKeys to be present in the map, because their values are looked up without a
    /// check.
    /// </summary>
    private UpdateResult Update(IEnumerable<(TKey, TValue)> items, List<TKey> removedKeys)
    {
        var added = new List<TValue>();
        // The values are read here because they are gone after the removal below.
        var removed = removedKeys.ConvertAll(key => _items[key]);
        var changed = new List<(TValue, TValue)>();
        removedKeys.ForEach(key => _items.Remove(key));
        foreach (var (key, value) in items)
        {
            // An equal value is skipped, so the old instance stays and nothing is reported. If
            // Merge gets a new key twice, with 1 and then 2, it reports 1 as added and 1 to 2 as
            // changed, and 2 stays.
            if (!_items.TryGetValue(key, out var old))
                added.Add(value);
            else if (old.Equals(value))
                continue;
            else
                changed.Add((old, value));
            _items[key] = value;
        }
        var result = new UpdateResult(added, removed, changed);
        Notify(result);
        return result;
    }

    public readonly record struct UpdateResult(List<TValue> Added, List<TValue> Removed, List<(TValue Old, TValue New)> Changed);
}

/// <summary>Publishes each difference, and then that there was one.</summary>
public sealed class ObservableWorldDictionary<TKey, TValue> : WorldDictionary<TKey, TValue>
    where TKey : notnull
    where TValue : IEquatable<TValue>
{
    private readonly Subject<TValue> _onAdded = new();
    private readonly Subject<TValue> _onRemoved = new();
    private readonly Subject<(TValue Old, TValue New)> _onChanged = new();
    private readonly Subject<Unit> _onUpdated = new();

    public Observable<TValue> OnAdded => _onAdded;
    public Observable<TValue> OnRemoved => _onRemoved;
    public Observable<(TValue Old, TValue New)> OnChanged => _onChanged;
    public Observable<Unit> OnUpdated => _onUpdated;

    protected override void Notify(UpdateResult result)
    {
        // Subscribers run when the map already has its final content, so a handler for an added
        // value may find the removed ones gone.
        result.Added.ForEach(_onAdded.OnNext);
        result.Removed.ForEach(_onRemoved.OnNext);
        result.Changed.ForEach(_onChanged.OnNext);
        // Setting a key to an equal value gives three empty lists, and then OnUpdated stays silent
        // too.
        if (result.Added.Count + result.Removed.Count + result.Changed.Count > 0)
            _onUpdated.OnNext(default);
    }
}
