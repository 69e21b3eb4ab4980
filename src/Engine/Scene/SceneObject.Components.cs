namespace Engine;

// The components, and the search for them.
public sealed partial class SceneObject
{
    private static readonly List<Component> None = [];
    private List<Component>? _components;

    /// <summary>Never to be changed by others.</summary>
    internal List<Component> Components => _components ?? None;

    public T Add<T>()
        where T : Component => (T)Add(typeof(T));

    public Component Add(Type type) => Put((Component)AuthoredType.Of(type).Make());

    /// <summary>The first component of the type or interface on this object.</summary>
    public T? Get<T>()
        where T : class
    {
        foreach (var component in Components)
            if (component is T found)
                return found;
        return null;
    }

    /// <summary>The same for one that must be there; throws with the names of object and type.</summary>
    public T Require<T>()
        where T : class => Get<T>() ?? throw new InvalidOperationException($"'{Name}' carries no {typeof(T).Name}.");

    /// <summary>All of the type on this object, in the order in which they were added.</summary>
    public Found<T> GetAll<T>()
        where T : class => new(this, Search.Here);

    /// <summary>The first on this object or below, in tree order.</summary>
    public T? GetBelow<T>(bool inactiveToo = false)
        where T : class
    {
        foreach (var found in GetAllBelow<T>(inactiveToo))
            return found;
        return null;
    }

    /// <summary>All on this object and below, in tree order. This object itself is searched even if it is inactive.</summary>
    public Found<T> GetAllBelow<T>(bool inactiveToo = false)
        where T : class => new(this, inactiveToo ? Search.Below : Search.ActiveBelow);

    /// <summary>The first on this object or above.</summary>
    public T? GetAbove<T>()
        where T : class
    {
        for (var above = this; above is not null; above = above.Parent)
            if (above.Get<T>() is { } found)
                return found;
        return null;
    }

    /// <summary>Depth-first search by exact name, this object first, inactive objects included.</summary>
    public SceneObject? Find(string name)
    {
        foreach (var found in FindAll(name))
            return found;
        return null;
    }

    /// <summary>All objects of the name on this object and below, in tree order, inactive ones included.</summary>
    public Found<SceneObject> FindAll(string name) => new(this, Search.Objects, name);

    /// <summary>This object and all below, in tree order, inactive ones included.</summary>
    public Found<SceneObject> SelfAndBelow() => new(this, Search.Objects);

    /// <summary>Puts a new component on the object; it wakes at once when the object is active.</summary>
    internal T Put<T>(T component)
        where T : Component
    {
        if (Destroying)
            throw new InvalidOperationException($"'{Name}' is destroyed and cannot carry a {component.GetType().Name}.");
        if (component is Canvas or Graphic)
            MakeRect();
        component.PutOn(this);
        _components ??= [];
        _components.Add(component);
        Scene?.Register(component);
        component.Kind?.AddToOrderedLists(component);
        component.Refresh();
        return component;
    }

    internal void Remove(Component component)
    {
        component.Kind?.RemoveFromOrderedLists(component);
        component.Kind = null;
        _components!.Remove(component);
    }

    /// <summary>Passes a contact to every running component that handles contacts.</summary>
    internal void Tell(in Contact contact)
    {
        for (var i = 0; i < Components.Count; i++)
            if (Components[i] is { Running: true, Kind.HandlesContacts: true } component)
                component.Tell(contact);
    }
}
