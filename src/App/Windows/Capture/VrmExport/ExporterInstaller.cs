/*
 * Binds the services of the VRM export and registers its window together with the tile that leads
 * to it. The window is registered at once, so the installer needs a container that can already
 * resolve the window factory.
 */
namespace Tesmira.Features;

/// <summary>Avatars as VRM files: for the partner platform, and for showing them here.</summary>
public static class ExporterInstaller
{
    public static void Install(Container container)
    {
        container.Bind<ClusterServer>().Transient();
        container.Bind<ClusterAvatarRepository>().Transient();
        // The export window gets this one to make the VRM file and also to upload the archive.
        container.Bind<ExportService>().Single();
        container.Bind<AdhocVrmExportService>().Single();
        container.Bind<VrmAvatarRepository>().Single();
        container
            .Resolve<AbstractPresenterFactory>()
            .Register(
                new(WindowType.Exporter, "Tesmira/Prefabs/ExporterWindow")
                {
                    ScreenName = static () => "Exporter",
                    HasDarkStatusBar = true,
                    EntryPoints = [new("ClusterExporter") { Tile = new("Icons/share_forward_fill", Label.HostEntryExport, Order: 70) }],
                }
            );
    }
}
