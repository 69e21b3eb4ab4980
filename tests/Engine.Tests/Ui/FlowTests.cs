/// <summary>
/// Checks how elements are laid out by their styles and how style sheets are read and combined.
/// Root makes a box of 200 x 100 with a parsed sheet, Part adds elements whose name is also their
/// style class, and Place writes the result as text. Layout happens in frames, so tests change
/// styles, run app.Frames and then read Element.Place, which counts from the upper left with y
/// going down. Resolved styles can be read without a frame in between.
/// </summary>
public class FlowTests
{
    /// <summary>
    /// In a row the three widths leave 100 of 200 free. Aligned to the end, the first begins at
    /// 100; with the space between, two gaps of 50 put the second at 20 + 50 = 70. Padding of 140
    /// on the right leaves 60, so the third no longer fits after 20 + 30 and wraps to y = 20, below
    /// the highest of the first line.
    /// </summary>
    [Theory]
    // Three elements of 20 x 10, 30 x 20 and 50 x 30 in a root of 200 x 100: x y width height from the upper left.
    [InlineData("", "0 0 20 10 | 0 10 30 20 | 0 30 50 30")]
    [InlineData("row: true", "0 0 20 10 | 20 0 30 20 | 50 0 50 30")]
    [InlineData("row: true; along: end; across: center", "100 45 20 10 | 120 40 30 20 | 150 35 50 30")]
    [InlineData("row: true; along: between; across: end", "0 90 20 10 | 70 80 30 20 | 150 70 50 30")]
    [InlineData("padding: 1 2 3 4", "1 2 20 10 | 1 12 30 20 | 1 32 50 30")]
    [InlineData("row: true; wrap: true; padding: 0 0 140 0", "0 0 20 10 | 20 0 30 20 | 0 20 50 30")]
    [InlineData("along: center; across: center", "90 20 20 10 | 85 30 30 20 | 75 50 50 30")]
    public void Elements_flow_as_their_style_says(string style, string expected)
    {
        using var app = TestApp.Start();
        // The object is called Root, so the #Root rule applies the tried style to the container
        // itself.
        var root = Root(".First { width: 20; height: 10 } .Second { width: 30; height: 20 } .Third { width: 50; height: 30 } #Root { " + style + "}");
        var parts = new[] { "First", "Second", "Third" }.Select(name => Part(root, name)).ToArray();
        // Two more parts, one inactive and one not displayed, must take no room. Otherwise they
        // would shift the others wherever free space is shared out or the end is used.
        Part(root, "Third").Owner.Active = false;
        Part(root, "Third").Style.Displayed = false;
        app.Frames();
        Assert.Equal(expected, string.Join(" | ", parts.Select(Place)));

        // The rectangle stands where the flow says.
        var corner = root.Owner.Rect.OnScreen();
        var third = parts[2].Owner.Rect.OnScreen();
        // Rectangles on the screen count upwards, places downwards, so the upper edge of the part
        // is that of the root minus its y.
        Assert.Equal((corner.X + parts[2].Place.X, corner.Max.Y - parts[2].Place.Y), (third.X, third.Max.Y));
    }

    /// <summary>
    /// A margin reads left, top, right, bottom: the width is 200 - 5 - 7 = 188, and the other
    /// element begins at 6 + 10 + 8 = 24. Floating elements take no room among the others; left 10
    /// and right 20 leave a width of 170, and bottom 5 with height 30 gives y = 100 - 35 = 65.
    /// Translate does not change the place. An invisible element keeps its room, one that is not
    /// displayed does not.
    /// </summary>
    [Theory]
    [InlineData("grow: 1", "0 0 200 80 | 0 80 200 20")]
    [InlineData("height: 50%; width: 25%", "0 0 50 50 | 0 50 200 20")]
    [InlineData("margin: 5 6 7 8; height: 10", "5 6 188 10 | 0 24 200 20")]
    [InlineData("floating: true; left: 10; right: 20; bottom: 5; height: 30", "10 65 170 30 | 0 0 200 20")]
    [InlineData("floating: true; right: 10%; top: 4; width: 30; height: 30", "150 4 30 30 | 0 0 200 20")]
    [InlineData("translate: 5 6; height: 10", "0 0 200 10 | 0 10 200 20")]
    [InlineData("displayed: false", "0 0 0 0 | 0 0 200 20")]
    [InlineData("visible: false; height: 10", "0 0 200 10 | 0 10 200 20")]
    public void An_elements_own_style_sets_its_place_among_others(string style, string expected)
    {
        using var app = TestApp.Start();
        var root = Root(".Tried { " + style + " } .Other { height: 20 }");
        var parts = new[] { Part(root, "Tried"), Part(root, "Other") };
        app.Frames();
        Assert.Equal(expected, string.Join(" | ", parts.Select(Place)));
    }

