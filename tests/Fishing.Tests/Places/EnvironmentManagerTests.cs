/*
 * Checks that EnvironmentManager resets the global wind burst power when its scene object is
 * deactivated, since a graphics global would otherwise outlast the scene that set it.
 */
using Engine;

namespace Tesmira.Fishing;

public class EnvironmentManagerTests
{
    [Fact]
    public void Wind_gusts_end_with_their_scene()
    {
        using var app = TestApp.Start();
        var squall = new SceneObject("Squall");
        squall.Add<EnvironmentManager>();
        Assert.True(App.Graphics.Globals.GetFloat("WindBurstsPower") > 0);

        squall.Active = false;

        Assert.Equal(0, App.Graphics.Globals.GetFloat("WindBurstsPower"));
    }
}
