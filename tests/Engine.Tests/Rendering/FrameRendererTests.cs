/// <summary>The way from cameras and canvases to the finished picture.</summary>
public class FrameRendererTests
{
    /// <summary>
    /// The swizzle moves red to green, green to blue and blue to red, so the colour of a pixel
    /// tells how many times it has been through this shader.
    /// </summary>
    private const string TurnColors = """
        //! shader "Test/TurnColors"
        //! texture _MainTex white
        //! pass Surface
        //! fragment
        void main()
        {
            Finish(Sample_MainTex(uv).brga);
        }
        """;

    /// <summary>
    /// Shows the depth below each pixel as a grey: black is near, white is far. Multiplying by
    /// _Picture.zw turns the pixel position into texture coordinates. The pass blends, which keeps
    /// its object out of the opaque ones whose depth it reads.
    /// </summary>
    private const string ShowDepth = """
        //! shader "Test/ShowDepth"
        //! texture _CameraDepthTexture white
        //! pass Surface blend=alpha
        //! fragment
        void main()
        {
            Finish(vec4(texture(_CameraDepthTexture, gl_FragCoord.xy * _Picture.zw).rrr, 1.0));
        }
        """;

    [Fact]
    public void Cameras_and_canvases_are_drawn_from_back_to_front()
    {
        using var app = TestApp.Start(new AppOptions { WindowWidth = 60, WindowHeight = 40 });
        // The second argument is the depth of the camera, and the lower one draws first.
        var back = AddCamera("Back", 0);
        var front = AddCamera("Front", 1);
        back.Clear = CameraClear.Color;
        // Clearing only the depth keeps the colours of the back camera, while nothing it drew can
        // cover what follows.
        front.Clear = CameraClear.Depth;
        // A set of layers has one bit for each layer: 2 stands for layer 1, where Effect lies, and
        // leaves out layer 0 with World.
        front.LayerSet = 2;
        AddSquare("World", 0, new Vector3(0, 0, 0), 3, "Red");
        // Further away, yet drawn by a later camera.
        AddSquare("Effect", 1, new Vector3(0, 0, 5), 1, "Lime");
        AddImage(AddCanvas("Between", CanvasPlace.Camera, back), new Vector2(20, 20), "Blue");
        AddImage(AddCanvas("Over", CanvasPlace.Screen, null), new Vector2(4, 4), "White");
        // Would paint the whole window black, but its object is not on the layer that the front
        // camera sees.
        AddImage(AddCanvas("Unseen", CanvasPlace.Camera, front), new Vector2(60, 40), "Black");

        // At ten pixels per unit, centred on X 30, the half widths are 2 for Over, 5 for Effect,
        // 10 for Between and 15 for World. The columns read below therefore each fall into a
        // different ring.
        app.Frames(1);
        var picture = app.Picture();

        // From the middle outwards: canvas of the screen, front camera, canvas of the back camera, its world, its background.
        Assert.Equal(["FFFFFFFF", "00FF00FF", "0000FFFF", "FF0000FF", "808080FF"], new[] { 30, 33, 38, 44, 55 }.Select(x => picture.At(x, 20)));
    }

    [Fact]
    public void A_layer_stays_hidden_until_the_last_who_hid_it_shows_it()
    {
        using var app = TestApp.Start(new AppOptions { WindowWidth = 60, WindowHeight = 40 });
        var camera = AddCamera("Camera", 0);
        AddSquare("World", 0, new Vector3(0, 0, 0), 3, "Red");
        // Both calls take a set of layers, 1 being layer 0 and 3 being layers 0 and 1. They
        // overlap in layer 0, so disposing the first must not bring the red square back while the
        // second still hides it.
        var first = camera.Hide(1);
        var second = camera.Hide(3);
        first.Dispose();
        app.Frames(1);
        Assert.NotEqual("FF0000FF", app.Picture().At(30, 20));
        second.Dispose();
        app.Frames(1);
        Assert.Equal("FF0000FF", app.Picture().At(30, 20));
    }

