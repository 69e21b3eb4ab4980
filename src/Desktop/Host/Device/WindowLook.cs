namespace Tesmira.Desktop;

/// <summary>The window's icon, and what lies beside the column when it is wide.</summary>
internal sealed class WindowLook : HostHandler
{
    public override void Install() =>
        App.Screen.Decorate(
            App.Assets.Load<ImageTexture>("Tesmira/Images/Window/Icon.png")!,
            App.Assets.Load<Texture>("Tesmira/Images/Window/Wallpaper.png")!
        );
}