    [Fact]
    public void An_element_that_is_displayed_again_gets_its_room_back()
    {
        using var app = TestApp.Start();
        var root = Root(".Line { height: 20 }");
        var first = Part(root, "Line");
        var second = Part(root, "Line");
        first.Style.Displayed = false;
        // This frame has to lay the elements out without the first one, or there would be no room
        // to get back.
        app.Frames();
        // Null takes the element's own setting away, so the sheets and defaults decide again.
        first.Style.Displayed = null;
        app.Frames();
        Assert.Equal(20, second.Place.Y);
    }

    [Fact]
    public void A_text_in_an_element_that_is_not_displayed_is_not_seen()
    {
        using var app = TestApp.Start();
        var line = Part(Root(".Words { width: 50; height: 20 }"), "Line");
        new SceneObject("Words", line.Owner).Add<LabelElement>().Text = "Hello";
        app.Frames();
        // Seen first, so that the check below cannot pass merely because the text never showed.
        Assert.True(AppDriver.Shows("Words"));
        // Only the parent is switched off; the label's own style stays as it is.
        line.Style.Displayed = false;
        app.Frames();
        Assert.False(AppDriver.Shows("Words"));
    }

    [Fact]
    public void Nearer_style_sheets_win_then_more_specific_rules_and_code_wins_over_all()
    {
        using var app = TestApp.Start();
        // LabelElement.Name names a type and a class and so beats the later .Name with its 99. In
        // the same way .Panel .Name wins with an opacity of 0.7. Element also matches the label,
        // as a rule for a type holds for derived types, and a single margin value fills the four
        // sides.
        var root = Root(
            """
            /* the first { is no rule */
            LabelElement.Name, .Other { font-size: 11; text-color: #FF0000 }
            .Name { font-size: 99; opacity: 0.5; }
            .Panel .Name { radius: 1 2 3 4; opacity: 0.7 }
            Element { margin: 3 }
            """
        );
        var panel = Part(root, "Panel");
        var label = new SceneObject("Words", panel.Owner).Add<LabelElement>();
        label.SetClass("Name", true);
        var style = label.Resolved;
        Assert.Equal(
            (11f, new Color(1, 0, 0), 0.7f, new Vector4(1, 2, 3, 4), new Vector4(3)),
            (style.FontSize!.Value, style.TextColor!.Value, style.Opacity!.Value, style.Radius!.Value, style.Margin!.Value)
        );

        // Without the class on the panel, the rule .Panel .Name no longer matches: the opacity
        // falls back to that of .Name, and no other rule gives a radius.
        panel.SetClass("Panel", false);
        Assert.Equal((0.5f, Vector4.Zero), (label.Resolved.Opacity!.Value, label.Resolved.Radius!.Value));
        // The sheet of the panel is nearer to the label than that of the root, so its plain .Name
        // beats the more specific rule further up.
        panel.Sheets = [Sheet(".Name { font-size: 20 }")];
        Assert.Equal(20, label.Resolved.FontSize);
        label.Style.FontSize = 30;
        Assert.Equal(30, label.Resolved.FontSize);

        // Text styles are inherited, others are not.
        var below = new SceneObject("Below", label.Owner).Add<Element>();
        Assert.Equal((30, 1), (below.Resolved.FontSize, below.Resolved.Opacity));
        // The value is changed above after it was already read below, so a remembered result has
        // to be dropped.
        label.Style.FontSize = 40;
        Assert.Equal(40, below.Resolved.FontSize);
    }

