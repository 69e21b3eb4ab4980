/*
 * Plays a slide animation on a panel while it is inactive, then activates and shows it, and checks
 * that it ends up opaque and where it was placed.
 */
namespace Tesmira.Features;

public sealed class UISlideAnimationTests
{
    /// <summary>The owner's device can make a viewer's show a panel that has never been active.</summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void A_slide_animation_on_an_inactive_panel_keeps_the_panels_position(bool isHiddenFirst)
    {
        using var app = TestApp.Start();
        var panel = new SceneObject("Panel", new SceneObject("Screen").Add<Canvas>().Owner) { Active = false };
        panel.Add<CanvasGroup>();
        var slide = panel.Add<UISlideAnimation>();
        // A position other than zero reveals an animation that takes the wrong resting place.
        panel.Rect.Position = new Vector2(0, 118);

        (isHiddenFirst ? slide.Hide() : slide.Show()).Forget();
        app.Seconds(1);
        panel.Active = true;
        slide.Show().Forget();
        app.Seconds(1);

        Assert.Equal((new Vector2(0, 118), 1f), (panel.Rect.Position, panel.Require<CanvasGroup>().Alpha));
    }
}
