using System.Collections;

namespace Engine;

/// <summary>
/// The result of a search. A foreach loop over it allocates nothing, but reads the tree as it goes: if the loop moves or
/// adds objects, let it run over a copy.
/// </summary>
public readonly struct Found<T> : IEnumerable<T>
    where T : class
{
    private readonly SceneObject? _root;
    private readonly OrderedComponents<T>? _inScene;
    private readonly Search _search;
    private readonly string? _name;
    private readonly string? _styleClass;

    /// <summary>Searches an object or the tree below it.</summary>
    internal Found(SceneObject root, Search search, string? name = null)
    {
        _root = root;
        _search = search;
        _name = name;
    }

    /// <summary>Searches for styled elements below an object; null stands for any name or class.</summary>
    internal Found(SceneObject root, string? name, string? styleClass)
    {
        _root = root;
        _search = Search.Elements;
        _name = name;
        _styleClass = styleClass;
    }

    /// <summary>Searches the scene's index of components.</summary>
    internal Found(OrderedComponents<T> inScene, bool inactiveToo)
    {
        _inScene = inScene;
        _search = inactiveToo ? Search.Below : Search.ActiveBelow;
    }

    public Enumerator GetEnumerator() => new(this);

    /// <summary>Unlike LINQ's, it allocates nothing.</summary>
    public bool Any(Func<T, bool> test)
    {
        foreach (var found in this)
            if (test(found))
                return true;
        return false;
    }

    IEnumerator<T> IEnumerable<T>.GetEnumerator() => GetEnumerator();

    IEnumerator IEnumerable.GetEnumerator() => GetEnumerator();

    /// <summary>Walks the tree in order.</summary>
    public struct Enumerator : IEnumerator<T>
    {
        private readonly Found<T> _found;
        private SceneObject? _node;
        private int _next;

        internal Enumerator(Found<T> found)
        {
            _found = found;
            _node = found._root;
        }

        public T Current { get; private set; } = null!;

        public bool MoveNext() =>
            _found._inScene != null ? NextInScene(_found._inScene)
            : _found._search == Search.Objects ? NextObject()
            : _found._search == Search.Elements ? NextElement()
            : NextComponent();

        readonly object IEnumerator.Current => Current;

        readonly void IEnumerator.Reset() => throw new NotSupportedException();

        public readonly void Dispose() { }

        private bool NextInScene(OrderedComponents<T> components)
        {
            while (_next < components.Count)
            {
                Current = components[_next++];
                if (_found._search == Search.Below || ((Component)(object)Current).Owner.ActiveInScene)
                    return true;
            }
            return false;
        }

        private bool NextObject()
        {
            while (_node is not null)
            {
                if (_next++ > 0)
                    _node = _node.NextInTree(_found._root!);
                if (_node is null || (_found._name != null && _node.Name != _found._name))
                    continue;
                Current = (T)(object)_node;
                return true;
            }
            return false;
        }

        private bool NextElement()
        {
            while (NextComponent())
                if (_node != _found._root && (_found._name ?? _node!.Name) == _node!.Name && IsOfClass((Element)(object)Current))
                    return true;
            return false;
        }

        private readonly bool IsOfClass(Element element) => _found._styleClass is null || element.HasClass(_found._styleClass);

        private bool NextComponent()
        {
            while (_node is not null)
            {
                while (_next < _node.Components.Count)
                    if (_node.Components[_next++] is T found)
                    {
                        Current = found;
                        return true;
                    }
                _next = 0;
                _node = _found._search == Search.Here ? null : _node.NextInTree(_found._root!);
                while (_found._search == Search.ActiveBelow && _node is { Active: false })
                    _node = _node.NextAfterSubtree(_found._root!);
            }
            return false;
        }
    }
}

/// <summary>Where a search looks, and for what.</summary>
internal enum Search
{
    /// <summary>Components of one object.</summary>
    Here,

    /// <summary>Components of the object and of the active ones below.</summary>
    ActiveBelow,

    /// <summary>Components of the object and of all below.</summary>
    Below,

    /// <summary>The objects themselves.</summary>
    Objects,

    /// <summary>Styled elements below the object.</summary>
    Elements,
}
