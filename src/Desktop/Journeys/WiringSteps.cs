namespace Tesmira.Desktop;

internal static class WiringSteps
{
    /// <summary>Resolves every binding, and creates every window with its services, without activating it.</summary>
    [Step("resolve-everything")]
    public static void ResolveEverything()
    {
        var container = MainInstaller.View;
        container.ResolveEverything();
        var windows = container.Resolve<AbstractPresenterFactory>();
        var inactiveParent = new SceneObject("Windows") { Active = false };
        foreach (var type in Enum.GetValues<WindowType>().Where(windows.Has))
            windows.Create(type, inactiveParent);
        inactiveParent.Destroy();
    }
}
