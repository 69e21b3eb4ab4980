/*
 * Keeps components sorted by binary search, both to insert and to remove. Compare ranks by stage
 * order if a stage is given, then by tree position, then by place on the owner. Those values must
 * therefore not change while a component is listed: take it out, move it, add it again.
 */
using System.Collections;

namespace Engine;

/// <summary>Components in tree order, kept up to date by the scene. A foreach loop sees changes made while it runs.</summary>
internal sealed class OrderedComponents<T> : OrderedComponents, IReadOnlyList<T>
    where T : class
{
    private readonly List<T> _items = [];
    private readonly Stage? _stage;

    /// <param name="stage">Sorts by the order within the stage first.</param>
    public OrderedComponents(Stage? stage = null) => _stage = stage;

    public int Count => _items.Count;
    public T this[int index] => _items[index];

    public override bool Accepts(Type type) => type.IsAssignableTo(typeof(T));

    public override void Add(Component component) => _items.Insert(IndexFor(component), (T)(object)component);

    /// <summary>
    /// Found by rank, not identity, so the component must be listed and its rank unchanged.
    /// </summary>
    public override void Remove(Component component) => _items.RemoveAt(IndexFor(component));

    public void CopyTo(List<T> other) => other.AddRange(_items);

    /// <summary>
    /// List&lt;T&gt;'s own enumerator would throw after a change during the loop.
    /// </summary>
    public UncheckedEnumerator<T> GetEnumerator() => new(_items);

    IEnumerator<T> IEnumerable<T>.GetEnumerator() => GetEnumerator();

    IEnumerator IEnumerable.GetEnumerator() => GetEnumerator();

    private int IndexFor(Component component)
    {
        var low = 0;
        var high = _items.Count;
        // Filling in tree order appends here after one comparison.
        if (high > 0 && Compare(_items[high - 1], component) < 0)
            return high;
        // Finds the first item not before the component: for ranks 10, 20, 30 and 20, high drops
        // to 1, low rises to 1.
        while (low < high)
        {
            var middle = (low + high) / 2;
            if (Compare(_items[middle], component) < 0)
                low = middle + 1;
            else
                high = middle;
        }
        return low;
    }

    private int Compare(T item, Component second)
    {
        var first = (Component)(object)item;
        if (_stage is { } stage && first.OrderIn(stage) - second.OrderIn(stage) is var difference and not 0)
            return difference;
        // CompareOrder gives 0 for one owner, so the index in Components decides; both must still
        // be in it.
        return ReferenceEquals(first.Owner, second.Owner)
            ? first.Owner.Components.IndexOf(first) - second.Owner.Components.IndexOf(second)
            : SceneObject.CompareOrder(first.Owner, second.Owner);
    }
}

/// <summary>What all such lists share, whatever their type.</summary>
internal abstract class OrderedComponents
{
    /// <summary>
    /// Ask before Add, whose cast to T throws for other types.
    /// </summary>
    public abstract bool Accepts(Type type);

    public abstract void Add(Component component);

    public abstract void Remove(Component component);
}