    [Fact]
    public void Own_eyes_see_all_but_what_moves_with_their_head()
    {
        using var app = TestApp.Start(new AppOptions { WindowWidth = 60, WindowHeight = 40 });
        var camera = AddCamera("Camera", 0);
        var body = new SceneObject("Body");
        var head = new SceneObject("Head", body);
        AddSquare("Ground", 0, new Vector3(0, 0, 2), 5, "Red");
        var hat = AddSquare("Hat", 0, new Vector3(0, 0, 0), 3, "Blue");
        // Only from here on is the hat below the head; keeping its world position leaves it in
        // front of the ground.
        hat.Owner.SetParent(head, Keep.World);
        // A mesh beside its bones, as all of a character are.
        var hair = new SceneObject("Hair", body).Add<SkinnedRenderer>();
        hair.Owner.LocalScale = new Vector3(3);
        hair.Mesh = hat.Mesh;
        hair.SharedMaterials = hat.SharedMaterials;
        var strand = new SceneObject("Strand", head);
        // The hair object is a child of the body, so only this bone ties it to the head.
        hair.Bones = [strand];
        app.Frames(1);
        Assert.Equal("0000FFFF", app.Picture().At(30, 20));
        // Hides both the hat, by its parent, and the hair, by its bone, so that the red ground is
        // seen.
        camera.Viewer = (body, head);
        app.Frames(1);
        Assert.Equal("FF0000FF", app.Picture().At(30, 20));
        // The hat is still below the head and stays hidden. Blue can now come only from the hair,
        // whose bone no longer moves with the head.
        strand.SetParent(body, Keep.World);
        app.Frames(1);
        Assert.Equal("0000FFFF", app.Picture().At(30, 20));
    }

    [Fact]
    public void What_is_behind_a_solid_thing_shines_through_while_it_fades()
    {
        using var app = TestApp.Start(new AppOptions { WindowWidth = 60, WindowHeight = 40 });
        AddCamera("Camera", 0);
        AddSquare("Ground", 0, new Vector3(0, 0, 2), 5, "Red");
        var square = AddSquare("Square", 0, Vector3.Zero, 3, "Blue");
        // At 0.6 the blue square gives 0.6 * 255 = 153 = 99 and the red ground behind it 0.4 * 255
        // = 102 = 66, in hex. At 0 nothing of the square may remain, not even in the depth that
        // would cover the ground.
        foreach (var (opacity, color) in new[] { (1, "0000FFFF"), (0.6f, "660099FF"), (0, "FF0000FF") })
        {
            square.Opacity = opacity;
            app.Frames(1);
            Assert.Equal(color, app.Picture().At(30, 20));
        }
    }

    [Fact]
    public void Particles_fade_with_the_thing_from_which_they_come()
    {
        using var app = TestApp.Start(new AppOptions { WindowWidth = 60, WindowHeight = 40 });
        AddCamera("Camera", 0);
        AddSquare("Ground", 0, new Vector3(0, 0, 2), 5, "Red");
        // Stays inactive until its effect is set, so that it starts with the burst described
        // below.
        var drops = new SceneObject("Drops") { Active = false }.Add<ParticleSystem>();
        drops.Effect = new ParticleEffect
        {
            Burst = 1,
            Speed = Vector2.Zero,
            Size = new(3),
        };
        drops.Owner.Active = true;
        app.Frames(1);
        Assert.NotEqual("FF0000FF", app.Picture().At(30, 20));
        drops.Opacity = 0;
        app.Frames(1);
        Assert.Equal("FF0000FF", app.Picture().At(30, 20));
    }

