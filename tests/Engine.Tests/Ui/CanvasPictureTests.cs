/// <summary>
/// Draws canvases offscreen and checks the pixels, either as RRGGBBAA text at chosen points, with y
/// counted from the bottom, or as whole images. The Image helper builds the coloured boxes that
/// most scenes consist of. The repaint test takes the bytes of a canvas target with Draw, gets a
/// freshly painted version from DrawAnew and compares the two with Difference. Changes to a scene
/// only show in the pixels after another frame has run, so each look at the picture steps the app
/// first.
/// </summary>
public class CanvasPictureTests
{
    private const int Width = 240;
    private const int Height = 160;

    // The edge of a turned shape may be smoothed a little differently in a smaller area.
    private const int Smoothing = 12;

    /// <summary>
    /// The magenta image turns the yellow stop red and the cyan stop blue. At angle 0 the gradient
    /// starts at the top, at 90 on the left. The points at 10 and 90 lie outside the stops at 0.2
    /// and 0.8, where the colour is constant, so exact values can be expected.
    /// </summary>
    [Theory]
    [InlineData(0, false, "FF0000FF", "0000FFFF")]
    [InlineData(90, false, "0000FFFF", "FF0000FF")]
    [InlineData(0, true, "FF0000FF", "0000FFFF")]
    public void A_gradient_runs_at_its_angle_and_multiplies_the_colour(float angle, bool hasSprite, string upperRight, string lowerLeft)
    {
        using var app = TestApp.Start();
        var image = Image("Image", Elements.Canvas(), 0, 0, 100, 100, new Color(1, 0, 1));
        image.Gradient = new Gradient((0.2f, new Color(1, 1, 0)), (0.8f, new Color(0, 1, 1)));
        image.GradientAngle = angle;
        var white = new ImageTexture(2, 2);
        // White leaves the product of gradient and colour as it is, so the sprite must give the
        // same result as none.
        white.Pixels.Fill(255);
        image.Sprite = hasSprite ? new Sprite(white, new Rect(0, 0, 2, 2), default) : null;

        app.Frames();
        var picture = app.Picture();

        Assert.Equal((upperRight, lowerLeft), (picture.At(90, 90), picture.At(10, 10)));
    }

    [Fact]
    public void An_outline_lies_around_the_letters_and_the_shadow_behind_both()
    {
        using var app = TestApp.Start(new AppOptions { AssetRoots = [TestFonts.Root] });
        var text = Elements.Box("Text", Elements.Canvas(), 0, 0, 200, 200).Add<PlainText>();
        text.Text = "■";
        text.Size = 80;
        text.Align = new Vector2(0.5f);
        text.OutlineWidth = 6;
        text.OutlineColor = new Color(1, 0, 0);
        text.ShadowOffset = new Vector2(0, -12);
        text.ShadowColor = new Color(0, 0, 1);

        app.Frames();
        var picture = app.Picture();

        // Walks up the middle column and keeps only the three pure colours, dropping the
        // background and the smoothed edges.
        var upwards = Enumerable.Range(0, 200).Select(y => picture.At(100, y)).Where(pixel => pixel is "FF0000FF" or "0000FFFF" or "FFFFFFFF");
        // From the bottom come the shadow, the outline, the letter and the outline again. The
        // shadow is cast by the outlined letter, so 12 rows of it stick out below and none above.
        // The ranges allow for rows lost to smoothing.
        Assert.Matches("^(0000FFFF){10,12}(FF0000FF){4,6}(FFFFFFFF)+(FF0000FF){4,6}$", string.Concat(upwards));
    }

    [Fact]
    public void A_translucent_shadow_is_no_darker_where_the_outlines_of_two_letters_overlap()
    {
        using var app = TestApp.Start(new AppOptions { AssetRoots = [TestFonts.Root] });
        var text = Elements.Box("Text", Elements.Canvas(), 0, 0, 200, 200).Add<PlainText>();
        text.Text = "■■";
        text.Size = 60;
        text.Align = new Vector2(0.5f);
        text.OutlineWidth = 12;
        text.ShadowOffset = new Vector2(0, -80);
        text.ShadowColor = new Color(1, 0, 0, 0.5f);

        app.Frames();
        var picture = app.Picture();

        // The row at 20 runs through the shadow of both letters, including the place between them
        // where the outlines of 12 overlap. One single colour means that the shadow is painted as
        // one shape and not letter by letter.
        var shadow = Assert.Single(Enumerable.Range(50, 100).Select(x => picture.At(x, 20)).Distinct());
        // Makes sure that the row shows a shadow at all and not just the empty background.
        Assert.NotEqual(picture.At(100, 195), shadow);
    }

