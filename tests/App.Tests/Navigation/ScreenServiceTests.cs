/*
 * Checks which name ScreenService reports as windows, particular screens and dialogs open and
 * close. A dialog goes before a particular screen, and that before the window. Dialogs and
 * particular screens are registered with a stream whose next value means that they have closed.
 */
namespace Tesmira.Features;

public class ScreenServiceTests
{
    [Fact]
    public void The_current_screen_is_the_topmost_dialog_or_particular_screen_or_window()
    {
        using var view = new TestView();
        var screens = view.Get<ScreenService>();
        var settings = new Subject<int>();
        var first = new Subject<Unit>();
        var second = new Subject<Unit>();
        screens.SetCurrentWindow(WindowType.Live);
        screens.SetCurrentParticularScreen(ParticularScreenType.StreamingSettings, settings);
        screens.SetDialog(DialogType.GachaPurchaseConfirm, first);
        screens.SetDialog(DialogType.GachaResult, second);
        // The older dialog closes first, which must not remove the newer one from the top.
        first.OnNext(Unit.Default);
        Assert.Equal("GachaResult", screens.CurrentScreenName);
        second.OnNext(Unit.Default);
        Assert.Equal("StreamingSettings", screens.CurrentScreenName);
        settings.OnNext(0);
        Assert.Equal("Streaming", screens.CurrentScreenName);
        screens.SetCurrentWindow(WindowType.Download);
        Assert.Equal(["StatusBar/SetColor black", "Screen/Notify AssetDownload"], view.Host.Received.TakeLast(2));
    }

    [Fact]
    public void Settings_may_close_after_the_services_have_ended()
    {
        var closed = new Subject<int>();
        ScreenService screens;
        using (var view = new TestView())
        {
            screens = view.Get<ScreenService>();
            screens.SetCurrentWindow(WindowType.Live);
            screens.SetCurrentParticularScreen(ParticularScreenType.StreamingSettings, closed);
        }
        // The view and its services are gone by now, so this late signal must neither throw nor
        // bring back the window's name.
        closed.OnNext(0);
        Assert.Equal("Unknown", screens.CurrentScreenName);
    }
}
