/*
 * Checks how anchors, pivot, position and size delta place a rectangle in its parent, and how
 * canvas units relate to the screen. Tests build a canvas with Elements, put a box of known size
 * in it and compare the resulting area with numbers worked out by hand, with y pointing up. The
 * later tests cover which changes are notified, the way from screen points to elements and back,
 * and the canvas size for windows of different shapes.
 */
using System.Globalization;

public class AnchoredRectTests
{
    /// <summary>
    /// Size delta is added to the span of the anchors, and position moves the pivot away from its
    /// place between them. In the fifth row the width is 200 - 16 = 184 and the height 0 + 30. The
    /// pivot at the top middle lies at (100, 100 - 8), so the lower left corner is (100 - 92, 92 -
    /// 30) = (8, 62).
    /// </summary>
    [Theory]
    //            anchors     pivot      position   size delta     area in the 200 x 100 parent
    [InlineData("0 0 0 0", "0 0", "10 20", "30 40", "10 20 30 40")]
    [InlineData("1 1 1 1", "1 1", "-10 -20", "30 40", "160 40 30 40")]
    [InlineData("0.5 0.5 0.5 0.5", "0.5 0.5", "0 0", "30 40", "85 30 30 40")]
    [InlineData("0 0 1 1", "0.5 0.5", "0 0", "-20 -10", "10 5 180 90")]
    [InlineData("0 1 1 1", "0.5 1", "0 -8", "-16 30", "8 62 184 30")]
    [InlineData("0.25 0 0.75 1", "0 0", "0 0", "0 0", "50 0 100 100")]
    public void Anchors_and_pivot_and_size_define_the_rect(string anchors, string pivot, string position, string size, string expected)
    {
        using var app = TestApp.Start();
        var parent = Elements.Box("Parent", Elements.Canvas(), 40, 50, 200, 100);
        var child = new SceneObject("Child", parent);
        var rect = child.Rect;
        var a = Numbers(anchors);
        var p = Numbers(pivot);
        rect.AnchorMin = new(a[0], a[1]);
        rect.AnchorMax = new(a[2], a[3]);
        rect.Pivot = new(p[0], p[1]);
        rect.Position = new Vector2(Numbers(position));
        rect.SizeDelta = new Vector2(Numbers(size));

        var e = Numbers(expected);
        // Going through world space takes the parent's own place at 40, 50 out of the result.
        var toParent = child.LocalToWorld * parent.WorldToLocal;
        Assert.Equal(new Vector3(e[0], e[1], 0), Vector3.Transform(new Vector3(rect.Area.Min, 0), toParent));
        Assert.Equal(new Vector3(e[0] + e[2], e[1] + e[3], 0), Vector3.Transform(new Vector3(rect.Area.Max, 0), toParent));

        // The offsets are another way to say the same.
        var offsetMin = rect.OffsetMin;
        var offsetMax = rect.OffsetMax;
        // Other values in between force the restored offsets to bring position and size delta back
        // by calculation.
        rect.OffsetMin = new(1, 2);
        rect.OffsetMax = new(3, 4);
        rect.OffsetMin = offsetMin;
        rect.OffsetMax = offsetMax;
        Assert.Equal((new Vector2(Numbers(position)), new Vector2(Numbers(size))), (rect.Position, rect.SizeDelta));
    }

    /// <summary>
    /// The width is limited to 375, but at 450 the strip of 75 beside the panel is small enough to
    /// be filled. At 700 the rest of 325 stays free. With the pivot in the middle the panel is not
    /// at an edge, so the limit holds at 450 too.
    /// </summary>
    [Theory]
    [InlineData(300, 1, 300)]
    [InlineData(450, 1, 450)]
    [InlineData(700, 1, 375)]
    [InlineData(450, 0.5f, 375)]
    public void A_panel_at_the_edge_fills_a_small_rest_beside_it(float parentWidth, float pivot, float expected)
    {
        using var app = TestApp.Start();
        var panel = new SceneObject("Panel", Elements.Box("Parent", Elements.Canvas(), 0, 0, parentWidth, 100)).Rect;
        panel.AnchorMax = new(1, 0);
        panel.AnchorMin = default;
        panel.Pivot = new(pivot, 0);
        panel.SizeDelta = default;
        panel.MaxWidth = 375;
        Assert.Equal(expected, panel.Area.Width);
    }

    /// <summary>
    /// The expected values are the middle of such a panel. At 600 the rest of 225 still counts as
    /// small, so the panel fills the parent and its middle is 300. At 1000 it is 1000 - 375 / 2 =
    /// 812.5.
    /// </summary>
    [Theory]
    [InlineData(375, 187.5f)]
    [InlineData(600, 300)]
    [InlineData(1000, 812.5f)]
    public void What_stands_in_a_column_is_in_the_middle_of_a_panel_at_the_right_edge(float parentWidth, float expected)
    {
        using var app = TestApp.Start();
        var parent = Elements.Box("Parent", Elements.Canvas(), 0, 0, parentWidth, 100);
        var button = new SceneObject("Button", parent).Rect;
        button.AnchorMin = button.AnchorMax = new(1, 0);
        button.Column = 375;
        Assert.Equal(expected, button.LocalPosition.X - parent.Rect.Area.X);
    }