    /// <summary>A canvas repaints only what changed. Whatever changes, that must look like painting it all.</summary>
    [Fact]
    public void A_partly_repainted_canvas_equals_a_fully_painted_one()
    {
        using var app = TestApp.Start(new AppOptions { AssetRoots = [TestFonts.Root] });
        var root = Elements.Canvas();
        var canvas = root.Require<Canvas>();
        canvas.Target = new RenderTarget(Width, Height);
        Image("Paper", root, 0, 0, Width, Height, Color.White);
        var back = Image("Back", root, 10, 10, 150, 100, new Color(0.2f, 0.3f, 0.9f), radius: 20);
        var group = Elements.Box("Group", root, 40, 30, 160, 110);
        group.Add<CanvasGroup>();
        var mask = Elements.Box("Mask", group, 10, 10, 120, 80);
        mask.Add<Mask>();
        var inside = Image("Inside", mask, -20, 20, 90, 40, new Color(0.9f, 0.8f, 0.2f, 0.7f), radius: 12);
        var front = Image("Front", mask, 30, 5, 50, 60, new Color(0.9f, 0.1f, 0.3f), radius: 8);
        var text = Elements.Box("Text", root, 20, 100, 200, 40).Add<PlainText>();
        text.Text = "東京 Tokyo 🗼";
        // The changes add up, so their order matters: the gradient has to exist before its angle
        // shows, and the mask gets its soft edge before it is destroyed. A new entry must be
        // visible in the state that the earlier ones leave behind.
        Action[] changes =
        [
            () => inside.Color = new Color(0.1f, 0.9f, 0.4f, 0.7f),
            () => text.Text = "京都 Kyōto ⛩️",
            () =>
            {
                text.OutlineWidth = 9;
                text.OutlineColor = new Color(0, 0.4f, 0);
            },
            () => text.ShadowOffset = new Vector2(14, 22),
            () => back.Gradient = new Gradient((0, Color.White), (1, Color.Black)),
            () => back.GradientAngle = 90,
            () => mask.Rect.SetSize(new Vector2(60, 80)),
            () => inside.Owner.SiblingIndex = 1,
            () => group.Require<CanvasGroup>().Alpha = 0.5f,
            () => front.Owner.LocalAngles = new Vector3(0, 0, 30),
            () => group.SiblingIndex = 1,
            () => back.Owner.Active = false,
            () => mask.Get<Mask>()!.SoftTop = 60,
            () => mask.Get<Mask>()!.DestroyNow(),
            () => text.Owner.Rect.Position += new Vector2(-13.5f, -40),
            () => front.Owner.DestroyNow(),
        ];

        // Shows the first canvas mirrored, and must follow each of its changes.
        var mirror = Elements.Canvas("Mirror").Require<Canvas>();
        mirror.Target = new RenderTarget(Width, Height);
        var image = Elements.Box("Image", mirror.Owner, 20, 10, 200, 120).Add<TextureImage>();
        image.Texture = canvas.Target;
        // The negative width reads the texture from 0.9 back to 0.1, which mirrors it and cuts a
        // tenth off both sides.
        image.Part = new Rect(0.9f, 0, -0.8f, 1);
        Image("Over", mirror.Owner, 100, 50, 40, 60, new Color(0, 0.5f, 0, 0.5f));

        var before = (First: Draw(app, canvas), Second: Draw(app, mirror));
        foreach (var (index, change) in changes.Index())
        {
            change();
            var now = (First: Draw(app, canvas), Second: Draw(app, mirror));

            Assert.True(Difference(now.First, DrawAnew(app, canvas)) <= Smoothing, $"Change {index} left something behind.");
            Assert.True(Difference(now.Second, DrawAnew(app, mirror)) <= Smoothing, $"Change {index} left something behind in the mirror.");
            // Guards against a change that does nothing, which would pass the comparisons above.
            // The limit lies over Smoothing, so a smoothing difference cannot count as a visible
            // change.
            Assert.True(Difference(now.First, before.First) > 20 && Difference(now.Second, before.Second) > 20, $"Change {index} does not show.");
            before = now;
        }
    }

