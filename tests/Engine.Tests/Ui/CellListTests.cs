/// <summary>
/// Checks that a CellList makes cells only for what its ScrollView shows, uses them again while
/// scrolling, and keeps focus and keys tied to entries instead of cells. List builds a view of 200
/// x 300 and connects it to Rows, the source that tells the count and sizes and fills a cell taken
/// from the list. Tests change the source first and then call Reload, which makes the list read it
/// again. Rows.Made counts new cells, and Row.Index tells which entry a cell shows at the moment.
/// </summary>
public class CellListTests
{
    [Fact]
    public void Only_visible_cells_exist_and_they_are_reused()
    {
        using var app = TestApp.Start();
        var (list, rows) = List(count: 1000, size: 40);
        list.Reload();
        app.Frames();
        // A view of 300 holds 7.5 rows of 40, so rows 0 to 7 are needed and eight cells are made.
        Assert.Equal(((0, 7), 8), (list.Visible, rows.Made));

        list.Owner.Require<ScrollView>().Fraction = new(0, 0);
        // At the lower end the view begins at 40000 - 300 = 39700, which is in the middle of row
        // 992.
        Assert.Equal((992, 999), list.Visible);
        list.JumpTo(500);
        app.Frames();
        Assert.Equal((500, 507), list.Visible);
        // Depending on the offset, 300 pixels touch eight or nine rows of 40, so two long jumps
        // may add one cell at most.
        Assert.InRange(rows.Made, 8, 9);

        // What shows is what the source said, from the top down.
        var shown = list.Rows.GetAllBelow<Row>().OrderBy(row => -row.Owner.Position.Y).ToArray();
        Assert.Equal(Enumerable.Range(500, 8), shown.Select(row => row.Index));
        var area = shown[0].Owner.Rect.OnScreen();
        Assert.Equal((300, 40), (area.Max.Y, area.Height));
    }

    [Fact]
    public void Sizes_padding_and_a_reload_move_the_rows()
    {
        using var app = TestApp.Start();
        var (list, rows) = List(count: 3, size: 40);
        rows.Sizes[1] = 300;
        list.Padding = new(25, 30);
        list.Reload();
        // The content is 40 + 300 + 40 for the rows and 25 + 30 for the padding, 435 in all. Row 1
        // reaches beyond the view, so row 2 is not visible yet.
        Assert.Equal(((0, 1), 435), (list.Visible, list.Owner.Require<ScrollView>().Content.Rect.Area.Height));
        list.JumpTo(1);
        // Row 1 is exactly as high as the view, so row 2 begins at the lower edge, and that counts
        // as visible.
        Assert.Equal((1, 2), list.Visible);

        rows.Count = 0;
        list.Reload();
        Assert.Equal(((-1, -1), 0), (list.Visible, list.Rows.GetAllBelow<Row>().Count()));
    }

    [Fact]
    public void Rows_may_stand_below_something_else()
    {
        using var app = TestApp.Start();
        var (list, _) = List(count: 100, size: 50);
        list.Reload();
        var content = list.Owner.Require<ScrollView>().Content;
        // The height of the content is known only after the first Reload. A box that is 125 lower
        // than the content pushes the rows down by as much, which leaves 175 pixels of the view
        // for them: 3.5 rows of 50.
        var below = Elements.Box("Below", content, 0, 0, 200, content.Rect.Area.Height - 125);
        list.Rows.SetParent(below, Keep.Local);
        list.Reload();
        Assert.Equal((0, 3), list.Visible);
    }

    [Fact]
    public void Scrolling_allocates_nothing()
    {
        using var app = TestApp.Start();
        var (list, _) = List(count: 10000, size: 40);
        list.Reload();
        var view = list.Owner.Require<ScrollView>();
        view.Deceleration = 1;
        // At 3000 pixels a second, 75 rows of 40 pass each second. A deceleration of 1 keeps that
        // speed, so the first visible row can be told from the time.
        view.Velocity = new(0, 3000);
        Assert.Equal(0, Allocations.Of(() => app.Seconds(1)));
        Assert.InRange(list.Visible.First, App.Time.Now * 75 - 10, App.Time.Now * 75 + 10);
    }

    [Fact]
    public void The_keys_reach_every_row_in_order()
    {
        using var app = TestApp.Start();
        var (list, _) = List(count: 30, size: 40);
        // Buttons are added once per cell when it is made, so this has to be subscribed before the
        // Reload that makes the first cells.
        list.Made.Subscribe(static cell => cell.Owner.Add<Image>().Owner.Add<Button>());
        list.Reload();
        foreach (var index in Enumerable.Range(0, 30))
        {
            app.Press(Key.Tab);
            app.Frames();
            // Only about eight rows fit into the view, so moving the focus has to scroll the list
            // and fill further cells.
            Assert.Equal(index, App.Ui.Focus!.Require<Row>().Index);
            Assert.True(App.Ui.Focus.IsInReach());
        }
        foreach (var index in Enumerable.Range(0, 29).Reverse())
        {
            app.Press(Key.Up);
            Assert.Equal(index, App.Ui.Focus!.Require<Row>().Index);
        }

        // The row is used for another entry.
        list.JumpTo(20);
        // The focus was on row 0. It is dropped, as the cell would otherwise carry it to an entry
        // that nobody chose.
        Assert.Null(App.Ui.Focus);
    }

