/// <summary>Without a graphics card, what stands still is drawn once and then copied.</summary>
public class StillPictureTests
{
    /// <summary>
    /// Frames drawn without any change, so that the renderer comes to treat the scene as still.
    /// With too few, the checks could pass without a copied picture ever being in use.
    /// </summary>
    private const int LongEnough = 15;

    [Fact]
    public void What_stood_still_shows_each_change_at_once()
    {
        using var app = TestApp.Start(new AppOptions { WindowWidth = 60, WindowHeight = 40 });
        var camera = AddCamera();
        var wall = AddSquare(Vector3.Zero, new Color(1, 0, 0));
        var mover = AddSquare(new Vector3(-1, 0, 1), new Color(0, 1, 0));
        var texture = new ImageTexture(1, 1);
        texture.Pixels.Fill(255);
        texture.Apply();
        wall.SharedMaterials[0].Set("_MainTex", texture);

        // Each call goes on from the state the one before it left, so the order matters. The empty
        // first change checks the starting picture: a red wall with a white texture.
        Check("FF0000FF", () => { });
        Check("0000FFFF", () => wall.SharedMaterials[0].Set("_Color", new Color(0, 0, 1)));
        // 200 is C8 in hex, so the blue wall times the darkened texture gives 0000C8.
        Check("0000C8FF", () => Darken(texture));
        // The override's red wins over the material's blue, while the texture still darkens it.
        Check("C80000FF", () => wall.Overrides = Red());
        // The camera looks along +Z from -5, so the mover at -1 stands in front of the wall and at
        // 1 behind it.
        Check("00FF00FF", () => mover.Owner.Position = new Vector3(0, 0, -1));
        Check("C80000FF", () => mover.Owner.Position = new Vector3(0, 0, 1));
        Check("808080FF", () => camera.Owner.Position += new Vector3(9, 0, 0));
        Check("C80000FF", () => camera.Owner.Position -= new Vector3(9, 0, 0));
        Check("C80000FF", () => AppHost.Current.Window.DropContext());
        // The wall is still at pixel (30, 20): the centre only moves to (31, 21).
        Check("C80000FF", () => app.Resize(62, 42));
        Check("C80000FF", () => App.Graphics.AntiAliasing = 1);
        Check("0000C8FF", () => wall.Overrides = null);
        Check("0000C8FF", () => App.Graphics.AntiAliasing = RenderTarget.DefaultSamples);
        Check("C80000FF", () => wall.Overrides = Red());
        Check("00FF00FF", () => wall.Enabled = false);
        Check("808080FF", () => mover.Owner.Position = new Vector3(9, 0, 0));

        void Check(string color, Action change)
        {
            for (var i = 0; i < LongEnough; i++)
                Show();
            change();
            // The first picture must already show the change, and the one after it must not fall
            // back to an older copy.
            Assert.Equal(color, Show());
            Assert.Equal(color, Show());
        }

        string Show()
        {
            app.Frames(1);
            return app.Picture().At(30, 20);
        }
    }

    [Fact]
    public void Only_what_moves_is_drawn_again()
    {
        using var app = TestApp.Start(new AppOptions { WindowWidth = 60, WindowHeight = 40 });
        var camera = AddCamera();
        camera.OrthographicSize = null;
        camera.LensShift = new Vector2(0.3f, 0);
        AddSquare(Vector3.Zero, new Color(1, 0, 0));
        var mover = AddSquare(new Vector3(-1, 0, 1), new Color(0, 1, 0));
        // After these 30 rounds the lens shift is about 3e-31 and not zero, so the view still
        // changes a little in each frame and must count as still all the same.
        for (var i = 0; i < 2 * LongEnough; i++)
            Draw();
        var gpu = AppHost.Current.Window.Gpu;
        var before = gpu.Counts.Draws;

        Draw();

        // In software only the mover is drawn again, while a graphics card draws both squares in
        // each frame.
        Assert.Equal(gpu.IsSoftware ? 1 : 2, gpu.Counts.Draws - before);

        void Draw()
        {
            mover.Owner.Position += new Vector3(0.01f, 0, 0);
            // The view comes ever nearer to its place.
            camera.LensShift /= 10;
            app.Frames(1);
            app.Picture();
        }
    }

    /// <summary>As skies do, it writes no depth, so what is drawn after it shows even from behind.</summary>
    [Fact]
    public void What_writes_no_depth_still_covers_what_is_drawn_before_it()
    {
        using var app = TestApp.Start(new AppOptions { WindowWidth = 60, WindowHeight = 40 });
        AddCamera();
        var veil = AddSquare(Vector3.Zero, default).SharedMaterials[0];
        veil.Shader = Shader.Find("Engine/Sky")!;
        // The veil comes after the mover, which is in the default queue, but before what is
        // blended. If it were kept in the copy and the mover drawn on top, green would show at the
        // centre.
        veil.Queue = DrawList.FirstBlendedQueue - 1;
        veil.Set("_TopColor", new Color(1, 0, 0));
        veil.Set("_BottomColor", new Color(1, 0, 0));
        var mover = AddSquare(new Vector3(0, 0, 1), new Color(0, 1, 0));
        for (var i = 0; i < LongEnough; i++)
        {
            mover.Owner.Position += new Vector3(0.01f, 0, 0);
            app.Frames(1);
            Assert.Equal("FF0000FF", app.Picture().At(30, 20));
        }
    }

    private static void Darken(ImageTexture texture)
    {
        // Only the three colour bytes of the single pixel change; alpha stays 255.
        texture.Pixels[..3].Fill(200);
        texture.Apply();
    }

    private static ShaderValues Red()
    {
        var values = new ShaderValues();
        values.Set("_Color", new Color(1, 0, 0));
        return values;
    }

    private static Camera AddCamera()
    {
        var camera = new SceneObject("Camera").Add<Camera>();
        camera.Owner.Position = new Vector3(0, 0, -5);
        // Half the visible height: 4 metres fill 40 pixels, so a metre is 10 pixels and a camera
        // moved by 9 sees neither square.
        camera.OrthographicSize = 2;
        camera.Background = new Color(0.5f, 0.5f, 0.5f);
        return camera;
    }

    private static MeshRenderer AddSquare(Vector3 position, Color color)
    {
        var square = new SceneObject("Square") { Position = position }.Add<MeshRenderer>();
        square.Mesh = Mesh.Primitive(MeshShape.Quad);
        // Each square gets a material of its own, so setting a colour on one leaves the other
        // alone.
        square.SharedMaterials = [new Material(Shader.Find("Engine/Unlit")!)];
        square.SharedMaterials[0].Set("_Color", color);
        return square;
    }
}