    [Fact]
    public void A_fault_in_a_style_sheet_is_reported_with_its_line_and_affects_nothing_else()
    {
        using var app = TestApp.Start();
        var faults = new List<string>();
        var sheet = new StyleSheetReader(
            "/* one\n two */ .A { colour: red;\n width: wide; height: 7 }\n} .B { width: 5%; }\n. { }",
            "Sheet",
            fault => faults.Add(fault.ToString())
        ).Read();
        Assert.Equal(
            [
                "Sheet(2): A style has no 'colour'.",
                "Sheet(3): 'wide' is no value for 'width'.",
                "Sheet(4): '}' belongs to no rule.",
                "Sheet(5): '.' selects nothing.",
            ],
            faults
        );
        var root = Root("");
        root.Sheets = [sheet];
        var a = Part(root, "A");
        app.Frames();
        // The height stands in the same rule as two faulty entries and still applies.
        Assert.Equal(7, a.Place.Height);
    }

    [Fact]
    public void A_row_takes_missing_space_from_its_largest_parts()
    {
        using var app = TestApp.Start();
        // The parts want 50 + 40 + 300 = 390 of 200. The missing 190 are taken from the text
        // alone, which keeps 110 and begins at 50 + 40 = 90.
        var root = Root("#Root { row: true } .Fixed { width: 50 } .Inner { width: 40 } .Long { width: 300 }");
        Part(root, "Fixed");
        Part(Part(root, "Name"), "Inner");
        var text = Part(root, "Text");
        Part(text, "Long");
        app.Frames();
        Assert.Equal("90 0 110 100", Place(text));
    }

    [Fact]
    public void Text_wraps_to_the_available_width_and_its_container_grows()
    {
        // The fonts are needed here because the result depends on measured text.
        using var app = TestApp.Start(new AppOptions { AssetRoots = [TestFonts.Root] });
        var root = Root(".Comment { row: true; across: end } .Face { width: 28; height: 28 } .Bubble { padding: 12 8 12 8 }");
        var comment = Part(root, "Comment");
        Part(comment, "Face");
        var bubble = Part(comment, "Bubble");
        var words = new SceneObject("Words", bubble.Owner).Add<LabelElement>();
        words.Text = "short";
        app.Frames();
        // The height of one line is measured and serves as the unit below, so the checks do not
        // depend on the exact size of the font.
        var line = words.Place.Height;
        // The bubble is only as wide as its short text needs. Its height is the line and 8 of
        // padding above and below.
        Assert.True(bubble.Place.Width < 80 && comment.Place.Height == line + 16);

        words.Text = "long enough to need several lines in this narrow place";
        app.Frames();
        // The face takes 28 of 200, which leaves at most 172 for the bubble.
        Assert.InRange(bubble.Place.Width, 140, 172);
        Assert.True(words.Place.Height > 2 * line);
        // Aligned to the end across the row, the face stays at the bottom while the comment grows.
        Assert.Equal((words.Place.Height + 16, comment.Place.Height - 28), (comment.Place.Height, comment.First<Element>("Face")!.Place.Y));

        words.Style.MaxTextHeight = 2.5f * line;
        app.Frames();
        // Only whole lines are shown, so a limit of 2.5 lines gives two.
        Assert.Equal(2 * line, words.Place.Height, 0.5f);
    }

