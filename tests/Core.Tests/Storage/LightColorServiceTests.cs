/*
 * Checks that a held white light hides colour updates, yet keeps the latest: after the release it
 * is night, not the black set before the hold.
 */
namespace Tesmira.Core;

public class LightColorServiceTests
{
    [Fact]
    public void A_show_is_lit_white_and_the_scene_gets_its_own_light_back()
    {
        var night = new Color(0.3f, 0.3f, 0.8f);
        var service = new LightColorService();
        service.UpdateGlobalLightColor(Color.Black);
        var show = service.HoldWhiteLight();
        service.UpdateGlobalLightColor(night);
        Assert.Equal(Color.White, service.GlobalLightColor.CurrentValue);
        show.Dispose();
        Assert.Equal(night, service.GlobalLightColor.CurrentValue);
    }
}