    /// <summary>
    /// Checked in a small and a large window, since the edges have to be smooth in both.
    /// </summary>
    [Theory]
    [InlineData(60, 40)]
    [InlineData(900, 600)]
    public void Slanting_edges_are_smooth(int width, int height)
    {
        using var app = TestApp.Start(new AppOptions { WindowWidth = width, WindowHeight = height });
        AddCamera("Camera", 0);
        // Eight degrees make the upper and lower edges climb about one pixel in seven, so they
        // pass through pixels that are only partly covered.
        AddSquare("Square", 0, Vector3.Zero, 2, "Red").Owner.LocalAngles = new Vector3(0, 0, 8);

        app.Frames(1);
        var picture = app.Picture();

        var sides = new[] { "FF0000FF", "808080FF" };
        // A tenth of the width, starting at the centre: 30 to 35 of 60, or 450 to 539 of 900. The
        // square reaches a quarter of the height to each side, 10 or 150 pixels, so these columns
        // cross only its upper and lower edges.
        var columns = Enumerable.Range(width / 2, width / 10).ToArray();
        // Counts the columns with at least one pixel that is neither pure red nor the pure grey of
        // the background. Half of them suffice, as an edge may fall exactly between two pixels.
        var mixed = columns.Count(x => Enumerable.Range(0, height).Any(y => !sides.Contains(picture.At(x, y))));
        Assert.InRange(mixed, columns.Length / 2, columns.Length);
    }

    [Fact]
    public void An_opaque_page_is_redrawn_only_on_change_and_the_world_behind_it_is_not_drawn()
    {
        using var app = TestApp.Start(new AppOptions { WindowWidth = 60, WindowHeight = 40 });
        // Nine units are 90 pixels here, so red lies behind the page right into the corners of the
        // window.
        var world = AddSquare("World", 0, Vector3.Zero, 9, "Red");
        AddCamera("Camera", 0);
        var page = AddImage(AddCanvas("Page", CanvasPlace.Screen, null), new Vector2(60, 40), "Blue");

        Assert.Equal("0000FFFF", ColorAfter(() => { }));
        // The version tells whether the picture was drawn anew. It has to stay the same when only
        // the covered square changes, and the page's new colour has to get through all the same.
        var drawn = AppHost.Current.Graphics.Picture.Version;
        Assert.Equal("0000FFFF", ColorAfter(() => world.Enabled = false));
        Assert.Equal(drawn, AppHost.Current.Graphics.Picture.Version);
        Assert.Equal("00FF00FF", ColorAfter(() => page.Color = new Color(0, 1, 0)));
        // Needed for the checks below, which expect red wherever the page lets something through.
        world.Enabled = true;
        Assert.Equal("FF0000FF", ColorAfter(() => page.Radius = new Vector4(20)));
        Assert.Equal("00FF00FF", ColorAfter(() => page.Radius = default));
        // A fifth of green is 51 = 33 in hex, and four fifths of the red behind it are 204 = CC.
        Assert.Equal("CC3300FF", ColorAfter(() => page.Alpha = 0.2f));
        // A page of 56 pixels in the middle of 60 leaves two free on each side, so column 0 shows
        // the world.
        Assert.Equal("FF0000FF", ColorAfter(() => page.Owner.Rect.SetSize(new Vector2(56, 40))));

        // Reads the corner pixel, because rounding and narrowing the page show there first while
        // the middle stays covered.
        string ColorAfter(Action change)
        {
            change();
            app.Frames(1);
            return app.Picture().At(0, 0);
        }
    }

