namespace Engine;

/// <summary>The tree of scene objects, and how to search it.</summary>
public sealed class Scene : IDisposable
{
    private readonly Dictionary<Type, ComponentKind> _kinds = [];
    private readonly Dictionary<Type, OrderedComponents> _all = [];
    private readonly Dictionary<Type, OrderedComponents> _running = [];
    private readonly Stack<List<SceneObject>> _spareLists = [];
    private readonly Steps _steps;

    internal Scene(AppHost host)
    {
        _steps = new Steps(host);
        DestroyQueue = new DestroyQueue(host);
        host.Frame.Join(Stage.Destroy, 1, DestroyQueue.Destroy);
    }

    public SceneObjectList Roots => new(RootList);

    /// <summary>The first running camera that is marked as main.</summary>
    public Camera? MainCamera
    {
        get
        {
            foreach (var camera in Running<Camera>())
                if (camera.Main)
                    return camera;
            return null;
        }
    }

    internal List<SceneObject> RootList { get; } = [];

    internal NameIndex Names { get; } = new();

    /// <summary>Increases when an object or component is added, moved in the tree or renamed: time to repeat a search that found nothing.</summary>
    internal int TreeVersion { get; set; }

    internal DestroyQueue DestroyQueue { get; }

    /// <summary>The first active object with exactly this name.</summary>
    public SceneObject? Find(string name) => Names.Find(name);

    /// <summary>The first component of the type, in tree order.</summary>
    public T? Get<T>(bool inactiveToo = false)
        where T : class
    {
        foreach (var found in GetAll<T>(inactiveToo))
            return found;
        return null;
    }

    public Found<T> GetAll<T>(bool inactiveToo = false)
        where T : class => new(ListOf<T>(_all, running: false), inactiveToo);

    /// <summary>Loads a scene template and replaces the current scene with it, except the roots that are kept.</summary>
    /// <remarks>It happens at the beginning of the next frame, so that everything new has started when it is first drawn.</remarks>
    public async Task LoadAsync(string path, CancellationToken cancel = default)
    {
        var template = App.Assets.Load<ObjectTemplate>(path) ?? throw new InvalidOperationException($"There is no scene '{path}'.");
        var name = template.Root.Name;
        await App.Frame.Next(Stage.Begin, cancel);
        foreach (var root in RootList.ToArray())
            if (!root.Kept)
                root.DestroyNow();
        new Container().Instantiate(template).Name = name;
    }

    void IDisposable.Dispose()
    {
        foreach (var root in RootList.ToArray())
            root.DestroyNow();
    }

    /// <summary>All running components of a type in tree order, kept up to date; for the engine's systems.</summary>
    internal OrderedComponents<T> Running<T>()
        where T : Component => ListOf<T>(_running, running: true);

    /// <summary>Registers an object's name and the classes of its components. The sorted lists get the components later.</summary>
    internal void Register(SceneObject added)
    {
        TreeVersion++;
        Names.Add(added);
        foreach (var component in added.Components)
            Register(component);
    }

    internal void Register(Component component)
    {
        TreeVersion++;
        component.Kind = KindOf(component.GetType());
    }

    internal void Unregister(SceneObject removed)
    {
        Names.Remove(removed);
        foreach (var component in removed.Components)
            component.Kind = null;
    }

    /// <summary>A pooled list for temporary use, so that activating and deactivating objects allocates nothing.</summary>
    internal List<SceneObject> BorrowList() => _spareLists.TryPop(out var list) ? list : [];

    internal void ReturnList(List<SceneObject> list)
    {
        list.Clear();
        _spareLists.Push(list);
    }

    private ComponentKind KindOf(Type type)
    {
        if (_kinds.TryGetValue(type, out var known))
            return known;
        var kind = new ComponentKind(type, _steps);
        _kinds[type] = kind;
        foreach (var list in _all.Values.Where(list => list.Accepts(type)))
            kind.AddList(list, running: false);
        foreach (var list in _running.Values.Where(list => list.Accepts(type)))
            kind.AddList(list, running: true);
        return kind;
    }

    /// <summary>The list of the type; the first request fills it, from then on it is kept up to date.</summary>
    private OrderedComponents<T> ListOf<T>(Dictionary<Type, OrderedComponents> lists, bool running)
        where T : class => lists.TryGetValue(typeof(T), out var known) ? (OrderedComponents<T>)known : MakeList<T>(lists, running);

    private OrderedComponents<T> MakeList<T>(Dictionary<Type, OrderedComponents> lists, bool running)
        where T : class
    {
        var list = new OrderedComponents<T>();
        lists[typeof(T)] = list;
        foreach (var kind in _kinds.Values.Where(kind => list.Accepts(kind.Type)))
            kind.AddList(list, running);
        foreach (var root in RootList)
        foreach (var component in root.GetAllBelow<Component>(inactiveToo: true))
            if (component is T && (component.Running || !running))
                list.Add(component);
        return list;
    }
}
