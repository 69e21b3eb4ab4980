using System.Collections;

namespace Engine;

/// <summary>The objects below one parent, or the roots, as they are now. A foreach over the list allocates nothing.</summary>
public readonly struct SceneObjectList : IReadOnlyList<SceneObject>
{
    private static readonly List<SceneObject> None = [];
    private readonly List<SceneObject>? _objects;

    internal SceneObjectList(List<SceneObject>? objects) => _objects = objects;

    public int Count => Objects.Count;
    public SceneObject this[int index] => Objects[index];

    private List<SceneObject> Objects => _objects ?? None;

    public UncheckedEnumerator<SceneObject> GetEnumerator() => new(Objects);

    IEnumerator<SceneObject> IEnumerable<SceneObject>.GetEnumerator() => GetEnumerator();

    IEnumerator IEnumerable.GetEnumerator() => GetEnumerator();
}
