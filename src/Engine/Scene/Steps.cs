namespace Engine;

/// <summary>Runs the components' steps in the stages of the frame; an error ends neither the frame nor the component.</summary>
internal sealed class Steps
{
    private readonly AppHost _host;
    private readonly OrderedComponents<Component>?[] _stages = new OrderedComponents<Component>?[Enum.GetValues<Stage>().Length];
    private readonly List<Component> _starting = [];
    private readonly List<Component> _now = [];

    public Steps(AppHost host)
    {
        _host = host;
        host.Frame.Join(Stage.Start, 0, Start);
        foreach (var stage in Enum.GetValues<Stage>())
            host.Frame.Join(stage, 0, () => Run(stage));
    }

    public void Add(Component component)
    {
        if (component is StageStream stream)
            ListFor(stream.Stage).Add(component);
        else
            foreach (var stage in component.Kind!.Stages)
                ListFor(stage).Add(component);
        if (component.Started)
            return;
        if (component.Kind!.HasOnStart)
            _starting.Add(component);
        else
            component.Start();
    }

    public void Remove(Component component)
    {
        if (component is StageStream stream)
            ListFor(stream.Stage).Remove(component);
        else
            foreach (var stage in component.Kind!.Stages)
                ListFor(stage).Remove(component);
    }

    /// <summary>Starts what was newly enabled, and what that enables in turn.</summary>
    public void Start()
    {
        for (var i = 0; i < _starting.Count; i++)
            _starting[i].Start();
        _starting.Clear();
    }

    /// <summary>Runs the step of every running component. One that is added meanwhile first runs at the stage's next occurrence.</summary>
    public void Run(Stage stage)
    {
        if (_stages[(int)stage] is not { Count: > 0 } components)
            return;
        components.CopyTo(_now);
        foreach (var component in _now)
            if (component is { Running: true, Started: true })
                Run(component, stage);
        _now.Clear();
    }

    private void Run(Component component, Stage stage)
    {
        try
        {
            component.Step(stage);
        }
        catch (Exception error)
        {
            _host.Log.StepError(error, component);
        }
    }

    private OrderedComponents<Component> ListFor(Stage stage) => _stages[(int)stage] ??= new OrderedComponents<Component>(stage);
}
