namespace Engine;

/// <summary>Something that opens before a scene to choose from, so that the arrow keys are for it without the tab key.</summary>
public interface IArrowList
{
    /// <summary>Its first control in view gets the focus at the first arrow. Null while it is closed.</summary>
    SceneObject? ArrowList { get; }
}
