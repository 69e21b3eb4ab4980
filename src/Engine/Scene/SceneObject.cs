namespace Engine;

/// <summary>
/// One node of the scene tree: a name, a transform, a layer and the components that give it behaviour. A user interface
/// element is the same object, positioned by a rectangle.
/// </summary>
/// <remarks>
/// Templates and unfinished copies are trees outside the scene (<see cref="OutsideScene"/>): nothing in them wakes, and
/// no search of the scene finds them, until <see cref="SetParent"/> brings them in.
/// </remarks>
public sealed partial class SceneObject : EngineObject
{
    private string _name;
    private int _layer;

    /// <summary>Makes an active, empty object; without a parent it is a root of the scene.</summary>
    public SceneObject(string name, SceneObject? parent = null)
        : this(name)
    {
        if (parent is { HasRect: true })
            MakeRect();
        SetParent(parent, Keep.Local);
    }

    private SceneObject(string name) => _name = name;

    /// <summary>Makes an object outside the scene; what is made below it stays outside with it.</summary>
    internal static SceneObject OutsideScene(string name) => new(name);

    public override string Name
    {
        get => _name;
        set
        {
            Scene?.Names.Remove(this);
            _name = value;
            if (Scene is null)
                return;
            Scene.Names.Add(this);
            Scene.TreeVersion++;
        }
    }

    /// <summary>Index of the layer, 0 to 31: which cameras draw it and what it collides with.</summary>
    public int Layer
    {
        get => _layer;
        set =>
            _layer = value is >= 0 and < 32
                ? value
                : throw new ArgumentOutOfRangeException(nameof(value), value, "A layer has an index from 0 to 31.");
    }

    /// <summary>Free text by which the app's code recognises the object.</summary>
    public string Tag { get; set; } = "";

    /// <summary>The scene it belongs to; null for a tree outside.</summary>
    internal Scene? Scene { get; private set; }

    /// <summary>Whether it stays when another scene replaces this one.</summary>
    internal bool Kept { get; private set; }

    /// <summary>Links the objects of the same name for <see cref="NameIndex"/>.</summary>
    internal SceneObject? NextOfName { get; set; }

    /// <inheritdoc cref="NextOfName"/>
    internal SceneObject? PreviousOfName { get; set; }

    /// <summary>Keeps a root alive when another scene replaces this one.</summary>
    public void KeepOnSceneChange() => Kept = true;

    /// <summary>A copy outside the scene, without components and children.</summary>
    internal SceneObject CopyNode(SceneObject? parent)
    {
        var copy = new SceneObject(Name)
        {
            _active = _active,
            _layer = _layer,
            Tag = Tag,
            _localPosition = _localPosition,
            _localRotation = _localRotation,
            _localScale = _localScale,
        };
        if (parent is not null)
            copy.SetParent(parent, Keep.Local);
        if (HasRect)
            copy.MakeRect().CopyFrom(Rect);
        return copy;
    }

    public override string ToString() => Name;
}

/// <summary>What stays equal when an object changes its parent.</summary>
public enum Keep
{
    /// <summary>Position, rotation and scale relative to the parent, and the anchors of a rectangle.</summary>
    Local,

    /// <summary>Position, rotation and scale in the world.</summary>
    World,
}
