/// <summary>
/// Checks which page a pager ends on and where the pages stand after swipes, wheel notches and
/// GoTo. Each test gets its pager from the Pager method, 200 wide at the left screen edge, so
/// LeftOf gives 0 for the page in view, 200 for the next and -200 for the one before. A turn is
/// given 0.4 seconds to settle.
/// </summary>
public class PagerTests
{
    [Fact]
    public void A_swipe_turns_one_page_and_a_slow_drag_settles_on_the_nearest()
    {
        using var app = TestApp.Start();
        var pager = Pager(pages: 3, endless: false);
        var events = new List<string>();
        pager.Changed.Subscribe(page => events.Add($"to {page}"));
        pager.Arrived.Subscribe(page => events.Add($"at {page}"));

        // 40 pixels are far less than half a page, so it is the speed that turns it. The 50 pixels
        // of the slow drag below fall back to page 1, which is reported as arrived again without a
        // change.
        app.Drag(new(150, 50), new(110, 50), seconds: 0.1f);
        Assert.Equal((1, false), (pager.Page, pager.Settled));
        app.Seconds(0.4f);
        Assert.Equal((true, 0), (pager.Settled, LeftOf(pager, 1)));
        app.Drag(new(150, 50), new(100, 50), seconds: 1);
        app.Seconds(0.4f);
        Assert.Equal((1, 0), (pager.Page, LeftOf(pager, 1)));

        // There is no page 7: the two calls together give one "to 2" and one "at 2". The swipe
        // past the last page then adds only an arrival.
        pager.GoTo(7);
        pager.GoTo(2, animated: false);
        Assert.Equal((2, 0), (pager.Page, LeftOf(pager, 2)));
        app.Drag(new(150, 50), new(50, 50), seconds: 0.1f);
        app.Seconds(0.4f);
        Assert.Equal((2, 0), (pager.Page, LeftOf(pager, 2)));
        Assert.Equal(["to 1", "at 1", "at 1", "to 2", "at 2", "at 2"], events);
    }

    [Fact]
    public void The_wheel_turns_whole_pages()
    {
        using var app = TestApp.Start();
        var pager = Pager(pages: 3, endless: false);
        var seen = new List<int>();
        foreach (var notches in new[] { new Vector2(0, -1), new(1, 0), new(2, 0), new(1, 0), new(-1, 0) })
        {
            App.Input.Wheel(new(100, 50), notches);
            app.Seconds(0.4f);
            seen.Add(pager.Page);
            Assert.Equal(0, LeftOf(pager, pager.Page));
        }
        Assert.Equal([0, 1, 2, 2, 1], seen);
    }

    [Fact]
    public void An_endless_pager_goes_on_with_the_first_page_after_the_last()
    {
        using var app = TestApp.Start();
        var pager = Pager(pages: 3, endless: true);
        var seen = new List<int>();
        for (var i = 0; i < 4; i++)
        {
            app.Drag(new(100, 50), new(150, 50), seconds: 0.1f);
            app.Seconds(0.4f);
            seen.Add(pager.Page);
            Assert.Equal(0, LeftOf(pager, pager.Page));
        }
        Assert.Equal([2, 1, 0, 2], seen);

        // Half way between two pages both are there.
        App.Input.PointerDown(0, new(10, 50));
        app.Frames();
        App.Input.PointerMove(0, new(20, 50));
        app.Frames();
        // The content moves by what exceeds the threshold, here 100, so page 2 stands at 100 and
        // its predecessor at -100.
        App.Input.PointerMove(0, new(10 + Pointers.DragThreshold + 100, 50));
        app.Frames(2);
        Assert.Equal((100, -100), (LeftOf(pager, 2), LeftOf(pager, 1)));
    }

    [Fact]
    public void Pages_that_come_later_stand_on_both_sides_of_an_endless_pager()
    {
        using var app = TestApp.Start();
        var pager = Pager(pages: 0, endless: true);
        app.Frames();
        for (var i = 0; i < 4; i++)
            new SceneObject($"Page{i}", pager.Owner.Require<ScrollView>().Content);
        app.Frames();
        Assert.Equal((0, 200, -200), (LeftOf(pager, 0), LeftOf(pager, 1), LeftOf(pager, 3)));
        foreach (var page in new[] { 1, 2, 3, 0 })
        {
            pager.GoTo(page);
            app.Seconds(0.4f);
            // Adding 3 modulo 4 is one step back without a negative index: for page 0 it gives 3.
            Assert.Equal((-200, 0, 200), (LeftOf(pager, (page + 3) % 4), LeftOf(pager, page), LeftOf(pager, (page + 1) % 4)));
        }
    }

    private static float LeftOf(Pager pager, int page) => pager.Owner.Require<ScrollView>().Content.Children[page].Rect.OnScreen().X;

    /// <summary>
    /// The content hangs on the left edge over the full height. Pages get no size or place here;
    /// the pager has to set them a view's width apart.
    /// </summary>
    private static Pager Pager(int pages, bool endless)
    {
        var view = Elements.Target("Pages", Elements.Canvas(), 0, 0, 200, 100).Add<ScrollView>();
        view.Horizontal = true;
        view.Vertical = false;
        view.Content = new SceneObject("Content", view.Owner);
        view.Content.Rect.AnchorMin = Vector2.Zero;
        view.Content.Rect.AnchorMax = Vector2.UnitY;
        view.Content.Rect.Pivot = Vector2.Zero;
        for (var i = 0; i < pages; i++)
            new SceneObject($"Page{i}", view.Content);
        var pager = view.Owner.Add<Pager>();
        pager.Endless = endless;
        return pager;
    }
}
