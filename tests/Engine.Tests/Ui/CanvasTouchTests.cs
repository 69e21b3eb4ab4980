/// <summary>
/// Checks which elements lie under a point of the screen, and in what order, when canvases draw
/// over the screen, into a texture, in the world or through a camera. The scenes are put together
/// with Elements inside a fresh TestApp, and frames run before the queries so that rectangles and
/// cameras are settled. App.Ui.Hit fills a list from front to back, which is compared by name; taps
/// then show that the same point reaches the handlers. One further case measures that following the
/// mouse costs no allocations.
/// </summary>
public class CanvasTouchTests
{
    [Fact]
    public void An_image_of_a_canvas_forwards_touches_and_lets_misses_through()
    {
        using var app = TestApp.Start();
        var screen = Elements.Canvas();
        Elements.Target("Behind", screen, 0, 0, 400, 400);
        var image = Elements.Box("Image", screen, 100, 100, 200, 100).Add<TextureImage>();
        image.Texture = new RenderTarget(400, 200);

        // The document is twice as large as the image that shows it.
        var document = Elements.Canvas("Document");
        // The canvas draws into the very texture that the image shows. This shared target is what
        // carries a touch on the image on into the document.
        document.Require<Canvas>().Target = (RenderTarget)image.Texture;
        var button = Elements.Target("Button", document, 200, 100, 40, 40);
        app.Frames();
        // One unit of the document is half a pixel here, so the button lies at 100 + 200 / 2 = 200
        // and 100 + 100 / 2 = 150, and its 40 units cover 20 pixels.
        Assert.Equal(new Rect(200, 150, 20, 20), button.Rect.OnScreen());

        var hits = new List<SceneObject>();
        App.Ui.Hit(new(210, 160), hits);
        // The image has no HitArea and is not listed itself, so what lies behind it follows the
        // button.
        Assert.Equal(["Button", "Behind"], hits.Select(hit => hit.Name));

        // A canvas that names a layer lies over the document, whichever that is.
        var over = Elements.Target("Over", document, 200, 100, 40, 40).Add<Canvas>();
        over.Layer = UiLayer.Game;
        // Being the first sibling does not hold it back: the layer decides before the order in the
        // hierarchy does.
        over.Owner.SiblingIndex = 0;
        hits.Clear();
        App.Ui.Hit(new(210, 160), hits);
        Assert.Equal(["Over", "Button", "Behind"], hits.Select(hit => hit.Name));
        over.Owner.Active = false;
        hits.Clear();
        // The point is inside the image but beside the button, at 100, 120 in the document.
        // Nothing there takes touches, so the touch goes on to the screen's canvas.
        App.Ui.Hit(new(150, 160), hits);
        Assert.Equal(["Behind"], hits.Select(hit => hit.Name));

        Vector2? clicked = null;
        button.On(PointerAction.Click).Subscribe(click => clicked = button.Rect.FromScreen(click.Position));
        app.Tap("Button");
        // The middle of the button is 20, 20 in units of the document, although the button covers
        // only 20 x 20 pixels. The click's position therefore has to be taken back through the
        // image.
        Assert.True(clicked is { } point && Vector2.Distance(new(20, 20), point) < 0.01f);
    }

    [Fact]
    public void Outside_the_picture_only_elements_that_fill_it_are_hit()
    {
        using var app = TestApp.Start(new AppOptions { WindowWidth = 100, WindowHeight = 200 });
        var screen = Elements.Canvas();
        Elements.Target("Veil", screen, 0, 0, 100, 200);
        Elements.Target("Row", screen, 0, 50, 100, 100);
        app.Frames();

        var hits = new List<SceneObject>();
        // The point lies 40 pixels to the left of the picture. Row reaches that edge and has the
        // right height, but covers only 100 of the 200 pixels from bottom to top, so it is not
        // hit.
        App.Ui.Hit(new(-40, 100), hits);

        Assert.Equal(["Veil"], hits.Select(hit => hit.Name));
    }

