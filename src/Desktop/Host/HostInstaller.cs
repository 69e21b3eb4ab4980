/*
 * Maps the host-service interfaces to their desktop classes once Install is given the container,
 * so that code asking for an interface needs no reference to the desktop class.
 */
namespace Tesmira.Desktop;

/// <summary>Binds the services that a phone's host would supply.</summary>
internal static class HostInstaller
{
    public static void Install(Container container)
    {
        container.Bind<INativeInterfaceOutput>().To<DesktopNativeInterfaceOutput>().Single();
        // The one Transient binding here; the others are Single, so their users share an instance.
        container.Bind<IAppDataAdapter>().To<DesktopAppDataAdapter>().Transient();
        container.Bind<IDeviceUtil>().To<DesktopDeviceUtil>().Single();
        container.Bind<IAppPermission>().To<DesktopAppPermission>().Single();
        container.Bind<ITrackingCamera, IDisposable>().To<HostTracker>().Single();
        container.Bind<IRawScreenController>().To<DesktopScreen>().Single();
        container.Bind<UserPortrait, IDisposable>().To<UserPortrait>().Single().Eager();
    }
}
