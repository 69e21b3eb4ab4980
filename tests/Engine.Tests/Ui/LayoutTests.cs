/*
 * Lays out small element trees and compares the rectangles with numbers worked out by hand. The
 * tests start an app, build boxes on a canvas and let frames pass, or call LayoutNow, before they
 * read a Rect. Places are compared as text from Corners, bare sizes directly. The last test
 * measures allocations instead. Other sizes or gaps here mean new expected values.
 */
using System.Globalization;

public class LayoutTests
{
    [Theory]
    // Three children of 20 x 10, 30 x 20 and 50 x 30 in a parent of 200 x 100; corners are x y from the lower left, then size.
    [InlineData("row", "0 90 20 10 | 20 80 30 20 | 50 70 50 30")]
    [InlineData("row spacing", "0 90 20 10 | 25 80 30 20 | 60 70 50 30")]
    [InlineData("row end middle", "100 45 20 10 | 120 40 30 20 | 150 35 50 30")]
    [InlineData("row stretch padding", "4 8 20 90 | 24 8 30 90 | 54 8 50 90")]
    [InlineData("row size grow", "0 90 20 10 | 20 80 130 20 | 150 70 50 30")]
    [InlineData("column", "0 90 20 10 | 0 70 30 20 | 0 40 50 30")]
    [InlineData("column size stretch grow", "0 90 200 10 | 0 30 200 60 | 0 0 200 30")]
    [InlineData("grid", "0 60 80 40 | 85 60 80 40 | 0 15 80 40")]
    [InlineData("grid end", "35 60 80 40 | 120 60 80 40 | 35 15 80 40")]
    [InlineData("grid fills", "0 60 97.5 40 | 102.5 60 97.5 40 | 0 15 97.5 40")]
    [InlineData("grid spreads", "8.75 60 80 40 | 111.25 60 80 40 | 8.75 15 80 40")]
    public void Groups_place_their_children(string kind, string expected)
    {
        using var app = TestApp.Start();
        var parent = Elements.Box("Parent", Elements.Canvas(), 0, 0, 200, 100);
        var children = new[] { new Vector2(20, 10), new(30, 20), new(50, 30) }
            .Select(size => Elements.Box("Child", parent, 7, 7, size.X, size.Y))
            .ToArray();
        // Neither of the next two may take up room. In "row end middle" the children use 100 of
        // 200, so the first starts at 100; counting the ignored box, 3 wide, would move it.
        new SceneObject("Inactive", parent).Active = false;
        var ignored = Elements.Box("Ignored", parent, 1, 2, 3, 4);
        ignored.Add<LayoutItem>().Ignore = true;

        LayoutGroup group;
        if (kind.StartsWith("grid", StringComparison.Ordinal))
        {
            var grid = parent.Add<GridLayout>();
            // Two cells and their gap take 165 of the 200, so the third child wraps to y = 100 -
            // 40 - 5 - 40 = 15. The 35 left over go before the first column (end), into the cells
            // (fills: 195 / 2 = 97.5) or to both sides of each cell (spreads: 35 / 4 = 8.75).
            grid.CellSize = new(80, 40);
            grid.Spacing = new(5, 5);
            grid.Fills = kind.Contains("fills");
            grid.Spreads = kind.Contains("spreads");
            group = grid;
        }
        else
        {
            var line = parent.Add<LinearLayout>();
            line.Vertical = kind.Contains("column");
            line.Spacing = kind.Contains("spacing") ? 5 : 0;
            line.SizeChildren = kind.Contains("size");
            line.StretchAcross = kind.Contains("stretch");
            group = line;
        }
        // The order is left, top, right, bottom: the stretched row starts at 4, 8 and is 100 - 2 -
        // 8 = 90 high.
        group.Padding = kind.Contains("padding") ? new(4, 2, 6, 8) : default;
        // Vertically 0 is the top although y counts upwards: a child 10 high lands at 90, or at 45
        // in the middle.
        group.ChildAlign = new(kind.Contains("end") ? 1 : 0, kind.Contains("middle") ? 0.5f : 0);
        // The growing child takes what is free along the line: 30 + 100 = 130 in the row, 20 + 40
        // = 60 in the column.
        if (kind.Contains("grow"))
            children[1].Add<LayoutItem>().Grow = 1;

        app.Frames();
        Assert.Equal(expected, string.Join(" | ", children.Select(Corners)));
        Assert.Equal("1 2 3 4", Corners(ignored));
    }

