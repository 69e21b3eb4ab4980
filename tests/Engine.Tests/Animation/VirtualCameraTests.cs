/*
 * Checks how a CameraBrain moves its Camera to the view of one of several VirtualCameras, and how
 * it adapts to the window's shape. The At helper makes views that differ in X, so the camera's X
 * tells which view is showing and how far a blend has come.
 */
namespace Engine.Tests;

public class VirtualCameraTests
{
    [Fact]
    public void The_highest_priority_shows_then_the_last_activated_and_blends_begin_at_the_current_view()
    {
        using var app = TestApp.Start();
        var camera = new SceneObject("camera").Add<Camera>();
        var brain = camera.Owner.Add<CameraBrain>();
        brain.BlendSeconds = 0.5f;
        brain.BlendEase = Ease.Linear;
        var first = At(10);
        var second = At(20);
        second.FieldOfView = 30;
        app.Frames();
        // The first view appears without a blend, and of two equal priorities the later one wins.
        Assert.Equal((second, 20, 30), (brain.Showing, camera.Owner.Position.X, camera.FieldOfView));

        first.Priority = 11;
        // Half of a linear blend of 0.5 s: X from 20 to 10 gives 15.
        app.Seconds(0.25f);
        Assert.Equal((15, 45), (MathF.Round(camera.Owner.Position.X), MathF.Round(camera.FieldOfView)));
        first.Owner.Destroy(); // the way back begins in the middle of the way there
        app.Seconds(0.25f);
        // Starting from 15, half of the way to 20 is 17.5. A blend that began at the first view's
        // 10 would only reach 15.
        Assert.InRange(camera.Owner.Position.X, 17, 18.5f);
        app.Seconds(0.3f);
        Assert.Equal(20, camera.Owner.Position.X);

        brain.BlendSeconds = 0;
        var third = At(30);
        app.Frames();
        Assert.Equal(30, camera.Owner.Position.X);
        second.Owner.Active = false;
        second.Owner.Active = true;
        app.Frames();
        Assert.Equal(second, brain.Showing);

        var ship = new SceneObject("ship");
        var star = new SceneObject("star") { Position = new Vector3(20, 5, 0) };
        second.Follow = ship;
        second.LookAt = star;
        ship.Position = new Vector3(0, 1, 0);
        app.Frames();
        // The view keeps its distance from the ship and rises with it by 1. The star is then
        // straight above, so Forward points up.
        Assert.Equal((new Vector3(20, 1, 0), 1), (camera.Owner.Position, MathF.Round(camera.Owner.Forward.Y, 4)));
        Assert.NotEqual(third, brain.Showing);
    }

    [Fact]
    public void A_narrower_window_than_usual_shows_the_same_width()
    {
        using var app = TestApp.Start();
        var camera = new SceneObject("camera").Add<Camera>();
        camera.Owner.Add<CameraBrain>().UsualAspect = 9f / 16;
        At(0);
        var atTheSide = new Vector3(1, 0, 4);
        // This is the usual 9:16. At 1200 high, an unchanged vertical angle would enlarge
        // everything by 1.25 and push the point outwards.
        app.Resize(540, 960);
        app.Frames();
        var place = camera.ToScreen(atTheSide).X;
        app.Resize(540, 1200);
        app.Frames();
        Assert.Equal(place, camera.ToScreen(atTheSide).X, 0.5f);
    }

    private static VirtualCamera At(float x) => new SceneObject("view") { Position = new Vector3(x, 0, 0) }.Add<VirtualCamera>();
}
