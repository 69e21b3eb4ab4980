/// <summary>
/// Renders small scenes of flat squares and reads single pixels back, to check where cameras put
/// objects and when they show them. Each test starts its own app, builds cameras and squares with
/// the two helpers at the end, runs frames and compares colours as hex text. Where a test looks for
/// an object, camera.ToScreen turns its position into the pixel to read, so the camera and the
/// picture must agree on the direction of both axes.
/// </summary>
public class CameraPictureTests
{
    /// <summary>
    /// Equals the background that AddCamera sets, so reading it means that nothing was drawn at
    /// that pixel.
    /// </summary>
    private const string Sky = "0000FFFF";

    /// <summary>Nothing here is symmetric, so a flip of any kind shows.</summary>
    [Theory]
    [InlineData(1)]
    [InlineData(0.65f)]
    public void A_camera_renders_objects_the_right_way_round(float detail)
    {
        using var app = TestApp.Start(new AppOptions { WindowWidth = 200, WindowHeight = 160 });
        var camera = AddCamera(new Vector3(0, 0, -10));
        camera.Detail = detail;
        AddSquare("Left", new Vector3(-2, 1, 0), new Color(1, 0, 0));
        // One unit behind Left at the same X and Y: white would show at (-2, 1) if the nearer
        // square did not cover it.
        AddSquare("Hidden", new Vector3(-2, 1, 1), new Color(1, 1, 1));
        // Half a turn shows the camera the back of the square, which must not be drawn, so sky is
        // expected at (2, -1).
        AddSquare("Turned", new Vector3(2, -1, 0), new Color(0, 1, 0)).Owner.LocalAngles = new Vector3(0, 180, 0);
        // A negative scale turns the order of the corners round as well, yet this square has to
        // stay visible from the front.
        AddSquare("Mirrored", new Vector3(2, 1, 0), new Color(0, 1, 0)).Owner.LocalScale = new Vector3(-1, 1, 1);
        app.Frames(1);

        var picture = app.Picture();

        Assert.Equal("FF0000FF", At(new Vector3(-2, 1, 0)));
        Assert.Equal("00FF00FF", At(new Vector3(2, 1, 0)));
        Assert.Equal(Sky, At(new Vector3(2, -1, 0)));
        Assert.Equal(Sky, At(new Vector3(-2, -1, 0)));

        string At(Vector3 position)
        {
            var pixel = camera.ToScreen(position);
            return picture.At((int)pixel.X, (int)pixel.Y);
        }
    }

    /// <summary>Forty are more than fit into one draw call; the mirrored one has its other side in front.</summary>
    [Fact]
    public void Equal_meshes_are_drawn_instanced_each_at_its_position()
    {
        using var app = TestApp.Start(new AppOptions { WindowWidth = 100, WindowHeight = 80 });
        var camera = AddCamera(new Vector3(0, 0, -12));
        // Eight columns from X -7 to 7 and five rows from Y -4 to 4, two units apart. Without
        // ToList each loop below would run the query again and add forty more squares.
        var squares = Enumerable.Range(0, 40).Select(i => AddSquare("Square", new Vector3(i % 8 * 2 - 7, i / 8 * 2 - 4, 0), Color.White)).ToList();
        // AddSquare makes a material for each square; only with a common one can they share a
        // draw.
        foreach (var square in squares)
            square.SharedMaterials = squares[0].SharedMaterials;
        squares[7].Owner.LocalScale = new Vector3(-1, 1, 1);
        app.Frames(1);

        var picture = app.Picture();

        foreach (var square in squares)
        {
            var pixel = camera.ToScreen(square.Owner.Position);
            Assert.Equal("FFFFFFFF", picture.At((int)pixel.X, (int)pixel.Y));
            // One unit to the right is the middle of the gap between neighbours, so a square drawn
            // at a wrong place is noticed.
            Assert.Equal(Sky, picture.At((int)camera.ToScreen(square.Owner.Position + Vector3.UnitX).X, (int)pixel.Y));
        }
        // At most 32 squares share a draw, and the mirrored one has its own.
        Assert.InRange(AppHost.Current.Window.Gpu.Counts.Draws, 3, 5);
    }

    [Fact]
    public void Objects_shown_only_for_a_capture_do_not_appear_on_the_screen()
    {
        // The second camera is disabled and draws only through the explicit call, and the square
        // is active only around that call.
        using var app = TestApp.Start(new AppOptions { WindowWidth = 100, WindowHeight = 80 });
        var camera = AddCamera(new Vector3(0, 0, -10));
        var other = AddCamera(new Vector3(0, 0, -10));
        other.Enabled = false;
        var square = AddSquare("Passing", Vector3.Zero, new Color(1, 0, 0));
        square.Owner.Active = false;
        app.Frames(1);

        square.Owner.Active = true;
        var target = new RenderTarget(50, 50);
        App.Graphics.Draw(other, target);
        square.Owner.Active = false;

        var picture = new ImageTexture(50, 50);
        picture.ReadFrom(target, new Rect(0, 0, 50, 50));
        Assert.Equal(("FF0000FF", Sky), (picture.At(25, 25), picture.At(2, 2)));
        Assert.Equal(Sky, app.Picture().At(50, 40));
    }

    [Fact]
    public void Preparing_an_object_does_not_show_it()
    {
        using var app = TestApp.Start(new AppOptions { WindowWidth = 100, WindowHeight = 80 });
        AddCamera(new Vector3(0, 0, -10)).Main = true;
        var square = AddSquare("Late", Vector3.Zero, new Color(1, 0, 0));
        square.Owner.Active = false;
        app.Picture();

        // The square is inactive before and after the preparation, so red may appear only once it
        // is activated and a frame has run.
        app.Finish(App.Graphics.PrepareAsync(square.Owner));

        Assert.Equal(Sky, app.Picture().At(50, 40));
        square.Owner.Active = true;
        app.Frames(1);
        Assert.Equal("FF0000FF", app.Picture().At(50, 40));
    }

    private static Camera AddCamera(Vector3 position)
    {
        var camera = new SceneObject("Camera").Add<Camera>();
        camera.Owner.Position = position;
        camera.Clear = CameraClear.Color;
        camera.Background = new Color(0, 0, 1);
        return camera;
    }

    private static MeshRenderer AddSquare(string name, Vector3 position, Color color)
    {
        var renderer = new SceneObject(name).Add<MeshRenderer>();
        renderer.Owner.Position = position;
        renderer.Mesh = Mesh.Primitive(MeshShape.Quad);
        var material = new Material(Shader.Find("Engine/Unlit")!);
        material.Set("_Color", color);
        renderer.SharedMaterials = [material];
        return renderer;
    }
}
