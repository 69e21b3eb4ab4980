/// <summary>
/// Drives a ScrollView in a running test app with simulated pointer and wheel input, and checks
/// where its content comes to rest. Each test starts its own app, builds a window 300 units high
/// with List, and reads the distance from the top through Scrolled. Input handed to App.Input needs
/// app.Frames or app.Seconds before its effect is checked. Fraction and the bar's value run against
/// Scrolled: 1 is the top, 0 the end.
/// </summary>
public class ScrollTests
{
    [Fact]
    public void A_drag_that_the_list_takes_moves_it_and_cancels_the_buttons_click()
    {
        using var app = TestApp.Start();
        var view = List(Elements.Canvas(), height: 1000);
        var clicks = 0;
        // Content y counts up from the bottom, so 900 to 1000 is the topmost strip, seen in the
        // window at 200 to 300. The drag from y 250 therefore starts on the button.
        Elements.Target("Button", view.Content, 0, 900, 200, 100).Add<Button>().Clicked.Subscribe(_ => clicks++);
        app.Frames();
        Assert.Equal(1, view.Fraction.Y);

        app.Tap("Button");
        Assert.Equal(1, clicks);
        app.Drag(new(100, 250), new(100, 290), seconds: 0.5f);
        Assert.Equal(1, clicks);
        Assert.InRange(Scrolled(view), 25, 45);
    }

    [Fact]
    public void A_released_list_keeps_moving_and_a_touch_stops_it_without_a_click()
    {
        using var app = TestApp.Start();
        var view = List(Elements.Canvas(), height: 5000);
        var clicks = Elements.Count(Elements.Target("Button", view.Content, 0, 0, 200, 5000), PointerAction.Click);
        app.Frames();

        app.Drag(new(100, 100), new(100, 250), seconds: 0.1f);
        var released = Scrolled(view);
        // 150 units in 0.1 seconds are 1500 per second, give or take a fifth.
        Assert.InRange(view.Velocity.Y, 1200, 1800);
        app.Seconds(0.3f);
        var flying = Scrolled(view);
        // At an unchanged 1500 per second the list would cover 450 units here; 200 leaves room for
        // it to slow down.
        Assert.True(flying > released + 200);

        app.Tap(new Vector2(100, 100));
        var held = Scrolled(view);
        app.Seconds(0.5f);
        Assert.Equal((held, 0, Vector2.Zero), (Scrolled(view), clicks(), view.Velocity));

        // A finger that rests before it leaves throws nothing.
        App.Input.PointerDown(0, new(100, 100));
        app.Frames();
        App.Input.PointerMove(0, new(100, 200));
        app.Seconds(0.3f);
        App.Input.PointerUp(0, new(100, 200));
        app.Frames(2);
        Assert.Equal(Vector2.Zero, view.Velocity);
    }

    /// <summary>On a slow machine a flick may begin and end between two frames.</summary>
    [Fact]
    public void A_flick_within_one_frame_moves_the_list()
    {
        using var app = TestApp.Start();
        var view = List(Elements.Canvas(), height: 5000);
        app.Frames();
        // All three events come before the next frame, so the list has to find the movement of 120
        // without a frame in which the pointer was held.
        App.Input.PointerDown(Input.Mouse, new(100, 100));
        App.Input.PointerMove(Input.Mouse, new(100, 220));
        App.Input.PointerUp(Input.Mouse, new(100, 220));
        app.Frames(2);
        Assert.InRange(Scrolled(view), 100, 200);
    }

    /// <summary>
    /// The finger goes 190 units down while the list is at its top. Free follows nearly all the
    /// way, Elastic gives way by less, and Clamped stays put.
    /// </summary>
    [Theory]
    [InlineData(ScrollEdge.Elastic, 20, 120)]
    [InlineData(ScrollEdge.Clamped, 0, 0)]
    [InlineData(ScrollEdge.Free, 150, 200)]
    public void A_list_can_be_dragged_beyond_its_end_as_its_edge_mode_says(ScrollEdge edge, float least, float most)
    {
        using var app = TestApp.Start();
        var view = List(Elements.Canvas(), height: 1000);
        view.Edge = edge;
        app.Frames();
        App.Input.PointerDown(0, new(100, 250));
        app.Frames();
        App.Input.PointerMove(0, new(100, 240));
        app.Frames();
        App.Input.PointerMove(0, new(100, 60));
        app.Seconds(0.3f);
        Assert.InRange(-Scrolled(view), least, most);

        App.Input.PointerUp(0, new(100, 60));
        app.Seconds(1);
        // One second after the release Elastic must be back within its bounds, while Free stays
        // where it was left.
        Assert.Equal(edge == ScrollEdge.Free, Scrolled(view) < 0);
    }