    [Fact]
    public void Characters_are_drawn_at_their_layout_positions_and_emoji_in_their_own_colours()
    {
        using var app = TestApp.Start(
            new AppOptions
            {
                AssetRoots = [TestFonts.Root],
                WindowWidth = 200,
                WindowHeight = 100,
            }
        );
        var root = Elements.Canvas();
        Image("Paper", root, 0, 0, 200, 100, Color.White);
        var text = Elements.Box("Text", root, 20, 10, 160, 80).Add<PlainText>();
        text.Text = "L口🔴";
        text.Size = 50;
        text.Align = new Vector2(1, 0.5f);
        text.Color = new Color(0, 0, 1);
        app.Frames();
        app.Frames();
        var picture = app.Picture();

        // Points are given in parts of the character's width and of the text size above the
        // baseline, so they follow the layout instead of fixed pixels.
        Assert.Equal(["0000FFFF", "FFFFFFFF"], [At(0, 0.2f, 0.02f), At(0, 0.7f, 0.5f)]); // the foot of the L, and what it leaves free
        Assert.Equal(["0000FFFF", "FFFFFFFF"], [At(1, 0.13f, 0.4f), At(1, 0.5f, 0.4f)]); // the left stroke of the 口, and its empty middle
        // The emoji keeps its own red although the text is blue.
        Assert.Equal("F44336FF", At(2, 0.5f, 0.35f));

        string At(int index, float across, float up)
        {
            var sign = text.Layout.Characters[index];
            var baseline = text.Layout.Lines[0].Baseline;
            // The box starts at 20 from the left and its top is at 10 + 80 = 90. The baseline is
            // measured down from that top, while the picture counts up.
            return picture.At((int)(20 + sign.X + sign.Width * across), (int)(90 - baseline + up * text.Size));
        }
    }

    [Fact]
    public void A_mask_cuts_by_the_shape_of_its_graphic_and_an_invisible_one_hides_all()
    {
        using var app = TestApp.Start(new AppOptions { WindowWidth = 100, WindowHeight = 100 });
        var shape = Image("Shape", Elements.Canvas(), 0, 0, 100, 100, new Color(1, 1, 1), radius: 50);
        shape.Owner.Add<Mask>().ByGraphic = true;
        Image("Inside", shape.Owner, 0, 0, 100, 50, new Color(1, 0, 0));

        // The corner at (5, 5) is about 64 away from the middle and so outside the radius of 50.
        // The red child would cover it if the mask cut by the rectangle.
        Assert.Equal(("000000FF", "FF0000FF", "FFFFFFFF"), Look());
        shape.Color = Color.Clear;
        // The child is still red, but a clear graphic leaves the mask no shape to show it through.
        Assert.Equal(("000000FF", "000000FF", "000000FF"), Look());

        (string Corner, string Lower, string Upper) Look()
        {
            app.Frames();
            var picture = app.Picture();
            return (picture.At(5, 5), picture.At(50, 20), picture.At(50, 80));
        }
    }

