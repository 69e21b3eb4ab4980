/*
 * Taps the middle of the screen and watches when AvatarGesture wants the interface hidden. Open
 * prepares a main camera and an avatar, lets two seconds pass and returns the property that both
 * tests read.
 */
using Engine;

namespace Tesmira.Features;

public sealed class ScreenTouchTests
{
    [Fact]
    public void Only_a_tap_after_a_pause_hides_the_interface()
    {
        using var view = new TestView();
        var isHidden = Open(view);
        var middle = new Vector2(App.Screen.Width, App.Screen.Height) / 2;
        view.App.Tap(middle);
        Assert.True(isHidden.Value);
        view.App.Tap(middle);
        Assert.False(isHidden.Value);
        // This tap follows at once on the one that brought the interface back, so it does nothing.
        // Two seconds later the same tap hides it.
        view.App.Tap(middle);
        Assert.False(isHidden.Value);
        view.App.Seconds(2);
        view.App.Tap(middle);
        Assert.True(isHidden.Value);
    }

    [Fact]
    public void A_finger_under_which_the_interface_comes_back_does_not_hide_it_again()
    {
        using var view = new TestView();
        var isHidden = Open(view);
        var observer = Engine.App.Scene.Get<ScreenTouchObserver>()!;
        // The finger goes down while the observer is off, so the observer meets only its release,
        // which must not count as a tap.
        observer.Enabled = false;
        view.App.Finish(AppDriver.HoldAsync(new Vector2(App.Screen.Width, App.Screen.Height) / 2));
        observer.Enabled = true;
        view.App.Finish(AppDriver.LetGoAsync());
        view.App.Frames();
        Assert.False(isHidden.Value);
    }

    private static ReactiveProperty<bool> Open(TestView view)
    {
        new SceneObject("Camera").Add<Camera>().Main = true;
        view.Router.ResetAvatar();
        view.App.Seconds(2);
        return view.Get<AvatarGesture>().ShouldUiHidden;
    }
}
