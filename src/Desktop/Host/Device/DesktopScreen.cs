/*
 * Reports the largest size as the view's, whatever resolution was set, while a requested
 * resolution changes the screen's size along with its frame rate.
 */
namespace Tesmira.Desktop;

/// <summary>Gives the view the program's window as its display.</summary>
internal sealed class DesktopScreen : IRawScreenController
{
    public (int Width, int Height) GetVantorViewSize() => App.Screen.Largest;

    public void SetResolutionAndFrameRate((int Width, int Height) resolution, int frameRate)
    {
        App.Screen.SetSize(resolution.Width, resolution.Height);
        App.Screen.TargetFrameRate = frameRate;
    }

    public void KeepScreen(bool on) => App.Screen.KeepAwake = on;
}