    [Fact]
    public void A_wide_window_shows_more_of_the_world_dimmed_by_the_same_cover()
    {
        using var app = TestApp.Start(
            new AppOptions
            {
                WindowWidth = 40,
                WindowHeight = 40,
                Background = new Color(0, 0, 1),
            }
        );
        AddCamera("Camera", 0);
        AddSquare("Middle", 0, Vector3.Zero, 2, "Lime");
        // Covers X 3 to 5, outside the two units that a window of 40 by 40 shows to each side.
        AddSquare("Beside", 0, new Vector3(4, 0, 0), 2, "Red");
        var cover = AddImage(AddCanvas("Cover", CanvasPlace.Screen, null), new Vector2(40, 40), "Black");
        // The window becomes three times as wide. The main picture keeps its 40 pixels, and the
        // surround holds the wider view.
        App.Screen.Follow(new Vector2(120, 40));

        Assert.Equal(["808080FF", "00FF00FF", "FF0000FF"], ColorsWith(0));
        // A black cover of 0.2 leaves four fifths: 80 becomes 66 and FF becomes CC, in hex. The
        // same values inside and outside the main picture show that the cover dims both alike.
        Assert.Equal(["666666FF", "00CC00FF", "CC0000FF"], ColorsWith(0.2f));
        cover.Color = Color.White;
        Assert.Equal("FFFFFFFF", ColorsWith(1)[1]);
        // Back at the proportions of the main picture there is nothing beside it, and the surround
        // has to be gone.
        App.Screen.Follow(new Vector2(40, 40));
        app.Frames(1);
        app.Picture();
        Assert.Null(AppHost.Current.Graphics.Surround.Picture);

        // Returns the background at the far left, the middle square from the main picture, and the
        // square beside it. In the surround the centre is X 60, so a square at X 4 lies at 60 + 4
        // * 10 = 100.
        string[] ColorsWith(float alpha)
        {
            cover.Alpha = alpha;
            app.Frames(1);
            var middle = app.Picture().At(20, 20);
            var around = AppHost.Current.Graphics.Surround.Picture!;
            var picture = new ImageTexture(around.Width, around.Height);
            picture.ReadFrom(around, new Rect(0, 0, around.Width, around.Height));
            return [picture.At(2, 20), middle, picture.At(100, 20)];
        }
    }

    /// <summary>A movie goes on while its window is maximised.</summary>
    [Theory]
    [InlineData(120)]
    [InlineData(30)]
    public void A_capture_keeps_its_proportions_in_a_window_that_changes(int width)
    {
        using var app = TestApp.Start(
            new AppOptions
            {
                WindowWidth = 60,
                WindowHeight = 60,
                AspectRatios = (0.5f, 2),
            }
        );
        AddCamera("Camera", 0);
        AddSquare("Square", 0, Vector3.Zero, 0.8f, "Red");
        // Must exist before the window is resized, since the test is about a capture that is
        // already going on.
        using var capture = new ScreenCapture(60, 60, 0);
        app.Resize(width, 60);
        app.Frames(1);
        var picture = new ImageTexture(60, 60);
        capture.Read(picture.Pixels);

        // The square is 0.8 * 15 = 12 pixels wide and centred on 30, which gives 24 to 35. Merely
        // squeezing the window of 120 into 60 would leave 6 pixels, and stretching the one of 30
        // would give 24.
        Assert.Equal(Enumerable.Range(24, 12), Enumerable.Range(0, 60).Where(x => picture.At(x, 30) == "FF0000FF"));
    }

    [Theory]
    [InlineData(3.6f, 2, 4)] // 864 pixels: surface and outline of two triangles each
    [InlineData(2, 2, 2)] // 480
    [InlineData(1.2f, 2, 2)] // 288
    [InlineData(0.6f, 1, 1)] // 144: no outline any more
    [InlineData(0.5f, 1, 0)] // 120
    public void Small_meshes_are_drawn_with_fewer_triangles(float size, int draws, int triangles)
    {
        using var app = TestApp.Start(new AppOptions { WindowWidth = 960, WindowHeight = 960 });
        AddCamera("Camera", 0);
        // Dividing by the root of 2 makes the diagonal of the square as long as size. With 960
        // pixels for 4 units that is 240 per unit: 3.6 * 240 = 864.
        var thing = AddSquare("Thing", 0, Vector3.Zero, size / MathF.Sqrt(2), "Red");
        // The coarse levels go into a copy, not into the mesh that Primitive returned.
        thing.Mesh = thing.Mesh!.Copy();
        // Three levels with the first triangle of two, then an empty one. The number of triangles
        // thus tells which kind of level was drawn, and the number of draws whether the outline
        // was.
        for (var level = 0; level < 3; level++)
            thing.Mesh.CoarseLevels.Add([thing.Mesh.Parts[0][..3]]);
        thing.Mesh.CoarseLevels.Add([
            [],
        ]);
        thing.Mesh.Apply();
        thing.SharedMaterials = [new Material(Shader.Find("Engine/Toon")!)];

        app.Frames(1);
        app.Picture();

        var counts = AppHost.Current.Window.Gpu.Counts;
        // Size 2 gives two draws of one triangle each, surface and outline. At 0.5 the empty level
        // is reached: a draw is still counted, but without triangles.
        Assert.Equal((draws, triangles), (counts.Draws, counts.Triangles));
    }

