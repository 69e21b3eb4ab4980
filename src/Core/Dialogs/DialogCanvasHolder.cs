namespace Tesmira.Core;

/// <summary>Remembers the canvas of the last dialog, so that dialogs that follow from it appear in front of it.</summary>
public sealed class DialogCanvasHolder(UIManager uiManager)
{
    private SceneObject? _previous;

    public SceneObject GetCanvas(SceneObject? specificParent = null)
    {
        var canvas =
            specificParent != null ? specificParent
            : _previous != null ? _previous
            : uiManager.MiddleCanvas;
        _previous = canvas;
        return canvas;
    }

    public void ClearCanvas() => _previous = null;
}