    [Fact]
    public void Nested_lists_each_take_the_drags_in_their_own_direction()
    {
        using var app = TestApp.Start();
        var outer = List(Elements.Canvas(), height: 1000);
        // The strip covers the top 300 units of the outer content and so fills the window. Its own
        // content is 600 units wider than it is, so a drag of 100 is about 0.17 of Fraction.X.
        var strip = Elements.Target("Strip", outer.Content, 0, 700, 200, 300).Add<ScrollView>();
        strip.Horizontal = true;
        strip.Vertical = false;
        strip.Content = Elements.Box("Inside", strip.Owner, 0, 0, 800, 300);
        app.Frames();

        app.Drag(new(150, 100), new(50, 105), seconds: 0.5f);
        Assert.True(strip.Fraction.X > 0.1f && Scrolled(outer) == 0);
        var sideways = strip.Fraction.X;
        // The strip may still glide after the release, so its position is read again once it
        // rests.
        app.Seconds(2);
        sideways = strip.Fraction.X;
        app.Drag(new(100, 100), new(105, 200), seconds: 0.5f);
        Assert.True(strip.Fraction.X == sideways && Scrolled(outer) > 50);

        // Of two lists that scroll in the same direction, the inner one moves.
        var inner = List(outer.Content, height: 900);
        // The inner list lies in the lowest 300 units of the outer content, so the outer one must
        // be at its end for the drag to hit it.
        outer.Fraction = new(0, 0);
        var before = Scrolled(outer);
        app.Drag(new(100, 100), new(100, 200), seconds: 0.5f);
        Assert.True(Scrolled(inner) > 50 && Scrolled(outer) == before);
    }

    [Fact]
    public void The_wheel_and_the_bar_move_the_list_and_the_bar_shows_it()
    {
        using var app = TestApp.Start();
        var canvas = Elements.Canvas();
        var view = List(canvas, height: 1200);
        var bar = Elements.Target("Bar", canvas, 250, 0, 10, 300).Add<ScrollBar>();
        bar.Handle = Elements.Target("Handle", bar.Owner, 0, 0, 10, 50);
        view.VerticalBar = bar;
        app.Frames();
        // The window shows 300 of 1200 units, so the handle takes a quarter of the bar's 300, in
        // place of the 50 it was made with.
        Assert.Equal((1, 75), (bar.Value, bar.Handle.Rect.Area.Height));

        App.Input.Wheel(new(100, 100), new(0, -2));
        app.Seconds(0.5f);
        Assert.Equal(2 * ScrollView.UnitsPerNotch, Scrolled(view), 0.5f);

        app.Drag(new(255, 250), new(255, 0));
        Assert.Equal((0, 900), (bar.Value, Scrolled(view)));
        // No frame runs before the check, so setting the value must move the list at once, to half
        // of 1200 - 300.
        bar.Value = 0.5f;
        Assert.Equal(450, Scrolled(view));
    }

    [Fact]
    public void A_list_that_gets_its_old_size_back_after_it_was_switched_off_shows_no_bar_without_need()
    {
        using var app = TestApp.Start();
        var canvas = Elements.Canvas();
        var view = List(canvas, height: 200);
        var bar = Elements.Target("Bar", canvas, 250, 0, 10, 300).Add<ScrollBar>();
        bar.Handle = Elements.Target("Handle", bar.Owner, 0, 0, 10, 50);
        view.VerticalBar = bar;
        app.Frames();
        var size = view.Owner.Rect.SizeDelta;

        view.Owner.Active = false;
        view.Owner.Rect.SizeDelta = size with { Y = 20 };
        app.Frames();
        view.Owner.Active = true;
        Assert.True(bar.Handle.Active);
        // The size is again the one of the last frame before the switch-off, so comparing those
        // two shows no change. The handle, needed while 200 units of content had only 20 to show
        // in, must go all the same.
        view.Owner.Rect.SizeDelta = size;
        app.Frames();
        Assert.False(bar.Handle.Active);
    }

    [Theory]
    [InlineData(1000, 60)]
    [InlineData(200, 0)]
    public void Between_its_rows_the_wheel_moves_a_list_that_has_more_to_show(float height, float expected)
    {
        using var app = TestApp.Start();
        var view = List(Elements.Canvas(), height);
        // The list's own area no longer takes hits, so the pointer meets a gap. The wheel must
        // still reach the list, or go to the world's gesture if there is nothing to scroll.
        view.Owner.Require<HitArea>().HitTarget = false;
        var zoom = new SceneObject("World").Add<TransformGesture>();
        var zooms = 0;
        zoom.Moved.Subscribe(_ => zooms++);
        app.Frames();
        App.Input.Wheel(new(100, 100), new(0, -1));
        app.Seconds(0.5f);
        Assert.Equal((expected, expected == 0 ? 1 : 0), (MathF.Round(Scrolled(view)), zooms));
    }

    [Fact]
    public void Shrinking_content_is_scrolled_back_into_view()
    {
        using var app = TestApp.Start();
        var view = List(Elements.Canvas(), height: 1000);
        view.Fraction = new(0, 0);
        Assert.Equal(700, Scrolled(view));
        // The end moves from 1000 - 300 = 700 to 400 - 300 = 100, which leaves the list 600 too
        // far.
        view.Content.Rect.SizeDelta = new(0, 400);
        app.Seconds(1);
        Assert.Equal(100, Scrolled(view));
    }

    /// <summary>A window of 200 x 300 in the lower left corner.</summary>
    private static ScrollView List(SceneObject parent, float height)
    {
        var view = Elements.Target("List", parent, 0, 0, 200, 300).Add<ScrollView>();
        view.Owner.Add<Mask>();
        var content = new SceneObject("Content", view.Owner);
        // With anchors and pivot at the top edge, Position.Y is 0 at the start and height - 300 at
        // the end. A width delta of 0 keeps the content as wide as the window.
        content.Rect.AnchorMin = new(0, 1);
        content.Rect.AnchorMax = Vector2.One;
        content.Rect.Pivot = new(0.5f, 1);
        content.Rect.SizeDelta = new(0, height);
        view.Content = content;
        return view;
    }

    private static float Scrolled(ScrollView view) => view.Content.Rect.Position.Y;
}
