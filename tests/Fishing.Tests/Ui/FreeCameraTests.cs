/*
 * Pinches with simulated fingers on a camera that starts outside its zoom limits, and checks that
 * it moves smoothly from there.
 */
using Engine;

namespace Tesmira.Fishing;

public class FreeCameraTests
{
    [Fact]
    public void A_view_below_the_limits_does_not_jump_at_the_first_touch()
    {
        using var app = TestApp.Start();
        var camera = new SceneObject("Camera") { Position = new(0, 1.5f, -2), Angles = new(20, 0, 0) };
        var zoomer = new SceneObject("Zoomer");
        zoomer.Add<TransformGesture>();
        zoomer.Add<TapGesture>();
        zoomer.Add<MultiGameCameraZoomer>().SetTouchCamera(null, camera);
        app.Frames();

        // Two pixels of pinch may move the height by 0.05 at most; a snap to the limit would show
        // here.
        app.Finish(AppDriver.PinchAsync(new(300, 300), 100, 102, 0.1f));
        Assert.InRange(camera.Position.Y, 1.45f, 1.55f);

        app.Finish(AppDriver.PinchAsync(new(300, 300), 100, 200, 0.3f));
        Assert.InRange(camera.Position.Z, -1.5f, 0);
    }
}
