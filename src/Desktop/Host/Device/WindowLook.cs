namespace Tesmira.Desktop;

/// <summary>The window's icon, whose it is, and what lies beside pages when it is wide.</summary>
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
