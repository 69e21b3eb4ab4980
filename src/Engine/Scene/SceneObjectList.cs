using System.Collections;

namespace Engine;

/// <summary>The objects below one parent, or the roots, as they are now. Walked with foreach it allocates nothing.</summary>
public readonly struct SceneObjectList : IReadOnlyList<SceneObject>
{
    private static readonly List<SceneObject> None = [];
    private readonly List<SceneObject>? _objects;

    internal SceneObjectList(List<SceneObject>? objects) => _objects = objects;

    public int Count => Objects.Count;
    public SceneObject this[int index] => Objects[index];

    private List<SceneObject> Objects => _objects ?? None;

    public Enumerator GetEnumerator() => new(Objects);

    IEnumerator<SceneObject> IEnumerable<SceneObject>.GetEnumerator() => GetEnumerator();

    IEnumerator IEnumerable.GetEnumerator() => GetEnumerator();

    /// <summary>Sees changes that are made to the list during the loop.</summary>
    public struct Enumerator : IEnumerator<SceneObject>
    {
        private readonly List<SceneObject> _objects;
        private int _next;

        internal Enumerator(List<SceneObject> objects) => _objects = objects;

        public SceneObject Current { get; private set; } = null!;

        public bool MoveNext()
        {
            if (_next >= _objects.Count)
                return false;
            Current = _objects[_next++];
            return true;
        }

        readonly object IEnumerator.Current => Current;

        readonly void IEnumerator.Reset() => throw new NotSupportedException();

        public readonly void Dispose() { }
    }
}