    [Fact]
    public void Canvases_are_drawn_on_the_screen_and_by_a_camera_and_in_the_world_and_in_images()
    {
        using var app = TestApp.Start(new AppOptions { WindowWidth = 200, WindowHeight = 100 });
        var camera = new SceneObject("Camera").Add<Camera>();
        camera.Main = true;
        camera.Clear = CameraClear.Color;
        camera.Background = Color.Black;
        // Half the window height is 50, so one world unit is one pixel and the world's origin lies
        // at (100, 50).
        camera.OrthographicSize = 50;
        camera.Owner.Position = new Vector3(0, 0, -10);

        var sign = Elements.Canvas("Sign");
        sign.Require<Canvas>().Place = CanvasPlace.World;
        // The sign is centred on its position and doubled in size, so it covers 0 to 40 across and
        // 30 to 70 up. Its red upper half is hit at 60 and its empty lower half at 40.
        sign.Position = new Vector3(-80, 0, 0);
        sign.LocalScale = new Vector3(2);
        sign.Rect.SetSize(new Vector2(20, 20));
        Image("OnSign", sign, 0, 10, 20, 10, new Color(1, 0, 0));

        var overlay = Elements.Canvas("Overlay");
        overlay.Require<Canvas>().Place = CanvasPlace.Camera;
        overlay.Require<Canvas>().Camera = camera;
        Image("InCamera", overlay, 50, 0, 50, 100, new Color(0, 1, 0));

        var document = Elements.Canvas("Document").Require<Canvas>();
        document.Target = new RenderTarget(50, 100);
        // Ten pixels of the target make one unit, so the page of 5 x 5 fills the upper half of the
        // 50 x 100 target.
        document.ReferenceSize = new Vector2(5, 10);
        var page = Image("Page", document.Owner, 0, 5, 5, 5, new Color(0, 0, 1));
        var screen = Elements.Canvas("Screen");
        Elements.Box("Shown", screen, 100, 0, 50, 100).Add<TextureImage>().Texture = document.Target;

        var front = Elements.Box("Front", screen, 150, 0, 50, 100).Add<Canvas>();
        // The nested canvas lies above its later sibling only because of its layer. Once both
        // share a layer, the white image added afterwards covers it.
        front.Layer = UiLayer.Panel;
        Image("InFront", front.Owner, 0, 0, 50, 100, new Color(1, 1, 0));
        Image("Later", screen, 150, 0, 50, 100, Color.White);

        Assert.Equal(["FF0000FF", "000000FF", "00FF00FF", "0000FFFF", "000000FF", "FFFF00FF"], Look());
        page.Color = Color.White;
        front.Layer = UiLayer.Game;
        Assert.Equal(["FF0000FF", "000000FF", "00FF00FF", "FFFFFFFF", "000000FF", "FFFFFFFF"], Look());

        string[] Look()
        {
            app.Frames();
            var picture = app.Picture();
            return [picture.At(20, 60), picture.At(20, 40), picture.At(75, 50), picture.At(125, 75), picture.At(125, 25), picture.At(175, 50)];
        }
    }

    private static Image Image(string name, SceneObject parent, float x, float y, float width, float height, Color color, float radius = 0)
    {
        var image = Elements.Box(name, parent, x, y, width, height).Add<Image>();
        image.Color = color;
        // One corner gets a quarter of the radius, so mixed-up corners would change the picture.
        // With a radius of 0 the box stays square.
        image.Radius = new Vector4(radius, radius, radius / 4, radius);
        return image;
    }

    private static byte[] Draw(TestApp app, Canvas canvas)
    {
        app.Frames();
        // The window picture itself is dropped. The call has the frame drawn before the target is
        // read.
        app.Picture();
        var picture = new ImageTexture(Width, Height);
        picture.ReadFrom(canvas.Target!, new Rect(0, 0, Width, Height));
        return picture.Pixels.ToArray();
    }

    /// <summary>Draws into a new target, for which everything has to be painted.</summary>
    private static byte[] DrawAnew(TestApp app, Canvas canvas)
    {
        var kept = canvas.Target;
        canvas.Target = new RenderTarget(Width, Height);
        var whole = Draw(app, canvas);
        canvas.Target = kept;
        // Takes up any repainting that the swap of targets brings, so that the next change is
        // judged on its own and the mirror shows the kept target in its current state.
        Draw(app, canvas);
        return whole;
    }

    /// <summary>
    /// Takes the largest difference of any colour channel, from 0 to 255, so a single wrong pixel
    /// is enough to fail. Both arrays must be equally long, since Zip ignores what is left over.
    /// </summary>
    private static int Difference(byte[] first, byte[] second) => first.Zip(second, (a, b) => Math.Abs(a - b)).Max();
}