    [Fact]
    public void A_scrolling_element_follows_the_finger_and_keeps_its_place_when_it_changes_size()
    {
        using var app = TestApp.Start();
        var root = Root(".Bar { height: 20 } .Entry { height: 30 }");
        var scroll = new SceneObject("Scroll", root.Owner).Add<ScrollElement>();
        var bar = Part(root, "Bar");
        // The new name is set after Part has set the class, so the entries can be told apart and
        // still match .Entry.
        for (var i = 0; i < 10; i++)
            Part(scroll.Content, "Entry").Name = $"Entry{i}";
        app.Frames();
        // The bar leaves 80 of 100 for the view. Ten entries of 30 make 300, so 300 - 80 = 220 can
        // be scrolled.
        Assert.Equal((80, 300, new Vector2(0, 220)), (scroll.Place.Height, scroll.Content.Place.Height, scroll.Range));

        app.Drag(new(100, 60), new(100, 100), seconds: 0.5f);
        Assert.InRange(scroll.Offset.Y, 20, 45);
        scroll.Offset = new(0, 100);
        bar.Style.Height = 40;
        app.Frames();
        // The larger bar shrinks the view to 60, but the offset stays where it was set.
        Assert.Equal((60, 100), (scroll.Place.Height, scroll.Offset.Y));

        // What is scrolled away takes no touches.
        var hits = new List<SceneObject>();
        // The point is 1 below the upper edge, so 101 in the content, which is in the fourth
        // entry, from 90 to 120.
        App.Ui.Hit(new(100, 99), hits);
        Assert.Equal("Entry3", hits[0].Name);
        hits.Clear();
        // By its position Entry2 reaches this point, 30 above the box, but the view cuts it off
        // there.
        App.Ui.Hit(new(100, 130), hits);
        Assert.Empty(hits);
    }

    [Fact]
    public void Elements_are_found_by_type_name_and_class()
    {
        using var app = TestApp.Start();
        var root = Root("");
        var panel = Part(root, "Panel");
        var label = new SceneObject("Words", panel.Owner).Add<LabelElement>();
        // The text holds several classes, divided by a space, and each can be searched for on its
        // own.
        label.ClassList = "Hidden Big";
        Part(panel, "Hidden");
        Assert.Equal((label, label), (root.First<LabelElement>(), root.First<Element>("Words", "Big")));
        Assert.Equal(["Words", "Hidden"], root.All<Element>(styleClass: "Hidden").Select(element => element.Name));
        // The search covers only what is below an element, so the panel does not find itself.
        Assert.Null(panel.First<Element>("Panel"));
    }

    [Fact]
    public void Only_elements_affected_by_a_change_are_laid_out_again()
    {
        using var app = TestApp.Start();
        var root = Root(".Column { width: 50 }");
        root.Style.Row = true;
        var columns = new[] { Part(root, "Column"), Part(root, "Column") };
        var events = new List<string>();
        foreach (var (index, column) in columns.Index())
            for (var i = 0; i < 3; i++)
            {
                var entry = Part(column, "Entry");
                entry.Style.Height = 10;
                // A change of an entry's rectangle is noted as column and row, so the list tells
                // exactly which were laid out.
                entry.Owner.Rect.Changed.Subscribe(_ => events.Add($"{index}.{entry.Owner.SiblingIndex}"));
            }
        app.Frames();
        // What was noted up to the first layout does not count.
        events.Clear();
        columns[0].Owner.Children[1].Require<Element>().Style.Height = 20;
        app.Frames();
        // The middle entry gets higher and the one below it moves down. The entry above and the
        // other column keep their rectangles and report nothing.
        Assert.Equal(["0.1", "0.2"], events);
    }

    /// <summary>Fills a box of 200 x 100 in the lower left corner.</summary>
    private static Element Root(string sheet)
    {
        var root = new SceneObject("Root", Elements.Box("Box", Elements.Canvas(), 0, 0, 200, 100)).Add<Element>();
        root.Sheets = [Sheet(sheet)];
        return root;
    }

    /// <summary>
    /// A fault in a sheet fails the test at once, so a mistyped style cannot pass for one without
    /// effect.
    /// </summary>
    private static StyleSheet Sheet(string text) => new StyleSheetReader(text, "Sheet", fault => Assert.Fail(fault.ToString())).Read();

    /// <summary>
    /// The name doubles as the class, so a sheet can address the part with a dot and a search can
    /// find it by name.
    /// </summary>
    private static Element Part(Element parent, string name)
    {
        var part = new SceneObject(name, parent.Owner).Add<Element>();
        part.SetClass(name, true);
        return part;
    }

    /// <summary>
    /// Rounding to two places keeps small errors of the float arithmetic out of the compared text.
    /// </summary>
    private static string Place(Element element) =>
        string.Join(
            ' ',
            new[] { element.Place.X, element.Place.Y, element.Place.Width, element.Place.Height }.Select(value => MathF.Round(value, 2))
        );
}
