namespace Tesmira.Features;

public class ScreenServiceTests
{
    [Fact]
    public void A_dialog_is_the_screen_until_it_ends()
    {
        using var app = TestApp.Start();
        var host = new TestHost();
        var screens = new ScreenService(host);
        var (first, second) = (new Subject<Unit>(), new Subject<Unit>());
        screens.SetCurrentWindow(WindowType.Home);
        screens.SetDialog(DialogType.GachaPurchaseConfirm, first);
        screens.SetDialog(DialogType.GachaResult, second);
        first.OnNext(Unit.Default);
        Assert.Equal("GachaResult", screens.CurrentScreenName);
        second.OnNext(Unit.Default);
        Assert.Equal("AvatarHome", screens.CurrentScreenName);
        screens.SetCurrentWindow(WindowType.Download);
        Assert.Equal(["StatusBar/SetColor black", "Screen/Notify AssetDownload"], host.Heard.TakeLast(2));
    }
}
