namespace Tesmira.Core;

/// <summary>Remembers where the last dialog lay, so that those that follow from it come in front of it.</summary>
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
