/*
 * Drives the router through host messages and direct calls, then compares the top window, the
 * windows in the scene and what the host was told. Transition replaces the open windows, Push lays
 * one over them and Pop takes the top one away. The scene catches up with the router a little
 * later, so tests run some frames before counting windows. A launch reads AppData, which a test
 * therefore sets before sending the message.
 */
using Engine;

namespace Tesmira.Features;

public class RouterTests
{
    [Fact]
    public void Windows_lie_above_one_another_and_the_host_hears_which_is_on_top()
    {
        using var view = new TestView();
        view.SendFromHost("Vantor", "Launch");
        Assert.Equal((WindowType.Download, 30), (view.Router.Top, view.FrameRate));
        view.Router.Transition(WindowType.Home);
        Assert.Equal((WindowType.Home, true), (view.Router.Top, view.IsKeptOn));
        view.Router.Push(WindowType.Settings);
        // The screen is kept on for Home but not for Settings, even with Home still open beneath.
        Assert.False(view.IsKeptOn);
        view.App.Frames();
        // Home and Settings; the download window went with the transition.
        Assert.Equal(2, Windows);

        view.Router.Pop();
        view.App.Frames();
        Assert.Equal((WindowType.Home, 1, "Screen/Notify AvatarHome"), (view.Router.Top, Windows, view.Host.Received[^1]));
        Assert.True(view.IsKeptOn);
        view.Router.Transition(WindowType.Settings);
        view.App.Frames();
        Assert.Equal((WindowType.Settings, 1), (view.Router.Top, Windows));
        // The refused transition must leave the open window in place, as the next check shows.
        Assert.Throws<ArgumentException>(() => view.Router.Transition(WindowType.None));
        Assert.Equal(WindowType.Settings, view.Router.Top);
        // The first Pop removes the last window; the second finds none and must do no harm.
        view.Router.Pop();
        view.Router.Pop();
        Assert.Equal("Screen/Notify Unknown", view.Host.Received[^1]);
    }

    [Fact]
    public void The_host_can_close_the_view_with_everything_pending_and_open_it_again()
    {
        using var view = new TestView();
        view.SendFromHost("Vantor", "Launch");
        // A repeated launch must not open a second window.
        view.SendFromHost("Vantor", "Launch");
        view.App.Frames();
        Assert.Equal(1, Windows);
        // Leaves a dialog unanswered and the loading cover held, so that closing has to cancel the
        // one and take away the other.
        var question = view.Get<DialogFactory>().MakeConfirmDialog().ShowDialogAsync("?", false, CancellationToken.None);
        view.Get<LoadingCover>().Hold();
        view.App.Seconds(0.5f);

        view.SendFromHost("VantorView", "RequestClose");
        Assert.Equal(("VantorView/Close", false), (view.Host.Received[^1], view.IsKeptOn));
        Assert.ThrowsAny<OperationCanceledException>(() => view.App.Finish(question));
        view.App.Frames();
        Assert.Equal((0, false, false), (Windows, ScreenTouchBlock.IsAnyOpen, view.Get<LoadingCover>().IsShown));

        // The new language shows that reopening reads the app data afresh.
        view.AppData = """{"NativeState":{"Language":"de"}}""";
        view.SendFromHost("Vantor", "Launch");
        Assert.Equal((WindowType.Download, "de"), (view.Router.Top, Localizer.GetLanguageString()));
    }

    [Theory]
    [InlineData("Room", WindowType.Room)]
    [InlineData("PhotoShoot", WindowType.Photography)]
    [InlineData("Nowhere", WindowType.Home)]
    public void The_launch_option_names_the_first_window(string launchOption, WindowType expected)
    {
        using var view = new TestView();
        // Opening the real window would need more than this test provides, so a small one stands
        // in for it and can be counted by Windows.
        view.MakeSmall(expected);
        view.Router.Open(new LaunchOption { Type = launchOption });
        view.App.Frames(2);
        Assert.Equal(expected, view.Router.Top);
    }

    [Fact]
    public void A_small_view_is_drawn_as_it_is_but_photos_have_the_size_of_the_quality()
    {
        using var view = new TestView();
        var screen = view.Get<IScreenController>();
        screen.SetGraphicQuality(GraphicQuality.Middle);
        // The view keeps its own 405 by 720 although the quality asks for 720 by 1280. Both have
        // the same shape, 0.5625 wide for a height of 1.
        Assert.Equal(((405, 720), (720, 1280)), (view.Resolution, screen.CurrentScreenSize.CurrentValue));
    }

    [Fact]
    public void A_view_that_cannot_open_goes_back_to_the_host()
    {
        using var view = new TestView { AppData = "nonsense" };
        view.SendFromHost("Vantor", "Launch");
        // The failed launch reports an error quoting the bad data, which the test has to expect.
        // The valid launch afterwards proves that the router is not stuck in its closed state.
        view.App.ExpectError("'nonsense'");
        Assert.Equal(("VantorView/Close", true), (view.Host.Received[^1], view.Router.IsCloseState));
        view.AppData = "{}";
        view.SendFromHost("Vantor", "Launch");
        Assert.Equal(WindowType.Download, view.Router.Top);
    }

    [Theory]
    [InlineData("", WindowType.Home, 0.2f)]
    [InlineData("SignUp", WindowType.Loading, -1.4f)] // its window waits for the avatar
    [InlineData("Tutorial", WindowType.Download, 0)]
    public void The_launch_option_decides_the_first_window_and_where_the_camera_stands(string option, WindowType first, float cameraZ)
    {
        using var view = new TestView();
        var camera = new SceneObject("Camera").Add<Camera>();
        camera.Main = true;
        // With the download recorded as done and the start from it switched off, the launch option
        // alone decides. Tutorial still begins with the download window.
        view.Get<DownloadService>().UpdateLastAssetDownloadSucceeded();
        view.Router.GoToVantorCloseState(startFromDownload: false);
        // Three dollar signs make the triple braces the placeholder, so the JSON's own closing
        // pair stays text. SignUp gives {"LaunchOption":{"Type":"SignUp"}}.
        view.AppData = $$$"""{"LaunchOption":{"Type":"{{{option}}}"}}""";
        view.SendFromHost("Vantor", "Launch");
        Assert.Equal(first, view.Router.Top);
        Assert.Equal(cameraZ, camera.Owner.LocalPosition.Z, 0.001f);
    }

    [Fact]
    public void A_window_that_waits_for_the_avatar_opens_once_even_if_the_view_restarts_meanwhile()
    {
        using var view = new TestView();
        view.MakeSmall(WindowType.SignUp);
        var signUp = new LaunchOption { Type = "SignUp" };
        view.Router.Open(signUp);
        view.Router.GoToAssetDownload();
        view.Router.Open(signUp);
        // Both Open calls have been waiting for this signal. The restart must have dropped the
        // first wait, or two windows would open.
        view.Get<AvatarService>().LocalAvatarOnceConstructed.Value = true;
        view.App.Frames();
        Assert.Equal((WindowType.SignUp, 1), (view.Router.Top, Windows));
    }

    [Fact]
    public void A_closed_view_no_longer_receives_host_messages()
    {
        using var view = new TestView();
        view.End();
        // Counted after the end, because ending the view may itself send messages to the host.
        var receivedCount = view.Host.Received.Count;
        view.SendFromHost("Vantor", "Launch");
        Assert.Equal((0, receivedCount), (Windows, view.Host.Received.Count));
    }

    private static int Windows => App.Scene.GetAll<SmallWindow>().Count();
}