    [Fact]
    public void A_canvas_in_the_world_is_touched_through_its_camera()
    {
        using var app = TestApp.Start();
        var camera = new SceneObject("Camera") { Position = new(0, 0, -10) }.Add<Camera>();
        camera.Main = true;
        var sign = new SceneObject("Sign").Add<Canvas>();
        sign.Place = CanvasPlace.World;
        sign.Owner.Rect.SizeDelta = new(100, 100);
        // The 100 units of the canvas become 2 units of the world. The turn by 45 degrees below
        // makes a plain scaling from the screen to the canvas give wrong points.
        sign.Owner.LocalScale = new(0.02f);
        sign.Owner.Angles = new(0, 45, 0);
        var button = Elements.Target("Button", sign.Owner, 0, 50, 50, 50);
        app.Frames();
        var clicks = Elements.Count(button, PointerAction.Click);

        // The middle of the button goes from its own space to the world and then to the screen;
        // FromScreen has to undo both steps.
        var middle = camera.ToScreen(Vector3.Transform(new(25, 25, 0), button.LocalToWorld));
        app.Tap(new Vector2(middle.X, middle.Y));
        Assert.Equal(1, clicks());
        Assert.True(Vector2.Distance(new(25, 25), button.Rect.FromScreen(new(middle.X, middle.Y))) < 0.01f);

        // What is behind the camera lies on the line through a point of the picture, too.
        camera.Owner.Angles = new(0, 180, 0);
        // The projection gives a point of the screen even for something behind the camera, so the
        // tap there must be refused by the side on which the sign lies.
        var behind = camera.ToScreen(Vector3.Transform(new(25, 25, 0), button.LocalToWorld));
        app.Tap(new Vector2(behind.X, behind.Y));
        Assert.Equal(1, clicks());

        // Nor does a sign that is hidden by its scale take the touches of the whole picture.
        camera.Owner.Angles = Vector3.Zero;
        sign.Owner.LocalScale = Vector3.Zero;
        // A scale of zero flattens the sign to a point, and its matrix has no inverse to take a
        // touch back with.
        var hits = new List<SceneObject>();
        App.Ui.Hit(new(middle.X, middle.Y), hits);
        Assert.Empty(hits);
        // The scale is restored so that only the disabled camera can keep the last tap from
        // counting.
        sign.Owner.LocalScale = new(0.02f);

        camera.Enabled = false;
        app.Tap(new Vector2(middle.X, middle.Y));
        Assert.Equal(1, clicks());
    }

    [Fact]
    public void Canvases_are_ordered_by_the_depth_of_their_cameras()
    {
        using var app = TestApp.Start();
        // Near has the greater depth but the lower order, so depth has to count first. Photo draws
        // into a texture and off is disabled; both would come first by depth and order if they
        // took part.
        foreach (var (name, depth, order) in new[] { ("near", 2, -5), ("far", 1, 5), ("photo", 9, 9), ("off", 9, 9) })
        {
            var camera = new SceneObject(name + " camera").Add<Camera>();
            camera.Depth = depth;
            if (name == "photo")
                camera.Target = new RenderTarget(10, 10);
            camera.Enabled = name != "off";
            var canvas = Elements.Canvas(name + " canvas", order).Require<Canvas>();
            canvas.Place = CanvasPlace.Camera;
            canvas.Camera = camera;
            Elements.Target(name, canvas.Owner, 0, 0, 10, 10);
        }
        Elements.Target("screen", Elements.Canvas(order: -9), 0, 0, 10, 10);
        // A canvas placed at a camera without having one counts as one over the screen. It comes
        // after "screen" because -10 is less than -9, yet before the canvases with cameras.
        var loose = Elements.Canvas(order: -10).Require<Canvas>();
        loose.Place = CanvasPlace.Camera;
        Elements.Target("loose", loose.Owner, 0, 0, 10, 10);
        app.Frames();

        var hits = new List<SceneObject>();
        App.Ui.Hit(new(5, 5), hits);
        Assert.Equal(["screen", "loose", "near", "far"], hits.Select(hit => hit.Name));
    }

    [Fact]
    public void A_moving_mouse_allocates_nothing()
    {
        using var app = TestApp.Start();
        var canvas = Elements.Canvas();
        // Squares of 20 in steps of 5 overlap along the diagonal that the pointer follows, so
        // elements are entered and left all the time.
        for (var i = 0; i < 100; i++)
            Elements.Target("Element", canvas, i * 5, i * 5, 20, 20).Add<Button>();
        Elements.Target("In front", Elements.Canvas(order: 1), 900, 900, 20, 20);
        new SceneObject("World").Add<TransformGesture>();
        // The first, longer run lets buffers grow and code get compiled; only the second, over a
        // part of the same path, is measured.
        Move(300);
        Assert.Equal(0, Allocations.Of(() => Move(100)));

        void Move(int frames)
        {
            for (var i = 0; i < frames; i++)
            {
                App.Input.PointerMove(Input.Mouse, new(i, i));
                app.Frames();
            }
        }
    }

    [Fact]
    public void A_canvas_in_front_is_touched_before_that_of_the_last_camera()
    {
        using var app = TestApp.Start();
        App.Ui.Camera = new SceneObject("Interface").Add<Camera>();
        var last = new SceneObject("Last").Add<Camera>();
        last.Depth = 1;
        var front = Elements.Canvas("Front");
        // Front goes before both the greater depth of the last camera and the order of 9 on its
        // canvas.
        front.Require<Canvas>().Place = CanvasPlace.Front;
        Elements.Target("Question", front, 0, 0, 100, 100);
        var effect = Elements.Canvas("Effect");
        effect.Require<Canvas>().Place = CanvasPlace.Camera;
        effect.Require<Canvas>().Camera = last;
        effect.Require<Canvas>().Order = 9;
        Elements.Target("Reveal", effect, 0, 0, 100, 100);
        app.Frames();

        var hits = new List<SceneObject>();
        App.Ui.Hit(new(50, 50), hits);
        Assert.Equal(["Question", "Reveal"], hits.Select(hit => hit.Name));
    }
}
