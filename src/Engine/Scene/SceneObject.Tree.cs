namespace Engine;

// The tree: parents, children and their order.
public sealed partial class SceneObject
{
    private SceneObject? _parent;
    private List<SceneObject>? _children;
    private int _siblingIndex;
    private int _depth;

    public SceneObject? Parent => _parent;

    /// <summary>The children as they are now; walk a copy when the loop moves or destroys them.</summary>
    public SceneObjectList Children => new(_children);

    /// <summary>Index among the siblings; later ones draw on top.</summary>
    public int SiblingIndex
    {
        get => _siblingIndex;
        set
        {
            if (Siblings is not { } siblings)
                return;
            var index = Math.Clamp(value, 0, siblings.Count - 1);
            if (index == _siblingIndex)
                return;
            RemoveFromOrderedLists();
            siblings.RemoveAt(_siblingIndex);
            siblings.Insert(index, this);
            RenumberSiblings(siblings, Math.Min(index, _siblingIndex));
            AddToOrderedLists();
            _rect?.OnHierarchyChanged();
        }
    }

    private List<SceneObject>? Siblings => Parent is { } parent ? parent._children : Scene?.RootList;

    /// <summary>Moves the object below another, or to the root of the scene. Does nothing once its destruction has begun.</summary>
    public void SetParent(SceneObject? parent, Keep keep)
    {
        if (Destroying)
            return;
        if (parent is { Alive: false })
            throw new ArgumentException($"'{Name}' cannot go below '{parent.Name}', which is destroyed.");
        if (parent is not null && parent.IsBelow(this))
            throw new ArgumentException($"'{Name}' cannot go below '{parent.Name}', which is part of it.");
        var scene = parent is null ? AppHost.Current.Scene : parent.Scene;
        if (parent == Parent && scene == Scene && Siblings is not null)
            return;

        var former = Parent;
        if (scene != Scene && ActiveInScene)
            SetTreeActive(false);
        var (rotation, world) = keep == Keep.World ? (Rotation, LocalToWorld) : default;
        Detach();
        if (scene != Scene)
            MoveToScene(scene);
        _parent = parent;
        if (parent is null)
        {
            Insert(scene!.RootList);
        }
        else
        {
            parent._children ??= [];
            Insert(parent._children);
        }
        AddToOrderedLists();
        MarkMoved();
        if (keep == Keep.World)
            RestoreWorldTransform(rotation, world);
        RefreshActivation();
        _rect?.OnHierarchyChanged();
        if (former is { HasRect: true })
            former.Rect.ContentChanged();
    }

    /// <summary>True if the ancestor is this object itself or anything above it.</summary>
    public bool IsBelow(SceneObject ancestor)
    {
        for (var above = this; above is not null; above = above.Parent)
            if (ReferenceEquals(above, ancestor))
                return true;
        return false;
    }

    /// <summary>Negative if the first comes before the second in tree order.</summary>
    internal static int CompareOrder(SceneObject first, SceneObject second)
    {
        var a = first;
        var b = second;
        while (a._depth > b._depth)
            a = a.Parent!;
        while (b._depth > a._depth)
            b = b.Parent!;
        if (ReferenceEquals(a, b))
            return first._depth - second._depth;
        while (!ReferenceEquals(a.Parent, b.Parent))
        {
            a = a.Parent!;
            b = b.Parent!;
        }
        return a._siblingIndex - b._siblingIndex;
    }

    /// <summary>The next object in tree order that is not below this one, inside the given root.</summary>
    internal SceneObject? NextAfterSubtree(SceneObject root)
    {
        for (var at = this; !ReferenceEquals(at, root) && at.Parent is { } parent; at = parent)
            if (at._siblingIndex + 1 < parent._children!.Count)
                return parent._children[at._siblingIndex + 1];
        return null;
    }

    /// <summary>The next object in tree order, inside the given root.</summary>
    internal SceneObject? NextInTree(SceneObject root) => _children is { Count: > 0 } ? _children[0] : NextAfterSubtree(root);

    private void Detach()
    {
        if (Siblings is not { } siblings)
            return;
        RemoveFromOrderedLists();
        siblings.RemoveAt(_siblingIndex);
        RenumberSiblings(siblings, _siblingIndex);
        _parent = null;
    }

    private void Insert(List<SceneObject> siblings)
    {
        _siblingIndex = siblings.Count;
        siblings.Add(this);
        var step = (Parent is null ? 0 : Parent._depth + 1) - _depth;
        if (step != 0)
            for (var at = this; at is not null; at = at.NextInTree(this))
                at._depth += step;
    }

    private static void RenumberSiblings(List<SceneObject> siblings, int from)
    {
        for (var i = from; i < siblings.Count; i++)
            siblings[i]._siblingIndex = i;
    }

    private void MoveToScene(Scene? scene)
    {
        for (var at = this; at is not null; at = at.NextInTree(this))
        {
            at.Scene?.Unregister(at);
            at.Scene = scene;
            scene?.Register(at);
        }
    }

    /// <summary>Removes the components of this object and of those below from the sorted lists, while their order is still valid.</summary>
    private void RemoveFromOrderedLists()
    {
        if (Scene is null)
            return;
        for (var at = this; at is not null; at = at.NextInTree(this))
            foreach (var component in at.Components)
                component.Kind!.RemoveFromOrderedLists(component);
    }

    private void AddToOrderedLists()
    {
        if (Scene is null)
            return;
        Scene.TreeVersion++;
        for (var at = this; at is not null; at = at.NextInTree(this))
            foreach (var component in at.Components)
                component.Kind!.AddToOrderedLists(component);
    }
}