    [Fact]
    public void A_destroyed_element_leaves_no_gap_in_the_same_frame()
    {
        using var app = TestApp.Start();
        var column = Elements.Box("Rows", Elements.Canvas(), 0, 0, 100, 100).Add<LinearLayout>();
        column.Vertical = true;
        var rows = new[] { "Old", "New" }.Select(name => Elements.Box(name, column.Owner, 0, 0, 100, 20)).ToArray();
        app.Frames();
        Assert.Equal("0 60 100 20", Corners(rows[1]));

        var drawn = "";
        // Reads the corners while the frame is still running: the continuation runs synchronously
        // as the stage completes the task. If it did not run, drawn would stay empty and the test
        // would fail.
        App.Frame.Next(Stage.EndOfFrame).AsTask().ContinueWith(_ => drawn = Corners(rows[1]), TaskContinuationOptions.ExecuteSynchronously);
        rows[0].Destroy();
        app.Frames(1);
        Assert.Equal("0 80 100 20", drawn);
    }

    /// <summary>
    /// The gap of 8 leaves 260 of 268 for two buttons that want 160 each, so both get 130.
    /// </summary>
    [Fact]
    public void A_row_without_enough_space_shrinks_its_children()
    {
        using var app = TestApp.Start();
        var row = Elements.Box("Buttons", Elements.Canvas(), 0, 0, 268, 48).Add<LinearLayout>();
        row.SizeChildren = true;
        row.Spacing = 8;
        var buttons = new[] { "Cancel", "Ok" }.Select(name => Elements.Box(name, row.Owner, 0, 0, 160, 48)).ToArray();
        app.Frames();
        Assert.Equal(["0 0 130 48", "138 0 130 48"], buttons.Select(Corners));

        // The size that a child was given counts again as soon as there is room.
        row.Owner.Rect.SetSize(new(400, 48));
        app.Frames();
        Assert.Equal(["0 0 160 48", "168 0 160 48"], buttons.Select(Corners));
    }

    /// <summary>
    /// The leaf and a padding of 5 make the row 30 x 40, and the list becomes 40 + 10 + 10 = 60
    /// high. Its width stays 100 because only Height is switched on.
    /// </summary>
    [Fact]
    public void Sizes_grow_from_the_leaves_up_in_the_same_call_and_the_same_frame()
    {
        using var app = TestApp.Start();
        var list = Elements.Box("List", Elements.Canvas(), 0, 0, 100, 0);
        var column = list.Add<LinearLayout>();
        column.Vertical = true;
        column.Spacing = 10;
        list.Add<SizeToContent>().Height = true;
        var row = Elements.Box("Row", list, 0, 0, 0, 0);
        row.Add<LinearLayout>().Padding = new(5, 5, 5, 5);
        var leaf = Elements.Box("Leaf", row, 0, 0, 20, 30);
        var last = Elements.Box("Last", list, 0, 0, 20, 10);
        App.Ui.LayoutNow();
        Assert.Equal((new(100, 60), new(30, 40)), (list.Rect.Area.Size, row.Rect.Area.Size));

        leaf.Rect.SetSize(new(20, 50));
        App.Ui.LayoutNow();
        Assert.Equal(80, list.Rect.Area.Height);
        // A hidden child takes its gap along: 80 - 10 - 10 = 60.
        last.Active = false;
        app.Frames();
        Assert.Equal(60, list.Rect.Area.Height);
        leaf.Destroy();
        app.Frames(2);
        Assert.Equal(10, list.Rect.Area.Height);
    }

    [Fact]
    public void An_element_ignored_by_its_parents_layout_can_have_its_own_layout()
    {
        using var app = TestApp.Start();
        var sheet = Elements.Box("Sheet", Elements.Canvas(), 0, 0, 100, 100);
        sheet.Add<LinearLayout>();
        var bubble = Elements.Box("Bubble", sheet, 5, 105, 0, 20);
        bubble.Add<LinearLayout>().Padding = new(8, 0, 8, 0);
        bubble.Add<SizeToContent>().Width = true;
        Elements.Box("Word", bubble, 0, 0, 30, 20);
        app.Frames();

        // The sheet has placed the bubble until now, so position and size are set again. The width
        // must still follow the bubble's own content: 8 + 30 + 10 + 8 = 56.
        bubble.Add<LayoutItem>().Ignore = true;
        bubble.Rect.Position = new(5, 105);
        bubble.Rect.SizeDelta = new(0, 20);
        Elements.Box("Another", bubble, 0, 0, 10, 20);
        app.Frames();
        Assert.Equal(("5 105 56 20", "38 0 10 20"), (Corners(bubble), Corners(bubble.Find("Another")!)));
    }

