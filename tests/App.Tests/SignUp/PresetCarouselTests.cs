/*
 * Opens the sign-up window on a tall screen, then makes the screen wide, and each time measures
 * how far the chosen preset lies from the middle of its carousel.
 */
using Engine;

namespace Tesmira.Features;

public class PresetCarouselTests
{
    [Fact]
    public void The_chosen_face_stays_in_the_middle_when_the_window_becomes_wide()
    {
        using var view = new TestView();
        App.Screen.SetSize(700, 900);
        var canvas = new SceneObject("Canvas").Add<Canvas>();
        canvas.ReferenceSize = new Vector2(375, 667);
        var window = view.Get<Container>().Instantiate(App.Assets.Load<ObjectTemplate>("Tesmira/Prefabs/SignUp/SignUpWindow")!, canvas.Owner);
        var carousel = window.GetBelow<PresetCarousel>(inactiveToo: true)!;
        carousel.Setup(count: 4, selectedIndex: 1);
        view.App.Frames(3);
        Assert.Equal(0, DistanceFromMiddle(), 1f);

        App.Screen.SetSize(1280, 800);
        view.App.Frames(3);
        Assert.Equal(0, DistanceFromMiddle(), 1f);

        // Index 1 belongs to Preset2, since the names count from one. Zero means centred.
        float DistanceFromMiddle() => window.Find("Preset2")!.Rect.OnScreen().Center.X - carousel.Owner.Rect.OnScreen().Center.X;
    }
}
