/*
 * Probes a grid of points across an element's screen area, stopping at the first where the
 * frontmost hit lies below that element, so a partly covered one still counts.
 */
namespace Tesmira.Core;

internal static class Reach
{
    private const int Columns = 3;
    private const int Rows = 5;

    private static readonly AppLocal<List<SceneObject>> Hits = new(static () => []);

    /// <summary>Whether a tap could reach any part of the element.</summary>
    public static bool IsInReach(this SceneObject element)
    {
        var area = element.Rect.OnScreen();
        var hits = Hits.Value;
        for (var i = 0; i < Columns * Rows; i++)
        {
            hits.Clear();
            // Samples cell centres, not edges: i = 4 gives column 1, row 1, hence (0.5, 0.3) of
            // the size.
            App.Ui.Hit(area.Min + area.Size * new Vector2((i % Columns + 0.5f) / Columns, (i / Columns + 0.5f) / Rows), hits);
            if (hits is [var front, ..] && front.IsBelow(element))
                return true;
        }
        return false;
    }
}
