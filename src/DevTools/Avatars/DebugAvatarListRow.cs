/*
 * Fills one row of the item grid, up to DebugAvatarListUI.CountPerRow cells side by side. Show
 * creates the cells at its first call and later only refills them, while UpdateObjectAsync loads
 * each thumbnail in the background. Click handlers and loads outlive a single Show, so the row
 * keeps the current sets, callback and cancellation source in fields.
 */
namespace Tesmira.DevTools;

/// <summary>One row of the item grid. It is reused for other items as the grid scrolls.</summary>
public sealed class DebugAvatarListRow : Component
{
    private static readonly Dictionary<Original, Color> LabelColors = new()
    {
        [Original.All] = new(0, 0.6f, 0, 0.6f),
        [Original.F001] = new(0.6f, 0, 0, 0.6f),
        [Original.M001] = new(0, 0, 0.6f, 0.6f),
        [Original.Undefined] = new(0.6f, 0.6f, 0.6f, 0.6f),
    };

    private IReadOnlyList<PartsSet> _sets = [];
    private Action<PartsSet>? _select;
    private CancellationTokenSource? _loading;

    public void Show(IReadOnlyList<PartsSet> sets, AssetBundleMemoryUnLoader unLoader, Action<PartsSet> select)
    {
        _sets = sets;
        _select = select;
        while (Owner.Children.Count < DebugAvatarListUI.CountPerRow)
        {
            // Each cell keeps its own column, while _sets and _select are read at the click, so
            // one subscription serves whatever item the cell shows by then.
            var column = Owner.Children.Count;
            Owner.AddPiece("ItemCell", "Item").Require<Button>().Clicked.Subscribe(_ => _select!(_sets[column])).AddTo(this);
        }
        var cancel = CancellationTokenSourceHelper.Recreate(ref _loading);
        foreach (var (column, cell) in Owner.Children.Index())
        {
            // With two sets in the last row, columns 2 to 4 are switched off, which also keeps
            // their handlers from indexing past the end of _sets.
            cell.Active = column < sets.Count;
            if (cell.Active)
                UpdateObjectAsync(cell, sets[column], unLoader, cancel).Forget();
        }
    }

    protected override void OnDestroy() => CancellationTokenSourceHelper.SafeRelease(ref _loading);

    private static async Task UpdateObjectAsync(SceneObject cell, PartsSet set, AssetBundleMemoryUnLoader unLoader, CancellationToken cancel)
    {
        cell.Name = $"Item{set.Id}";
        Get<PlainText>("CodeNameText").Text = set.CodeName;
        Get<PlainText>("IdText").Text = $"ID:{set.Id}";
        Get<PlainText>("LabelText").Text = $"{set.OriginalType}";
        Get<Image>("LabelImage").Color = LabelColors[set.OriginalType];
        var thumbnail = Get<Image>("Thumbnail");
        var notFound = Get<PlainText>("NotFoundImageText");
        thumbnail.Enabled = false;
        notFound.Enabled = false;
        var icon = set.CategoryEnum != PartsSetCategory.None ? await MyResources.LoadClosetIconAsync(set.Thumbnail, unLoader, cancel) : null;
        // A reused cell may belong to another item by now; a cancelled load must stop here before
        // it writes its old icon.
        cancel.ThrowIfCancellationRequested();
        thumbnail.Sprite = icon;
        thumbnail.Enabled = icon != null;
        notFound.Enabled = icon == null;

        T Get<T>(string name)
            where T : Component => cell.Find(name)!.Require<T>();
    }
}