    [Fact]
    public void The_keys_go_past_rows_without_a_button_that_can_be_used()
    {
        using var app = TestApp.Start();
        var (list, rows) = List(count: 50, size: 40);
        list.Made.Subscribe(static cell => cell.Owner.Add<Image>().Owner.Add<Button>());
        // Filled runs each time a cell gets an entry, so it sets both true and false; a cell used
        // again would otherwise keep the state of its last entry.
        rows.Filled = static row => row.Owner.Require<Button>().Interactable = row.Index is 1 or 30;
        list.Reload();
        Elements.Target("Next", list.Owner.Parent!, 300, 0, 50, 50).Add<Button>();
        // Row 30 has no cell when the keys leave row 1, so the search has to go on through entries
        // that are not shown.
        Assert.Equal(["Row 1", "Row 30", "Next"], new[] { Focused(), Focused(), Focused() });
        Assert.InRange(30, list.Visible.First, list.Visible.Last);
        App.Input.KeyDown(Key.Shift);
        Assert.Equal(["Row 30", "Row 1"], new[] { Focused(), Focused() });

        string Focused()
        {
            // Each call moves the focus before it reads it, so the order of the calls in the
            // arrays above is the order of the key presses.
            app.Press(Key.Tab);
            return App.Ui.Focus!.Get<Row>() is { } row ? $"Row {row.Index}" : App.Ui.Focus.Name;
        }
    }

    [Fact]
    public void The_same_control_of_a_row_keeps_the_focus_when_the_list_is_loaded_again()
    {
        using var app = TestApp.Start();
        var (list, rows) = List(count: 30, size: 40);
        list.Made.Subscribe(static cell =>
        {
            Elements.Target("Name", cell.Owner, 0, 0, 90, 10).Add<Button>();
            Elements.Target("Invite", cell.Owner, 100, 0, 90, 10).Add<Button>();
        });
        list.Reload();
        foreach (var _ in Enumerable.Range(0, 6))
            app.Press(Key.Tab);
        // Two buttons in a row make the sixth press reach the second button of the third row.
        Assert.Equal("Invite 2", Focused());
        rows.Count = 20;
        list.Reload();
        Assert.Equal("Invite 2", Focused());

        // After a button that is gone comes the one of the next row.
        rows.Filled = static row => row.Owner.Find("Invite")!.Active = row.Index != 2;
        list.Reload();
        // The focused button has become inactive, yet its place still serves as the start for the
        // next step.
        app.Press(Key.Tab);
        Assert.Equal("Name 3", Focused());

        rows.Count = 3;
        list.Reload();
        // Only rows 0 to 2 are left, so the entry with the focus is gone.
        Assert.Null(App.Ui.Focus);

        static string Focused() => $"{App.Ui.Focus!.Name} {App.Ui.Focus.GetAbove<Row>()!.Index}";
    }

    private static (CellList List, Rows Rows) List(int count, float size)
    {
        var view = Elements.Target("List", Elements.Canvas(), 0, 0, 200, 300).Add<ScrollView>();
        var content = new SceneObject("Content", view.Owner);
        // The content hangs from the upper edge of the view and spans its width, so a greater
        // height makes it grow downwards.
        content.Rect.AnchorMin = new(0, 1);
        content.Rect.AnchorMax = Vector2.One;
        content.Rect.Pivot = new(0.5f, 1);
        view.Content = content;
        var template = Elements.Box("Row", view.Owner, 0, 0, 200, 10).Add<Row>();
        // The template is only a pattern for the cells and must not show up itself. Its height of
        // 10 differs from the sizes in use, which proves that the list sets them.
        template.Owner.Active = false;
        var list = view.Owner.Add<CellList>();
        var rows = new Rows(template, size) { Count = count };
        list.Source = rows;
        list.Made.Subscribe(_ => rows.Made++);
        return (list, rows);
    }

    private sealed class Row : Component
    {
        public int Index { get; set; }
    }

    private sealed class Rows(Row template, float size) : ICellSource
    {
        public int Made { get; set; }
        public int Count { get; set; }
        public Action<Row> Filled { get; set; } = static _ => { };
        public Dictionary<int, float> Sizes { get; } = [];

        public float SizeOf(int index) => Sizes.GetValueOrDefault(index, size);

        public Component CellFor(int index, CellList list)
        {
            // The cell may be new or have shown another entry. The index is written before Filled
            // runs, because the callbacks read it.
            var row = list.Take(template);
            row.Index = index;
            Filled(row);
            return row;
        }
    }
}
