/// <summary>
/// Brings a text field, a pager and a scrolled list into use, copies the panel that holds them, and
/// then works on the copy. The copy has to take over the typed text but not the editing, and
/// typing, paging or scrolling in it must leave the source panel as it was.
/// </summary>
public class InterfaceCopyTests
{
    [Fact]
    public void A_copy_of_an_interface_in_use_works_independently()
    {
        using var app = TestApp.Start(new AppOptions { AssetRoots = [TestFonts.Root] });
        var canvas = Elements.Canvas();
        var panel = Elements.Box("Panel", canvas, 0, 0, 200, 300);
        var field = Elements.Target("Field", panel, 0, 0, 200, 40).Add<InputField>();
        field.Label = Elements.Box("Label", field.Owner, 0, 0, 200, 40).Add<PlainText>();
        var pages = Elements.Target("Pages", panel, 0, 50, 200, 50).Add<ScrollView>();
        pages.Horizontal = true;
        pages.Vertical = false;
        pages.Content = Elements.Box("Content", pages.Owner, 0, 0, 10, 50);
        for (var i = 0; i < 3; i++)
            new SceneObject("Page", pages.Content);
        pages.Owner.Add<Pager>();
        var scroll = new SceneObject("Scroll", Elements.Box("Box", panel, 0, 100, 200, 200)).Add<ScrollElement>();
        scroll.Sheets = [new StyleSheetReader("#Entry { height: 50 }", "Sheet", fault => Assert.Fail(fault.ToString())).Read()];
        // Ten entries of 50 make 500 in a box of 200, which leaves room for both offsets set
        // below.
        for (var i = 0; i < 10; i++)
            new SceneObject("Entry", scroll.Content.Owner).Add<Element>();
        app.Tap("Field");
        app.Type("used");
        pages.Owner.Require<Pager>().GoTo(1);
        app.Seconds(0.5f);
        scroll.Offset = new(0, 60);

        var copy = panel.Copy(canvas);
        copy.Rect.Position = new(250, 0);
        app.Frames(2);
        var copiedField = copy.GetBelow<InputField>()!;
        Assert.Equal(("used", false), (copiedField.Text, copiedField.Editing));
        // The copy begins at 250, so this meets its field near the right end, behind the text;
        // "copied" is therefore appended.
        app.Tap(new Vector2(440, 20));
        app.Type("copied");
        Assert.Equal(("used", "usedcopied"), (field.Text, copiedField.Text));

        copy.GetBelow<Pager>()!.GoTo(2, animated: false);
        Assert.Equal((1, 2), (pages.Owner.Require<Pager>().Page, copy.GetBelow<Pager>()!.Page));
        var copiedScroll = copy.GetBelow<ScrollElement>()!;
        // The copy must have a single content object, not a second one beside the copied one.
        Assert.Single(copiedScroll.Owner.Children);
        copiedScroll.Offset = new(0, 100);
        app.Frames();
        Assert.Equal((60, 100), (scroll.Offset.Y, copiedScroll.Offset.Y));
    }
}
