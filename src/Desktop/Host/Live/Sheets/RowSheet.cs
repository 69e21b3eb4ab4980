using System.Net.Http;

namespace Tesmira.Desktop;

/// <summary>A sheet of the host with a title and some rows, which are created again each time it opens.</summary>
internal abstract class RowSheet : HostScreen
{
    private const float RowHeight = 56;
    private const float SecondsToMakeWay = 0.25f;

    [Authored]
    private readonly TextGraphic _title;

    [Authored]
    private readonly SceneObject _rows;

    [Authored]
    private readonly TextGraphic _note;

    /// <summary>Only in the template "ScrollSheet", for a sheet that may have many rows.</summary>
    [Authored]
    private readonly ScrollView? _scrollList;

    private int _rowCount;

    /// <summary>Closes the sheet when a live ends, since a sheet that was opened on air is about that live.</summary>
    protected override void OnCreate()
    {
        base.OnCreate();
        On("ClientRenderingStreamer", "Finish", _ => Hide());
    }

    protected static string Text(string label) => Localizer.GetString(label);

    protected Task<T> CallAsync<T>(string path, object body)
        where T : class => Host.CallAsUserAsync<T>(path, body, Lifetime);

    /// <summary>Waits for the work. If its call fails, tells the user why.</summary>
    protected static async Task TryAsync(Task work)
    {
        try
        {
            await work;
        }
        catch (HttpRequestException error)
        {
            Host.ShowToast(error);
        }
    }

    /// <summary>Shows the sheet, without any rows yet. One that only updates its rows stays behind what has opened since, such as a notice.</summary>
    protected void Open(string title, string note = "")
    {
        _title.Text = title;
        _note.Text = note;
        _note.Owner.Active = note != "";
        _rows.DestroyChildren();
        _rowCount = 0;
        if (!IsShown)
            Show();
    }

    /// <summary>Called after the last row: those that have no room are reached by scrolling. The note is about as high as a row.</summary>
    protected void LimitHeight(int maxVisibleRows) =>
        _scrollList!.Owner.Require<LayoutItem>().PreferredHeight = Math.Min(_rowCount + 1, maxVisibleRows) * RowHeight;

    /// <summary>How far the rows are scrolled.</summary>
    protected Vector2 ScrollOffset
    {
        get => _scrollList!.Offset;
        set => _scrollList!.Offset = value;
    }

    protected void ScrollToTop() => ScrollOffset = Vector2.Zero;

    protected SceneObject AddRow(string label, string value = "", string faceUrl = "", string template = "SheetRow")
    {
        var row = App.Assets.Load<ObjectTemplate>("Tesmira/Prefabs/Host/" + template)!.Create(_rows);
        _rowCount++;
        SetLabel(row, label);
        row.Find("Value")!.Require<TextGraphic>().Text = value;
        if (faceUrl != "")
        {
            row.Find("RowFace")!.Active = true;
            row.Find("RowFace")!.Require<HostPicture>().Show(faceUrl);
        }
        return row;
    }

    /// <summary>Shows or hides a row while the user reads the others. These glide, or stay in place if the user has scrolled past it.</summary>
    protected void ChangeRow(SceneObject row, bool isShown)
    {
        var item = row.Require<LayoutItem>();
        if (!row.Active)
            item.PreferredHeight = 0;
        row.Active = true;
        App.Ui.LayoutNow();
        var isScrolledPast = _scrollList != null && IsAbove(row, _scrollList.Owner.Rect);
        item.KillTweens();
        Tween
            .To(() => item.PreferredHeight, height => SetHeight(item, height, isScrolledPast), isShown ? RowHeight : 0, SecondsToMakeWay)
            .With(Ease.OutCubic)
            .BoundTo(item)
            .Then(() => row.Active = isShown);
        // Nobody should open it by a click on what was there before.
        if (isShown)
            App.Ui.GuardFirstMoment(awaitsPause: false, over: row);
    }

    private static bool IsAbove(SceneObject row, AnchoredRect window) =>
        window.FromScreen(row.Rect.OnScreen().Max).Y > window.Area.Max.Y - RowHeight / 2;

    private void SetHeight(LayoutItem row, float height, bool isScrolledPast)
    {
        var growth = height - row.PreferredHeight;
        row.PreferredHeight = height;
        row.Owner.GetOrAdd<CanvasGroup>().Alpha = height / RowHeight;
        if (!isScrolledPast)
            return;
        App.Ui.LayoutNow();
        _scrollList!.MoveBy(1, growth);
    }

    protected static void SetLabel(SceneObject rowOrButton, string label) => rowOrButton.Find("Label")!.Require<TextGraphic>().Text = label;

    /// <summary>The button ignores clicks while its work runs.</summary>
    protected SceneObject AddButton(SceneObject row, string name, string label, Func<Task> work)
    {
        var button = row.Find("RowButton")!;
        button.Name = name;
        button.Active = true;
        SetLabel(button, label);
        var running = new AsyncLock();
        button.Require<Button>().Clicked.Subscribe(_ => running.TryRunAsync(_ => TryAsync(work()), button.Lifetime).Forget()).AddTo(button);
        return button;
    }
}
