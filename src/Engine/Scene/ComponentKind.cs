using System.Reflection;

namespace Engine;

/// <summary>One component class in one scene: the steps it overrides, and the lists that want its components.</summary>
internal sealed class ComponentKind(Type type, Steps steps)
{
    private readonly List<OrderedComponents> _all = [];
    private readonly List<OrderedComponents> _running = [];

    public Type Type => type;
    public bool Starts { get; } = Overrides(type, "OnStart");
    public bool FeelsContacts { get; } = Overrides(type, "OnContact");

    /// <summary>The stages in which the class has a step.</summary>
    public Stage[] Stages { get; } =
    [
        .. new[] { (Stage.Fixed, "OnFixed"), (Stage.Update, "OnUpdate"), (Stage.Late, "OnLate") }
            .Where(step => Overrides(type, step.Item2))
            .Select(step => step.Item1),
    ];

    /// <summary>Joins a list that was just made; nobody of this class is in it yet.</summary>
    public void Join(OrderedComponents list, bool running) => (running ? _running : _all).Add(list);

    /// <summary>The component stands in the tree at its place.</summary>
    public void EnterOrder(Component component)
    {
        foreach (var list in _all)
            list.Add(component);
        if (component.Running)
            Run(component);
    }

    /// <summary>The component is about to lose its place in the tree.</summary>
    public void LeaveOrder(Component component)
    {
        foreach (var list in _all)
            list.Remove(component);
        if (component.Running)
            Rest(component);
    }

    public void Run(Component component)
    {
        foreach (var list in _running)
            list.Add(component);
        steps.Add(component);
    }

    public void Rest(Component component)
    {
        foreach (var list in _running)
            list.Remove(component);
        steps.Remove(component);
    }

    private static bool Overrides(Type type, string step) =>
        type.GetMethod(step, BindingFlags.Instance | BindingFlags.NonPublic)!.DeclaringType != typeof(Component);
}
