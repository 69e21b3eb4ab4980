namespace Engine;

/// <summary>The tree of scene objects on show, and the search over it.</summary>
public sealed class Scene
{
    internal Scene(AppHost host) { }

    public IReadOnlyList<SceneObject> Roots => throw null!;

    /// <summary>The first running camera that is marked as main.</summary>
    public Camera? MainCamera => throw null!;

    /// <summary>The first active object of exactly this name.</summary>
    public SceneObject? Find(string name) => throw null!;

    /// <summary>The first component of the type, in tree order.</summary>
    public T? Get<T>(bool inactiveToo = false)
        where T : class => throw null!;

    public Found<T> GetAll<T>(bool inactiveToo = false)
        where T : class => throw null!;

    /// <summary>Loads a scene template and replaces the present scene by it, except the roots that are kept.</summary>
    public Task LoadAsync(string path, CancellationToken cancel = default) => throw null!;

    /// <summary>All running components of a type, kept up to date; for the engine's systems.</summary>
    internal IReadOnlyList<T> Running<T>()
        where T : Component => throw null!;
}