    [Fact]
    public void Only_the_visible_parts_of_a_landscape_are_drawn()
    {
        using var app = TestApp.Start(new AppOptions { WindowWidth = 90, WindowHeight = 90 });
        AddCamera("Camera", 0);
        // Two walls of 60 x 60 squares, one before the camera and one as far behind it.
        const int across = 60;
        var mesh = new Mesh();
        var corners = new List<int>();
        var points = new List<Vector3>();
        // The camera stands at Z -5 and looks towards greater Z, so the wall at -20 is never in
        // view.
        foreach (var z in (float[])[0, -20])
        {
            for (var i = 0; i < across * across; i++)
            {
                var at = new Vector3(i % across - across / 2, i / across - across / 2, z);
                // Each square brings six points of its own, so its corners are simply the next six
                // numbers. They must be taken before the points are added, while points.Count is
                // still the first of them.
                corners.AddRange(Enumerable.Range(points.Count, 6));
                points.AddRange([at, at + Vector3.UnitY, at + Vector3.UnitX, at + Vector3.UnitX, at + Vector3.UnitY, at + new Vector3(1, 1, 0)]);
            }
        }
        mesh.Positions = [.. points];
        mesh.Parts.Add([.. corners]);
        // The coarse level repeats the full list. A low count can therefore come only from leaving
        // out parts, not from a simpler level.
        mesh.CoarseLevels.Add([mesh.Parts[0]]);
        mesh.Apply();
        var walls = AddSquare("Walls", 0, Vector3.Zero, 1, "Lime");
        walls.Mesh = mesh;

        app.Frames(1);
        var picture = app.Picture();

        Assert.All([(1, 1), (45, 45), (88, 1), (88, 88)], at => Assert.Equal("00FF00FF", picture.At(at.Item1, at.Item2)));
        // Both walls have 2 * 3600 * 2 = 14400 triangles, and a quarter, 3600, is allowed. Drawing
        // the front wall whole would already take 7200.
        Assert.InRange(AppHost.Current.Window.Gpu.Counts.Triangles, 2, corners.Count / 3 / 4);
    }

    [Fact]
    public void Canvases_can_be_textures_that_others_show_in_the_same_frame()
    {
        using var app = TestApp.Start(new AppOptions { WindowWidth = 60, WindowHeight = 40 });
        var inner = AddCanvas("Inner", CanvasPlace.Screen, null);
        // Sends this canvas into a texture instead of the window; the outer canvas shows it below.
        inner.Target = new RenderTarget(60, 40);
        AddImage(inner, new Vector2(30, 30), "Red");
        // A canvas inside another one has no target of its own and must end up in the same
        // texture, above the red image.
        var above = new SceneObject("Above", inner.Owner).Add<Canvas>();
        above.Layer = UiLayer.Window;
        AddImage(above, new Vector2(10, 10), "Blue");
        var screen = new SceneObject("Image", AddCanvas("Outer", CanvasPlace.Screen, null).Owner).Add<TextureImage>();
        screen.Owner.Rect.SetSize(new Vector2(60, 40));
        screen.Texture = inner.Target;

        app.Frames(1);
        var picture = app.Picture();

        // Blue covers 25 to 35 and red 15 to 45. At 50 the texture is empty and only black is
        // left. One frame has to do, so the inner canvas must be drawn before the outer one.
        Assert.Equal(["0000FFFF", "FF0000FF", "000000FF"], new[] { 30, 40, 50 }.Select(x => picture.At(x, 20)));
    }

