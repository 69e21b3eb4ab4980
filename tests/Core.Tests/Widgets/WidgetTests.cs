/*
 * Tests widgets in a running app with a window of 300 by 600, through taps, drags and keys as a
 * user would make them. Each test passes the XML of a widget to Show, which writes it into a
 * temporary asset folder, loads it as a template and returns the created panel. The tests then let
 * app time pass and compare what the widget shows or reports. Timing matters: many checks lie
 * within a fade or just after it.
 */
using Engine.Tests;

namespace Tesmira.Core;

public sealed class WidgetTests : IDisposable
{
    /// <summary>
    /// Neither in number order nor in text order, which would be dot1, dot10, dot2, so the
    /// animation has to sort by number itself.
    /// </summary>
    private const string Dots = """
        <Sprite name="dot10" area="0 0 1 1" /> <Sprite name="dot2" area="0 0 1 1" /> <Sprite name="dot1" area="0 0 1 1" />
        """;

    private readonly AssetFolder _folder = new();
    private readonly TestApp _app;

    public WidgetTests()
    {
        var options = AppSetup.MakeOptions();
        // The folder is one more asset root, so files that a test writes later can be loaded by
        // name.
        _app = TestApp.Start(options with { AssetRoots = [.. options.AssetRoots, _folder.Path], WindowWidth = 300, WindowHeight = 600 });
    }

    public void Dispose()
    {
        _app.Dispose();
        _folder.Dispose();
    }

    [Fact]
    public void A_button_that_is_shown_again_while_it_hides_can_be_pressed()
    {
        var button = Show("""<Object name="Gift" anchor="center" size="100 48"><CustomButton /><Image /></Object>""").GetBelow<CustomButton>()!;
        var taps = 0;
        button.Clicked.Subscribe(_ => taps++);
        _app.Tap("Gift");
        _app.Frames();
        _app.Tap("Gift");
        // The press is still animated here; the second tap counts although the button is not back
        // at its full size.
        Assert.NotEqual(Vector3.One, button.Owner.LocalScale);
        _app.Seconds(0.3f);
        Assert.Equal(Vector3.One, button.Owner.LocalScale);

        button.Hide(0.3f);
        _app.Seconds(0.1f);
        // This tap falls into the hiding and is not counted: four taps are made and three arrive.
        _app.Tap("Gift");
        button.Show(0.3f);
        _app.Seconds(0.4f);
        _app.Tap("Gift");
        Assert.Equal((3, 1f), (taps, button.Owner.Require<CanvasGroup>().Alpha));

        button.Hide();
        // Hiding a hidden button again with a fade must not make it take touches in the meantime.
        button.Hide(0.3f);
        Assert.False(button.Owner.Require<CanvasGroup>().TakesTouches);
    }

    [Fact]
    public void A_button_that_costs_something_ignores_the_taps_before_it_but_not_for_long()
    {
        var button = Show(
                """
                <Object name="Again" anchor="center" size="100 48">
                  <CustomButton /><Image /><CanvasGroup /><LateAppearance delay="0.9" alphaBefore="0.4" pause="1.5" />
                </Object>
                """
            )
            .GetBelow<CustomButton>()!;
        var taps = 0;
        button.Clicked.Subscribe(_ => taps++);
        // The taps come at about 0, 0.4, 1.6 and 2.0 s. The third is later than the delay of 0.9 s
        // but 1.2 s after the tap before it, which is less than the pause of 1.5 s, so it is
        // ignored too.
        for (var tap = 0; tap < 4; tap++)
        {
            _app.Tap(new Vector2(150, 300));
            _app.Seconds(tap % 2 == 0 ? 0.4f : 1.2f);
        }
        Assert.Equal(0, taps);

        // The first of these comes about 1.9 s after the last ignored tap, longer than the pause.
        // The second follows after 0.7 s and counts as well: once the button works, taps no longer
        // hold it back.
        for (var tap = 0; tap < 2; tap++)
        {
            _app.Seconds(0.7f);
            _app.Tap(new Vector2(150, 300));
        }
        Assert.Equal(2, taps);
    }

    [Fact]
    public void A_card_makes_way_for_a_panel_but_not_for_what_holds_hasty_taps_back()
    {
        var screen = Show(
            """
            <Object name="Card" anchor="center" size="100 48"><Canvas /><CanvasGroup /><Image /><MakesWay forMenus="true" /></Object>
            <Object name="Cover" anchor="fill" active="false"><Canvas layer="Panel" /><Image /></Object>
            """
        );
        var card = screen.Find("Card")!.Require<CanvasGroup>();
        var cover = screen.Find("Cover")!;
        // Starts the guard against hasty taps. The taps below keep coming while it may be active,
        // and the card must not take it for a panel that covers it.
        App.Ui.GuardFirstMoment();
        foreach (var isCovered in (bool[])[false, true, false])
        {
            cover.Active = isCovered;
            for (var tap = 0; tap < 4; tap++)
            {
                _app.Tap(new Vector2(150, 300));
                _app.Seconds(0.3f);
                // Checked after each tap, so a card that vanished for a while would be noticed;
                // 0.3 s is enough for its change of alpha to finish.
                Assert.Equal(isCovered ? 0 : 1, card.Alpha);
            }
        }
    }

