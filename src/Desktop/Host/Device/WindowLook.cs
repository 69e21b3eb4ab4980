namespace Tesmira.Desktop;

/// <summary>Sets the window's icon, the user's name in its title, and the wallpaper beside the pages of a wide window.</summary>
internal sealed class WindowLook : HostHandler
{
    public override void Install()
    {
        App.Screen.Decorate(
            App.Assets.Load<ImageTexture>("Tesmira/Images/Window/Icon.png")!,
            App.Assets.Load<Texture>("Tesmira/Images/Window/Wallpaper.png")!
        );
        Host.Profile.WhereNotNull().Subscribe(static user => App.Screen.Title = $"{user.Name} - Tesmira").AddTo(this);
    }
}
