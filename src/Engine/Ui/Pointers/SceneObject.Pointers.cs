namespace Engine;

// How pointer events reach the object.
public sealed partial class SceneObject
{
    /// <summary>The subscribers to this object's pointer events; null until there is one.</summary>
    internal PointerSubscribers? Pointers { get; set; }
}