    [Fact]
    public void Pages_wrap_around_and_the_dots_follow()
    {
        var guide = Show(
                """
                <Object name="Guide" active="false" anchor="fill">
                  <UIPageController />
                  <Object name="Pages" anchor="fill" inset="0 0 0 60"><ScrollView horizontal="true" vertical="false" /><Pager /><Mask /><HitArea />
                    <Object name="Content" anchor="fill">
                      <Object name="First"><Image /></Object><Object name="Second"><Image /></Object><Object name="Third"><Image /></Object>
                    </Object>
                  </Object>
                  <Object name="Light"><Image /></Object><Object name="Light"><Image /></Object><Object name="Light"><Image /></Object>
                  <Object name="PreviousButton" anchor="bottom-left" size="60 60"><Button /><Image /></Object>
                  <Object name="CloseButton" anchor="bottom" size="60 60"><Button /><Image /></Object>
                  <Object name="NextButton" anchor="bottom-right" size="60 60"><Button /><Image /></Object>
                </Object>
                """
            )
            .GetBelow<UIPageController>(inactiveToo: true)!;
        // The dots are found in document order, so the index of the active one is the number of
        // the page.
        var lights = guide.Owner.FindAll("Light").Select(light => light).ToArray();
        int Lit() => Array.FindIndex(lights, light => light.Active);
        var closed = 0;
        guide.OnClose.Subscribe(_ => closed++);

        guide.Open();
        _app.Frames(2);
        _app.Tap("PreviousButton");
        // Back from page 0 leads to page 2, and the dot changes at once, before the page has
        // finished moving.
        Assert.Equal(2, Lit());
        _app.Seconds(0.5f);
        _app.Tap("NextButton");
        _app.Seconds(0.5f);
        // Next has wrapped from page 2 to 0, and dragging to the left goes on to page 1.
        _app.Drag(new Vector2(250, 300), new Vector2(50, 300));
        Assert.Equal(1, Lit());
        _app.Tap("CloseButton");
        Assert.Equal((1, false), (closed, guide.Owner.Active));
        // Opening again starts at the first page, not at page 1 where it was closed.
        guide.Open();
        Assert.Equal(0, Lit());
    }

    [Fact]
    public void Toggles_fade_between_their_graphics()
    {
        var choice = Show(
            """
            <Object name="Choice"><ToggleGroup />
              <Object name="A" anchor="left" size="50 50"><Toggle /><HitArea /></Object>
              <Object name="B" anchor="right" size="50 50"><Toggle isOn="true" /><HitArea /><ToggleSwapGraphic />
                <Object name="OnGraphic"><Image hitTarget="false" /></Object><Object name="OffGraphic"><Image hitTarget="false" /></Object>
              </Object>
            </Object>
            """
        );
        // The template does not link the toggles to the group. Without this, turning A on would
        // leave B on, and nothing would fade.
        foreach (var toggle in choice.GetAllBelow<Toggle>())
            toggle.Group = choice.GetBelow<ToggleGroup>();
        var on = choice.Find("OnGraphic")!.Require<Image>();
        Assert.Equal(1, on.Alpha);
        _app.Tap("A");
        _app.Seconds(0.05f);
        // Partway through the fade; 0.15 s after the tap it is over.
        Assert.InRange(on.Alpha, 0.01f, 0.99f);
        _app.Seconds(0.1f);
        Assert.Equal(0, on.Alpha);
    }

    [Fact]
    public void A_dragged_element_stays_where_it_can_be_reached()
    {
        var ball = Show("""<Object name="Ball" anchor="center" size="60 60"><DraggableUiObject /><Image /></Object>""").Find("Ball")!;
        _app.Drag(new Vector2(150, 300), new Vector2(200, 340));
        // Positions count from the anchor in the middle of the window, (150, 300), so the pointer
        // at (200, 340) gives (50, 40).
        Assert.Equal(new Vector2(50, 40), ball.Rect.Position);
        _app.Drag(new Vector2(200, 340), new Vector2(299, 599));
        // The pointer moves on by (99, 259), which would give (149, 299). The element is stopped
        // at 135 and 200 instead, so most of it stays within the window.
        Assert.Equal(new Vector2(135, 200), ball.Rect.Position);
    }

