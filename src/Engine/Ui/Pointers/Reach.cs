namespace Engine;

/// <summary>
/// Who is in front: whatever a finger would hit, unless it is just leaving. Keys ask this, so that they never act on something that is covered. It is
/// computed when somebody asks, and costs nothing otherwise.
/// </summary>
public static class Reach
{
    private const int Columns = 3;
    private const int Rows = 5;

    private static readonly AppLocal<List<SceneObject>> Hits = new(static () => []);

    /// <summary>Whether a tap could reach any part of the element.</summary>
    public static bool IsInReach(this SceneObject element)
    {
        for (var i = 0; i < Columns * Rows; i++)
            if (FrontAt(element, i) is { } front && front.IsBelow(element))
                return true;
        return false;
    }

    /// <summary>Whether a tap could reach any part of the element if nothing were in front of it.</summary>
    public static bool TakesTouches(this SceneObject element)
    {
        for (var i = 0; i < Columns * Rows; i++)
            if (HitsAt(element, i).Exists(hit => hit.IsBelow(element)))
                return true;
        return false;
    }

    /// <summary>Whether something in front of it takes every tap. An element that takes no touches, as while it fades in, isn't covered by that.</summary>
    /// <param name="element">The element to look for.</param>
    /// <param name="countsGuard">False if it may be seen, but not tapped yet.</param>
    public static bool IsCovered(this SceneObject element, bool countsGuard = true)
    {
        for (var i = 0; i < Columns * Rows; i++)
            if (FrontAt(element, i, countsGuard) is not { } front || front.IsBelow(element) || !CanvasOrder.IsInFront(front, element))
                return false;
        return true;
    }

    /// <summary>The layer in which the element lies; null for an object that isn't on the screen.</summary>
    public static UiLayer? UiLayerOf(this SceneObject element) =>
        CanvasOrder.SortingCanvasOf(element) is { } canvas ? canvas.Layer ?? UiLayer.Window : null;

    private static SceneObject? FrontAt(SceneObject element, int index, bool countsGuard = true)
    {
        var isJoystick = element.Get<Joystick>() != null;
        foreach (var hit in HitsAt(element, index))
            if (
                !CanvasGroup.IsLeavingAt(hit)
                && (countsGuard || !App.Ui.IsGuard(hit))
                && (hit.IsBelow(element) || !isJoystick || CanvasGroup.BlocksKeysAt(hit))
            )
                return hit;
        return null;
    }

    /// <summary>What takes touches at one of the points of a grid over the element, front to back. Valid until the next call.</summary>
    private static List<SceneObject> HitsAt(SceneObject element, int index)
    {
        var area = element.Rect.OnScreen();
        var part = new Vector2((index % Columns + 0.5f) / Columns, (index / Columns + 0.5f) / Rows);
        var hits = Hits.Value;
        hits.Clear();
        App.Ui.Hit(area.Min + area.Size * part, hits);
        return hits;
    }
}
