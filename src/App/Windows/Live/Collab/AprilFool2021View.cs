/*
 * Keeps the list of icons in use and lays out the grid anew whenever one is added or removed. The
 * count alone decides cell size, spacing and side insets.
 */
namespace Tesmira.Features;

/// <summary>The grid of icons, which shrink as it fills.</summary>
public sealed class AprilFool2021View : Component
{
    private readonly List<AprilFool2021UserIconView> _views = [];

    [Authored]
    private readonly GridLayout _grid;

    public SceneObject IconViewParent => _grid.Owner;

    /// <summary>
    /// The first limit that fits wins, and the limits are squares. Nine icons get size 82 with
    /// insets of 40; the tenth keeps the size but drops the insets, which widens the grid by 80.
    /// </summary>
    public static (float Size, float SideInset, float Spacing) GetGridLayoutParameter(int count) =>
        count switch
        {
            <= 4 => (122, 0, 10),
            <= 9 => (82, 40, 10),
            <= 16 => (82, 0, 10),
            <= 25 => (55, 26.5f, 4),
            <= 36 => (55, 0, 4),
            <= 49 => (50, 0, 4),
            _ => (44, 0, 0),
        };

    public void AddIconView(AprilFool2021UserIconView iconView)
    {
        // Moves a reused icon from its old place to the end.
        iconView.Owner.SiblingIndex = int.MaxValue;
        _views.Add(iconView);
        UpdateGrid();
    }

    public void RemoveIconView(AprilFool2021UserIconView iconView)
    {
        if (_views.Remove(iconView))
            UpdateGrid();
    }

    private void UpdateGrid()
    {
        var (size, inset, spacing) = GetGridLayoutParameter(_views.Count);
        _grid.CellSize = new Vector2(size);
        _grid.Spacing = new Vector2(spacing);
        var area = _grid.Owner.Rect;
        area.OffsetMin = area.OffsetMin with { X = inset };
        // Negative to move the right edge inwards: an inset of 40 narrows the area by 80 in all.
        area.OffsetMax = area.OffsetMax with { X = -inset };
    }
}