    [Fact]
    public void A_camera_switched_on_for_one_frame_takes_a_photo_with_a_transparent_background()
    {
        using var app = TestApp.Start(new AppOptions { WindowWidth = 60, WindowHeight = 40 });
        // The square covers X and Y from 0 to 2, which is the upper right quarter of the photo,
        // and is half transparent.
        AddSquare("Half", 0, new Vector3(1, 1, 0), 2, "#FF800080").SharedMaterials[0].Shader = Shader.Find("Engine/Sprite")!;
        var camera = AddCamera("Photo", 0);
        camera.Enabled = false;
        camera.Clear = CameraClear.Color;
        camera.Background = Color.Clear;

        var photo = app.Finish(TakeAsync());

        // Colour and alpha arrive unchanged. Plain alpha blending over an empty background would
        // weaken both, to about 80400040.
        Assert.Equal(["00000000", "FF800080"], [photo.At(5, 5), photo.At(30, 30)]);

        async Task<ImageTexture> TakeAsync()
        {
            var target = RenderTarget.Borrow(40, 40, 24);
            camera.Target = target;
            camera.Enabled = true;
            // The camera draws during the frame, so its target may be read only after this wait.
            await App.Frame.Yield(Stage.EndOfFrame);
            camera.Target = null;
            camera.Enabled = false;
            var photo = new ImageTexture(40, 40);
            photo.ReadFrom(target, new Rect(0, 0, 40, 40));
            // Comes after the reading and after the camera has let go of the target, since from
            // here on others may borrow it.
            target.Return();
            return photo;
        }
    }

    [Fact]
    public void Commands_work_on_what_their_camera_has_drawn_before_its_canvases()
    {
        using var app = TestApp.Start(new AppOptions { WindowWidth = 60, WindowHeight = 40 });
        var camera = AddCamera("Camera", 0);
        camera.Clear = CameraClear.Color;
        camera.Background = new Color(1, 0, 0);
        AddImage(AddCanvas("Over", CanvasPlace.Camera, camera), new Vector2(10, 10), "White");
        var kept = new RenderTarget(6, 4);
        var turnColors = new Material(App.Graphics.Shaders.Add(TurnColors, "turn.glsl"));
        var commands = new CameraCommands();
        commands.Borrow("Small", 6, 4);
        // The order counts. Small takes the red picture and becomes green, and kept turns that
        // into blue. Were the picture itself turned first, kept would end up red.
        commands.Draw(CameraCommands.Picture, "Small", turnColors);
        commands.Draw("Small", kept, turnColors);
        // Source and target are the same picture here, and it still has to be turned exactly once.
        commands.Draw(CameraCommands.Picture, CameraCommands.Picture, turnColors);
        commands.Return("Small");
        camera.Attach(commands);

        app.Frames(1);
        var picture = app.Picture();
        var last = new ImageTexture(6, 4);
        last.ReadFrom(kept, new Rect(0, 0, 6, 4));

        // Red becomes green, green becomes blue.
        Assert.Equal(["00FF00FF", "FFFFFFFF", "0000FFFF"], [picture.At(2, 2), picture.At(30, 20), last.At(2, 2)]);
    }

