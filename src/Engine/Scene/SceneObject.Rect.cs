namespace Engine;

// The connection to the user interface: an element is an object with a rectangle, which computes its position.
public sealed partial class SceneObject
{
    private AnchoredRect? _rect;

    /// <summary>The rectangle of a user interface element; throws for an object without one.</summary>
    public AnchoredRect Rect =>
        _rect ?? throw new InvalidOperationException($"'{Name}' has no rectangle: it was made below no element and carries no canvas or graphic.");

    /// <summary>True for objects made below a rectangle, and for those that carry a canvas or a graphic.</summary>
    public bool HasRect => _rect is not null;

    /// <summary>
    /// Gives the object its rectangle, once: when it is made below one, when it gets a canvas or a graphic, and by the template
    /// reader where anchors are authored.
    /// </summary>
    internal AnchoredRect MakeRect() => _rect ??= new AnchoredRect(this) { Position = new Vector2(_localPosition.X, _localPosition.Y) };
}
