/*
 * Runs a camera shake to its end and checks that the lens then has the shift that other code set
 * during the shake.
 */
using System.Numerics;
using Engine;

namespace Tesmira.Features;

public sealed class PictureShakeTests
{
    [Fact]
    public void Afterwards_the_lens_is_as_others_have_set_it_meanwhile()
    {
        using var app = TestApp.Start();
        var camera = new SceneObject("Camera").Add<Camera>();
        camera.Main = true;
        var impact = new SceneObject("Impact") { Active = false };
        impact.Add<PictureShake>();
        impact.Active = true;
        app.Seconds(0.05f);
        Assert.NotEqual(0, camera.LensShift.Y);

        var beside = new Vector2(0.2f, 0.1f);
        // Writes a single time at the late stage, while the shake is still running.
        using (camera.Owner.Each(Stage.Late, 40).Take(1).Subscribe(_ => camera.LensShift = beside))
            app.Seconds(1);
        Assert.Equal(0, Vector2.Distance(beside, camera.LensShift), 1e-5);
    }
}