    [Fact]
    public void Shaders_can_read_the_depth_of_opaque_objects()
    {
        using var app = TestApp.Start(new AppOptions { WindowWidth = 60, WindowHeight = 40 });
        var camera = AddCamera("Camera", 0);
        camera.Clear = CameraClear.Color;
        camera.DepthTexture = true;
        // From 0 to 10 the depth is a tenth of the distance. The ground is 5 away from the camera
        // at Z -5, which gives 0.5 or 80 in hex.
        camera.Near = 0;
        camera.Far = 10;
        AddSquare("Ground", 0, new Vector3(1, 0, 0), 2, "Red");
        // Covers both pixels that are read. It is 4 away, so 66 instead of 80 would mean that its
        // own depth had got into the texture.
        AddSquare("Water", 0, new Vector3(0, 0, -1), 4, "Blue").SharedMaterials = [new Material(App.Graphics.Shaders.Add(ShowDepth, "depth.glsl"))];

        app.Frames(1);
        var picture = app.Picture();

        // The ground lies half way, behind it there is nothing.
        Assert.Equal(["FFFFFFFF", "808080FF"], [picture.At(20, 20), picture.At(40, 20)]);
    }

    /// <summary>
    /// Nothing is set again between the two frames, so meshes, textures, shaders and the sprite all
    /// have to reach the new device by themselves for the pictures to match byte by byte.
    /// </summary>
    [Fact]
    public void A_lost_graphics_device_leaves_no_trace_in_the_picture()
    {
        using var app = TestApp.Start(new AppOptions { WindowWidth = 60, WindowHeight = 40 });
        AddCamera("Camera", 0).Clear = CameraClear.Color;
        var texture = new ImageTexture(2, 1);
        texture.Pixels.Fill(200);
        AddSquare("Square", 0, Vector3.Zero, 2, "White").SharedMaterials[0].Set("_MainTex", texture);
        AddImage(AddCanvas("Over", CanvasPlace.Screen, null), new Vector2(6, 6), "Blue").Sprite = new Sprite(texture, new Rect(0, 0, 2, 1), default);
        app.Frames(1);
        var before = app.Picture();

        AppHost.Current.Window.DropContext();
        app.Frames(1);

        Assert.Equal(before.Pixels.ToArray(), app.Picture().Pixels.ToArray());
    }

    /// <summary>
    /// Shows two units up and down from the centre, so a window 40 pixels high has ten pixels per
    /// unit. The tests derive their pixel positions from this. Only layer 0 is seen until a test
    /// changes LayerSet.
    /// </summary>
    private static Camera AddCamera(string name, float depth)
    {
        var camera = new SceneObject(name).Add<Camera>();
        camera.Owner.Position = new Vector3(0, 0, -5);
        camera.Depth = depth;
        camera.LayerSet = 1;
        camera.OrthographicSize = 2;
        camera.Background = new Color(0.5f, 0.5f, 0.5f);
        return camera;
    }

    /// <summary>
    /// Makes a new material each time, so that a test can change the shader or the values of one
    /// square alone. The assertion stops a misspelt colour here instead of in a puzzling picture.
    /// Pure green is "Lime", as "Green" is darker by the web names.
    /// </summary>
    private static MeshRenderer AddSquare(string name, int layer, Vector3 position, float size, string color)
    {
        var square = new SceneObject(name) { Layer = layer }.Add<MeshRenderer>();
        square.Owner.Position = position;
        square.Owner.LocalScale = new Vector3(size);
        square.Mesh = Mesh.Primitive(MeshShape.Quad);
        square.SharedMaterials = [new Material(Shader.Find("Engine/Unlit")!)];
        Assert.True(Color.TryParse(color, out var parsed));
        square.SharedMaterials[0].Set("_Color", parsed);
        return square;
    }

    private static Canvas AddCanvas(string name, CanvasPlace place, Camera? camera)
    {
        var canvas = new SceneObject(name).Add<Canvas>();
        canvas.Place = place;
        canvas.Camera = camera;
        return canvas;
    }

    /// <summary>
    /// The size is in pixels and the image sits in the middle of its canvas: 20 wide in a window of
    /// 60 covers 20 to 40.
    /// </summary>
    private static Image AddImage(Canvas canvas, Vector2 size, string color)
    {
        var image = new SceneObject("Image", canvas.Owner).Add<Image>();
        image.Owner.Rect.SetSize(size);
        Assert.True(Color.TryParse(color, out var parsed));
        image.Color = parsed;
        return image;
    }
}
