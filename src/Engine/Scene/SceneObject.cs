namespace Engine;

/// <summary>
/// One node of the scene tree: a name, a place, a layer and the components that give it behaviour. A user interface
/// element is the same object with a rectangle for its place.
/// </summary>
public sealed class SceneObject : EngineObject
{
    /// <summary>Makes an active, empty object; without a parent it is a root of the scene.</summary>
    public SceneObject(string name, SceneObject? parent = null) => throw null!;

    /// <summary>Makes the root of a template: nothing in its tree is in the scene, found there or ever woken; its copies are.</summary>
    internal static SceneObject OutsideScene(string name) => throw null!;

    /// <summary>The object's own switch.</summary>
    public bool Active
    {
        get => throw null!;
        set => throw null!;
    }

    /// <summary>True when this object and all above it are active.</summary>
    public bool ActiveInScene => throw null!;

    /// <summary>Index of the layer, 0 to 31: which cameras draw it and what it collides with.</summary>
    public int Layer
    {
        get => throw null!;
        set => throw null!;
    }

    /// <summary>A free mark for search.</summary>
    public string Tag
    {
        get => throw null!;
        set => throw null!;
    }

    // The tree

    public SceneObject? Parent => throw null!;

    /// <summary>The children as they are now; walk a copy when the loop moves or destroys them.</summary>
    public IReadOnlyList<SceneObject> Children => throw null!;

    /// <summary>Place among the siblings; later ones draw on top.</summary>
    public int SiblingIndex
    {
        get => throw null!;
        set => throw null!;
    }

    /// <summary>Moves the object below another, or to the root of the scene.</summary>
    public void SetParent(SceneObject? parent, Keep keep) => throw null!;

    /// <summary>Depth-first search by exact name, this object first, inactive objects included.</summary>
    public SceneObject? Find(string name) => throw null!;

    /// <summary>All objects of the name on this object and below, in tree order, inactive ones included.</summary>
    public Found<SceneObject> FindAll(string name) => throw null!;

    /// <summary>This object and all below, in tree order, inactive ones included.</summary>
    public Found<SceneObject> SelfAndBelow() => throw null!;

    /// <summary>True for the object itself and for everything above it.</summary>
    public bool IsBelow(SceneObject ancestor) => throw null!;

    /// <summary>Keeps a root alive when another scene replaces this one.</summary>
    public void KeepOnSceneChange() => throw null!;

    // The place

    public Vector3 LocalPosition
    {
        get => throw null!;
        set => throw null!;
    }
    public Quaternion LocalRotation
    {
        get => throw null!;
        set => throw null!;
    }

    /// <summary><see cref="LocalRotation"/> in degrees.</summary>
    public Vector3 LocalAngles
    {
        get => throw null!;
        set => throw null!;
    }

    public Vector3 LocalScale
    {
        get => throw null!;
        set => throw null!;
    }
    public Vector3 Position
    {
        get => throw null!;
        set => throw null!;
    }
    public Quaternion Rotation
    {
        get => throw null!;
        set => throw null!;
    }
    public Vector3 Angles
    {
        get => throw null!;
        set => throw null!;
    }

    /// <summary>Scale in the world; exact only without skew.</summary>
    public Vector3 Scale => throw null!;

    public Vector3 Forward => throw null!;
    public Vector3 Up => throw null!;
    public Vector3 Right => throw null!;

    /// <summary>For <see cref="Vector3.Transform(Vector3, Matrix4x4)"/>.</summary>
    public Matrix4x4 LocalToWorld => throw null!;

    public Matrix4x4 WorldToLocal => throw null!;

    /// <summary>Turns +Z to the point, with +Y as far up as it can be.</summary>
    public void LookAt(Vector3 target) => throw null!;

    /// <summary>The rectangle of a user interface element; throws for an object without one.</summary>
    public AnchoredRect Rect => throw null!;

    /// <summary>True for objects made below a rectangle, and for those that carry a canvas or a graphic.</summary>
    public bool HasRect => throw null!;

    /// <summary>A rectangle calls it when its <see cref="AnchoredRect.Place"/> changed: world values are stale from here down.</summary>
    internal void MarkMoved() => throw null!;

    // The components

    public T Add<T>()
        where T : Component => throw null!;

    public Component Add(Type type) => throw null!;

    /// <summary>The first component of the type or contract on this object.</summary>
    public T? Get<T>()
        where T : class => throw null!;

    /// <summary>The same for one that must be there; throws with the names of object and type.</summary>
    public T Require<T>()
        where T : class => throw null!;

    /// <summary>All of the type on this object, in the order in which they were added.</summary>
    public Found<T> GetAll<T>()
        where T : class => throw null!;

    /// <summary>The first on this object or below, in tree order.</summary>
    public T? GetBelow<T>(bool inactiveToo = false)
        where T : class => throw null!;

    /// <summary>All on this object and below, in tree order.</summary>
    public Found<T> GetAllBelow<T>(bool inactiveToo = false)
        where T : class => throw null!;

    /// <summary>The first on this object or above.</summary>
    public T? GetAbove<T>()
        where T : class => throw null!;

    // The life, for others to follow

    /// <summary>Emits each time the object becomes active in the scene.</summary>
    public Observable<Unit> Activated => throw null!;

    public Observable<Unit> Deactivated => throw null!;

    /// <summary>Emits once, when the object is destroyed.</summary>
    public Observable<Unit> Destroyed => throw null!;

    /// <summary>Emits at every occurrence of the stage while the object is active; lower orders run first.</summary>
    public Observable<Unit> Each(Stage stage, int order = 0) => throw null!;
}

/// <summary>What stays equal when an object changes its parent.</summary>
public enum Keep
{
    /// <summary>Position, rotation and scale relative to the parent, and the anchors of a rectangle.</summary>
    Local,

    /// <summary>The place in the world.</summary>
    World,
}
