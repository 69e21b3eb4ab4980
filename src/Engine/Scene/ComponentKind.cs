using System.Reflection;

namespace Engine;

/// <summary>What a scene knows about one component class: the steps it overrides, and the lists that hold its components.</summary>
internal sealed class ComponentKind(Type type, Steps steps)
{
    private readonly List<OrderedComponents> _all = [];
    private readonly List<OrderedComponents> _running = [];

    public Type Type => type;
    public bool HasOnStart { get; } = Overrides(type, "OnStart");
    public bool HandlesContacts { get; } = Overrides(type, "OnContact");

    /// <summary>The stages in which the class has a step.</summary>
    public Stage[] Stages { get; } =
    [
        .. new[] { (Stage.Fixed, "OnFixed"), (Stage.Update, "OnUpdate"), (Stage.Late, "OnLate") }
            .Where(step => Overrides(type, step.Item2))
            .Select(step => step.Item1),
    ];

    /// <summary>Registers a list that holds this class from now on. Components that exist already aren't added.</summary>
    public void AddList(OrderedComponents list, bool running) => (running ? _running : _all).Add(list);

    /// <summary>Adds the component to the lists. They are sorted by tree order, so it must already be in its final position in the tree.</summary>
    public void AddToOrderedLists(Component component)
    {
        foreach (var list in _all)
            list.Add(component);
        if (component.Running)
            AddRunning(component);
    }

    /// <summary>Removes the component from the lists. Call it before the component's position in the tree changes.</summary>
    public void RemoveFromOrderedLists(Component component)
    {
        foreach (var list in _all)
            list.Remove(component);
        if (component.Running)
            RemoveRunning(component);
    }

    public void AddRunning(Component component)
    {
        foreach (var list in _running)
            list.Add(component);
        steps.Add(component);
    }

    public void RemoveRunning(Component component)
    {
        foreach (var list in _running)
            list.Remove(component);
        steps.Remove(component);
    }

    private static bool Overrides(Type type, string step) =>
        type.GetMethod(step, BindingFlags.Instance | BindingFlags.NonPublic)!.DeclaringType != typeof(Component);
}
