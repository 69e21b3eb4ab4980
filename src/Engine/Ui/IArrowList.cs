namespace Engine;

/// <summary>Something that opens before a scene to choose from, so that the arrow keys are for it without the tab key.</summary>
public interface IArrowList
{
    /// <summary>The first arrow goes on from what was clicked last in it, or else focuses its first control in view. Null while it is closed.</summary>
    SceneObject? ArrowList { get; }
}
