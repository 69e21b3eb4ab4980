/*
 * Checks that switching off an object with an EnvironmentManager sets the wind burst power in the
 * graphics globals back to zero.
 */
using Engine;

namespace Tesmira.Fishing;

public class EnvironmentManagerTests
{
    [Fact]
    public void The_gusts_of_a_scene_end_with_it()
    {
        using var app = TestApp.Start();
        var squall = new SceneObject("Squall");
        squall.Add<EnvironmentManager>();
        Assert.True(App.Graphics.Globals.GetFloat("WindBurstsPower") > 0);

        squall.Active = false;

        Assert.Equal(0, App.Graphics.Globals.GetFloat("WindBurstsPower"));
    }
}
