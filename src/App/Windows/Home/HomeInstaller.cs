namespace Tesmira.Features;

/// <summary>The window from which everything begins.</summary>
public static class HomeInstaller
{
    public static void Install(Container container)
    {
        container.Bind<HomeViewModel>().Transient();
        container.Resolve<AbstractPresenterFactory>().Register(WindowType.Home, "Tesmira/Prefabs/HomeWindow");
    }
}