    [Fact]
    public void A_size_set_in_response_to_a_change_is_applied_in_the_same_frame()
    {
        using var app = TestApp.Start();
        var canvas = Elements.Canvas();
        var first = Elements.Box("First", canvas, 0, 0, 10, 10);
        var second = Elements.Box("Second", canvas, 0, 0, 10, 10);
        var third = Elements.Box("Third", canvas, 0, 0, 10, 10);
        app.Frames();
        var changes = 0;
        // One change runs down the chain, 20 to 40 to 80, and Third must report it once and not
        // for each step.
        first.Rect.Changed.Subscribe(_ => second.Rect.SetSize(first.Rect.Area.Size * 2));
        second.Rect.Changed.Subscribe(_ => third.Rect.SetSize(second.Rect.Area.Size * 2));
        third.Rect.Changed.Subscribe(_ => changes++);

        first.Rect.SetSize(new(20, 20));
        app.Frames();
        Assert.Equal((new Vector2(80, 80), 1), (third.Rect.Area.Size, changes));

        // Two that never agree do not hang the frame.
        third.Rect.Changed.Subscribe(_ => first.Rect.SetSize(first.Rect.Area.Size + Vector2.One));
        first.Rect.SetSize(new(30, 30));
        // There is nothing to compare: the three now push each other on without end, and the test
        // passes if Frames returns.
        app.Frames(2);
    }

    [Theory]
    [InlineData(2, false, 100, 50)]
    [InlineData(2, true, 200, 100)]
    [InlineData(0.5f, false, 50, 100)]
    public void A_kept_aspect_fits_or_covers_the_parent(float ratio, bool cover, float width, float height)
    {
        using var app = TestApp.Start();
        var parent = Elements.Box("Parent", Elements.Canvas(), 0, 0, 10, 10);
        var aspect = new SceneObject("Child", parent).Add<KeepAspect>();
        aspect.Ratio = ratio;
        aspect.Cover = cover;
        parent.Rect.SetSize(new(100, 100));
        app.Frames();
        Assert.Equal(new Vector2(width, height), aspect.Owner.Rect.Area.Size);
    }

    [Fact]
    public void A_kept_aspect_follows_a_parent_that_a_subscriber_resizes()
    {
        using var app = TestApp.Start();
        var canvas = Elements.Canvas();
        var screen = Elements.Box("Screen", canvas, 0, 0, 10, 10);
        var free = Elements.Box("Free", canvas, 0, 0, 200, 100);
        var photo = new SceneObject("Photo", free);
        // Photo is stretched over Free. A square fits into 200 x 100 and 120 x 100 alike as 100 x
        // 100, but a width kept as 100 less than the parent's would end up as 20.
        photo.Rect.AnchorMin = Vector2.Zero;
        photo.Rect.AnchorMax = Vector2.One;
        screen.Rect.Changed.Subscribe(_ => free.Rect.SetSize(new(120, 100)));
        photo.Add<KeepAspect>();
        app.Frames();
        Assert.Equal(new Vector2(100, 100), photo.Rect.Area.Size);
    }

    [Fact]
    public void An_interface_at_rest_allocates_nothing()
    {
        using var app = TestApp.Start();
        var canvas = Elements.Canvas();
        for (var i = 0; i < 100; i++)
            Elements.Target("Element", canvas, i, i, 20, 20).Add<LinearLayout>();
        // Lets first-time work finish, so that only a pass with nothing to do is measured.
        app.Frames(200);
        Assert.Equal(0, Allocations.Of(App.Ui.Layout.Run));
    }

    /// <summary>
    /// Area is relative to the element's own position, hence the sum. Two digits keep 8.75 and drop
    /// float noise; the invariant culture keeps the decimal point.
    /// </summary>
    private static string Corners(SceneObject child)
    {
        var corner = child.Rect.LocalPosition + child.Rect.Area.Min;
        var size = child.Rect.Area.Size;
        return string.Join(
            ' ',
            new[] { corner.X, corner.Y, size.X, size.Y }.Select(static value => MathF.Round(value, 2).ToString(CultureInfo.InvariantCulture))
        );
    }
}
