namespace Engine;

// How pointer events reach the object.
public sealed partial class SceneObject
{
    /// <summary>Who listens to fingers here; null as long as nobody does.</summary>
    internal PointerPort? Pointers { get; set; }
}
