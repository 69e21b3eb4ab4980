namespace Tesmira.Core;

/// <summary>The canvases of the main scene on which things of all windows are laid.</summary>
public sealed class UIManager : Component
{
    /// <summary>Dialogs, and what pops up over a window.</summary>
    [Authored]
    public SceneObject MiddleCanvas { get; private set; }

    /// <summary>In front of everything: the loading cover.</summary>
    [Authored]
    public SceneObject OverlayCanvas { get; private set; }
}
