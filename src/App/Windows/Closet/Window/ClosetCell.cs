namespace Tesmira.Features;

/// <summary>One row of the grid.</summary>
public sealed class ClosetCell : Component
{
    private const float Margins = 32;

    [Authored("Item")]
    private readonly List<ClosetItemView> _closetItemViews = [];

    private int _startIndex;
    private int _columns;

    public Observable<PartsSet> OnClickItemView => _closetItemViews.Select(static view => view.OnClick).Merge();

    /// <summary>How many items fit into a row of this width.</summary>
    public int ColumnsIn(float width) => Math.Clamp((int)((width - Margins) / ClosetItemView.CellWidth), 1, _closetItemViews.Count);

    public static float GetCellHeight(bool isShowCellFooter) =>
        isShowCellFooter ? ClosetItemView.CellContainsFooterHeight : ClosetItemView.CellBaseHeight;

    public void Init(ClosetIconLoader closetIconLoader, Func<PartsSet, string> colorOf) =>
        _closetItemViews.ForEach(view => view.Init(closetIconLoader, colorOf));

    public void SetData(IReadOnlyList<PartsSet> allDataList, int startIndex, int columns, bool showFooter)
    {
        _startIndex = startIndex;
        _columns = columns;
        for (var column = 0; column < _closetItemViews.Count; column++)
        {
            var view = _closetItemViews[column];
            view.Owner.Active = column < columns && startIndex + column < allDataList.Count;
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
    public void UpdateSelected(IReadOnlyList<PartsSet> partsSets, bool showFooter) => SetData(partsSets, _startIndex, _columns, showFooter);
}
