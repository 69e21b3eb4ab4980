namespace Tesmira.Features;

/// <summary>One row of the grid.</summary>
public sealed class ClosetCell : Component
{
    private const float WidthInNarrowWindow = 375;

    /// <summary>A list with a single whole row wouldn't look like one that goes on.</summary>
    private const int WholeRows = 2;

    /// <summary>Items are a little smaller than designed where that makes room for the second row.</summary>
    private const float MinScale = 0.85f;

    [Authored]
    private readonly SceneObject _items;

    [Authored("Item")]
    private readonly List<ClosetItemView> _closetItemViews = [];

    private int _startIndex;

    public Observable<PartsSet> OnClickItemView => _closetItemViews.Select(static view => view.OnClick).Merge();

    public int Columns => _closetItemViews.Count;

    /// <summary>A wider sheet has larger items, not more, but never so large that the list shows fewer whole rows.</summary>
    public static float ScaleIn(Vector2 list, bool isShowCellFooter)
    {
        var scale = Math.Min(list.X / WidthInNarrowWindow, list.Y / (WholeRows * GetCellHeight(isShowCellFooter)));
        return scale < MinScale ? 1 : scale;
    }

    public static float GetCellHeight(bool isShowCellFooter) =>
        isShowCellFooter ? ClosetItemView.CellContainsFooterHeight : ClosetItemView.CellBaseHeight;

    public void Init(ClosetIconLoader closetIconLoader, Func<PartsSet, string> colorOf) =>
        _closetItemViews.ForEach(view => view.Init(closetIconLoader, colorOf));

    public void SetData(IReadOnlyList<PartsSet> allDataList, int startIndex, float scale, bool showFooter)
    {
        _startIndex = startIndex;
        _items.LocalScale = new Vector3(scale);
        _items.Rect.SizeDelta = _items.Rect.SizeDelta with { Y = GetCellHeight(showFooter) };
        for (var column = 0; column < Columns; column++)
        {
            var view = _closetItemViews[column];
            view.Owner.Active = startIndex + column < allDataList.Count;
            if (!view.Owner.Active)
            {
                view.UnloadIcon();
                continue;
            }
            view.SetData(allDataList[startIndex + column], showFooter);
            view.EnableGrayed(allDataList[startIndex + column].Grayed);
        }
    }

    /// <summary>Updates the items' marks. The list must have the same items in the same order as before.</summary>
    public void UpdateSelected(IReadOnlyList<PartsSet> partsSets, bool showFooter) =>
        SetData(partsSets, _startIndex, _items.LocalScale.X, showFooter);
}
