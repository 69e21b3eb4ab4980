namespace Engine;

// The seam to the event route.
public sealed partial class SceneObject
{
    /// <summary>Who listens to fingers here; null as long as nobody does.</summary>
    internal PointerPort? Pointers { get; set; }
}
