namespace Tesmira.Desktop;

/// <summary>The window as the display. Its picture is as wide as the quality asks for, but never wider than the window shows.</summary>
internal sealed class DesktopScreen : IRawScreenController
{
    public (int Width, int Height) GetVantorViewSize() => (App.Screen.Width, App.Screen.Height);

    public void SetResolutionAndFrameRate((int Width, int Height) resolution, int frameRate) => App.Screen.TargetFrameRate = frameRate;

    public void KeepScreen(bool on) => App.Screen.KeepAwake = on;
}
