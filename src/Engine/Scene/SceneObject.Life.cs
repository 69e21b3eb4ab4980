namespace Engine;

// Activation, destruction, and the streams that report them.
public sealed partial class SceneObject
{
    private bool _active = true;
    private Subject<Unit>? _activated;
    private Subject<Unit>? _deactivated;
    private Subject<Unit>? _destroyed;

    /// <summary>The object's own switch.</summary>
    public bool Active
    {
        get => _active;
        set
        {
            if (value == _active)
                return;
            _active = value;
            RefreshActivation();
            _rect?.OnHierarchyChanged();
        }
    }

    /// <summary>True when this object and all above it are active.</summary>
    public bool ActiveInScene { get; private set; }

    /// <summary>Emits each time the object becomes active in the scene.</summary>
    public Observable<Unit> Activated => _activated ??= new Subject<Unit>();

    public Observable<Unit> Deactivated => _deactivated ??= new Subject<Unit>();

    /// <summary>Emits once, when the object is destroyed; at once if it already is.</summary>
    public Observable<Unit> Destroyed => Alive ? _destroyed ??= new Subject<Unit>() : Observable.ReturnUnit();

    /// <summary>True while its tree is being activated: all components are created first, and none may be enabled yet.</summary>
    internal bool Activating { get; private set; }

    /// <summary>Emits at every occurrence of the stage while the object is active; lower orders run first.</summary>
    public Observable<Unit> Each(Stage stage, int order = 0)
    {
        if (Destroying)
            return Observable.Empty<Unit>();
        foreach (var component in Components)
            if (component is StageStream known && known.Stage == stage && known.Order == order)
                return known.Ticks;
        var stream = new StageStream(stage, order);
        Put(stream);
        return stream.Ticks;
    }

    private void RefreshActivation()
    {
        var active = _active && !Destroying && (Parent is { } parent ? parent.ActiveInScene : Scene is not null);
        if (active != ActiveInScene)
            SetTreeActive(active);
    }

    /// <summary>Activates or deactivates this object and those below whose own switch is on.</summary>
    private void SetTreeActive(bool active)
    {
        // In separate passes: all components are created before the first one is enabled, and all are enabled before Activated emits.
        var scene = Scene!;
        var switched = scene.BorrowList();
        CollectSwitched(active, switched);
        if (active)
            foreach (var part in switched)
                for (var i = 0; i < part.Components.Count; i++)
                    part.Components[i].Create();
        foreach (var part in switched)
        {
            part.Activating = false;
            for (var i = 0; i < part.Components.Count; i++)
                part.Components[i].Refresh();
        }
        foreach (var part in switched)
            if (part.ActiveInScene == active)
                part.EmitActivation();
        scene.ReturnList(switched);
    }

    private void EmitActivation()
    {
        if (ActiveInScene)
            _activated?.OnNext(Unit.Default);
        else
            _deactivated?.OnNext(Unit.Default);
    }

    private void CollectSwitched(bool active, List<SceneObject> switched)
    {
        if (ActiveInScene == active)
            return;
        ActiveInScene = active;
        Activating = active;
        switched.Add(this);
        foreach (var child in Children)
            if (child._active)
                child.CollectSwitched(active, switched);
    }

    private protected override void DestroyCore()
    {
        // OnDisable and OnDestroy run on all components while the tree is still complete. Only then is it taken apart.
        SceneObject[] tree = [.. SelfAndBelow()];
        foreach (var part in tree)
            part.BeginDestroy();
        if (ActiveInScene)
            SetTreeActive(false);
        foreach (var part in tree)
        foreach (var component in part.Components)
            component.RunOnDestroyIfCreated();

        var parent = Parent;
        Detach();
        MoveToScene(null);
        if (parent is { HasRect: true })
            parent.Rect.ContentChanged();
        for (var part = this; part is not null; part = part.NextInTree(this))
            part.FinishDestroy();
    }

    private void BeginDestroy()
    {
        Destroying = true;
        foreach (var component in Components)
            component.BeginDestroy();
    }

    private void FinishDestroy()
    {
        foreach (var component in Components)
            component.FinishDestroy();
        MarkDestroyed();
        _destroyed?.OnNext(Unit.Default);
        _destroyed?.OnCompleted();
        _activated?.OnCompleted();
        _deactivated?.OnCompleted();
    }
}