    [Fact]
    public void A_sprite_animation_sorts_by_number_and_pauses_after_each_loop()
    {
        _folder.With("Pixel.png", Pixel).With("Dots.xml", $"""<SpriteAtlas texture="Pixel.png"><Sprites>{Dots}</Sprites></SpriteAtlas>""");
        var animator = Show("""<Object name="Dots"><SpriteAtlasAnimator spriteAtlas="Dots" frameRate="10" interval="0.5" /><Image /></Object>""")
            .GetBelow<SpriteAtlasAnimator>()!;
        string Shown() => animator.Owner.Require<Image>().Sprite!.Name;
        var seen = new List<string>();
        for (var i = 0; i < 9; i++)
        {
            seen.Add(Shown());
            _app.Seconds(0.1f);
        }
        // One sample every 0.1 s, which is one frame. The loop takes 0.3 s, then dot1 rests for
        // 0.5 s and has its own frame from 0.8 s on.
        Assert.Equal(["dot1", "dot2", "dot10", "dot1", "dot1", "dot1", "dot1", "dot1", "dot1"], seen);
        // Now at 0.95 s, in the middle of dot2's frame, so that the pause does not fall on a
        // change of frames.
        _app.Seconds(0.05f);
        animator.Pause();
        _app.Seconds(1);
        Assert.Equal("dot2", Shown());
        animator.Stop();
        Assert.Equal("dot1", Shown());
    }

    [Fact]
    public void The_back_button_and_the_back_key_go_back_once()
    {
        var bar = Show("""<Use template="Look/Header" />""").GetBelow<TopBar>()!;
        var back = 0;
        bar.Back.Subscribe(_ => back++);
        _app.Tap("BackButton");
        // A second tap right after the first must not go back another time.
        _app.Tap("BackButton");
        Assert.Equal(1, back);
        // The key is held for a second, and repeats while it is down must not count.
        _app.Press(Key.Escape, holdSeconds: 1);
        _app.Seconds(0.3f);
        Assert.Equal(2, back);
    }

    [Fact]
    public void A_blurred_picture_is_half_as_large_and_has_soft_edges()
    {
        var blur = Show("""<Object name="Blur"><BlurImageComponent /></Object>""").GetBelow<BlurImageComponent>()!;
        // Odd sizes show that the halves are rounded down: 101 by 51 becomes 50 by 25.
        var picture = new ImageTexture(101, 51);
        for (var i = 0; i < picture.Pixels.Length; i++)
            picture.Pixels[i] = (byte)(i % 4 == 3 || i / 4 % 101 < 50 ? 255 : 0);
        picture.Apply();

        var blurred = blur.Blur(picture);

        Assert.Equal((50, 25), (blurred.Width, blurred.Height));
        var result = new ImageTexture(50, 25);
        result.ReadFrom(blurred, new Rect(0, 0, 50, 25));
        // The red values of the middle row, 12 of 25, from the white side to the black one.
        byte[] row = [.. Enumerable.Range(0, 50).Select(x => result.Pixels[(12 * 50 + x) * 4])];
        Assert.Equal((255, 0), (row[5], row[45]));
        // Falling from left to right without a bump, and with 4 to 12 greys between, the edge is
        // soft but not smeared over the picture.
        Assert.Equal(row.OrderDescending(), row);
        Assert.InRange(row.Count(light => light is > 20 and < 235), 4, 12);
    }

    private static byte[] Pixel =>
        Convert.FromBase64String("iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==");

    /// <summary>Puts the widget on a canvas of 300 by 600.</summary>
    private SceneObject Show(string widget)
    {
        // The canvas fills the window, so a widget anchored in the center lies at (150, 300) on
        // the screen.
        _folder.With("Panel.xml", $"""<Object name="Panel" anchor="fill"><Canvas />{widget}</Object>""");
        var panel = App.Assets.Load<ObjectTemplate>("Panel")!.Create();
        _app.Frames();
        return panel;
    }

    [Fact]
    public void A_button_with_a_long_press_still_clicks()
    {
        var button = Show("""<Use template="Look/GoButton" name="Go" />""").GetBelow<Button>()!;
        var clicks = 0;
        var longTaps = 0;
        button.Clicked.Subscribe(_ => clicks++);
        button.Owner.Find("Label")!.OnLongTapAsObservable().Subscribe(_ => longTaps++);
        _app.Tap("Go");
        // Waits past the time of a long press: a tap that was released in time must not turn into
        // one later.
        _app.Seconds(2);
        Assert.Equal((1, 0), (clicks, longTaps));
        var middle = button.Owner.Rect.OnScreen().Center;
        // Serves as a press held for 1.5 s; moving by one unit on the way must not cancel it.
        _app.Drag(middle, middle + Vector2.One, seconds: 1.5f);
        Assert.Equal(1, longTaps);
    }
}