    [Fact]
    public void A_new_parent_size_moves_and_notifies_only_children_anchored_to_the_moved_edge()
    {
        using var app = TestApp.Start();
        var panel = Elements.Box("Panel", Elements.Canvas(), 0, 0, 100, 100);
        var still = Elements.Box("Still", panel, 5, 5, 10, 10);
        var hanging = Elements.Box("Hanging", still, 0, 0, 10, 10);
        var right = new SceneObject("Right", panel);
        right.Rect.AnchorMin = new(1, 0);
        right.Rect.AnchorMax = new(1, 0);
        // Lets the changes from building the elements pass before anyone subscribes.
        app.Frames();
        var events = new List<string>();
        foreach (var element in new[] { still, hanging, right })
            element.Rect.Changed.Subscribe(_ => events.Add(element.Name));

        app.Frames(2);
        Assert.Empty(events);
        panel.Rect.SetSize(new(300, 100));
        // The position is right at once, while the notification is only expected after the next
        // frames, and just once.
        Assert.Equal(300, right.Position.X - panel.Position.X);
        app.Frames(2);
        Assert.Equal(["Right"], events);

        // Moving it in the world also changes its position between the anchors.
        right.Position += new Vector3(7, 0, 0);
        Assert.Equal(7, right.Rect.Position.X);
    }

    [Fact]
    public void Screen_points_map_to_turned_and_scaled_elements_and_back()
    {
        using var app = TestApp.Start();
        var canvas = Elements.Canvas();
        canvas.Require<Canvas>().ReferenceSize = new(270, 480); // half the screen of 540 x 960
        app.Frames();
        var box = Elements.Box("Box", canvas, 100, 100, 20, 20);
        Assert.Equal(new Rect(200, 200, 40, 40), box.Rect.OnScreen());

        box.LocalAngles = new(0, 0, 90);
        box.LocalScale = new(2, 2, 1);
        // The canvas scale is 2 and the box turns around its lower left corner. The local point
        // (10, 10) turns to (-10, 10), doubles to (-20, 20), lands at (80, 120) on the canvas and
        // so at (160, 240) on the screen.
        var point = box.Rect.FromScreen(new(160, 240));
        Assert.Equal(new(10, 10), new Vector2(MathF.Round(point.X, 3), MathF.Round(point.Y, 3)));
        Assert.True(Vector2.Distance(new(160, 240), box.Rect.ToScreen(point)) < 0.01f);
    }

    /// <summary>
    /// Normally the scale is the largest at which 375 x 667 fits: 1280 x 800 gives 800 / 667 = 1.2
    /// and a width of 1067. Near a square it is lowered to show more units, but not below the
    /// display scale: 1000 x 1000 goes from 1.5 to 1, and 1400 x 1400 at a display scale of 2 from
    /// 2.1 to 2. At 500 x 500 the fitting scale is 0.75 already, so it stays.
    /// </summary>
    [Theory]
    //          window      units of a canvas for 375 x 667
    [InlineData(540, 960, 375, 667)]
    [InlineData(400, 960, 375, 900)]
    [InlineData(1280, 800, 1067, 667)]
    [InlineData(2560, 1080, 1581, 667)]
    [InlineData(1000, 1000, 1000, 1000)]
    [InlineData(1100, 1000, 1001, 910)]
    [InlineData(900, 1000, 810, 900)]
    [InlineData(700, 700, 700, 700)]
    [InlineData(500, 500, 667, 667)]
    [InlineData(1400, 1400, 700, 700, 2)]
    public void A_nearly_square_window_shows_more_as_long_as_that_can_be_read(
        int width,
        int height,
        float expectedWidth,
        float expectedHeight,
        float displayScale = 1
    )
    {
        using var app = TestApp.Start(new AppOptions { AspectRatios = (9 / 16f, 12 / 5f) });
        App.Screen.DisplayScale = displayScale;
        app.Resize(width, height);
        var canvas = Elements.Canvas();
        canvas.Require<Canvas>().ReferenceSize = new(375, 667);
        app.Frames();
        var size = canvas.Rect.Area.Size;
        Assert.Equal((expectedWidth, expectedHeight), (MathF.Round(size.X), MathF.Round(size.Y)));
    }

    /// <summary>
    /// The invariant culture keeps "0.5" readable on machines with a decimal comma. Numbers must be
    /// parted by exactly one space, as an empty piece cannot be parsed.
    /// </summary>
    private static float[] Numbers(string text) => [.. text.Split(' ').Select(static number => float.Parse(number, CultureInfo.InvariantCulture))];
}
