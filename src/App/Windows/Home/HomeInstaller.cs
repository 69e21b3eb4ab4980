/*
 * Registers the home window with the window factory: its prefab, its screen behaviour and the
 * entry points that lead to it.
 */
namespace Tesmira.Features;

/// <summary>The home window and its entry points, such as the download of all assets.</summary>
public static class HomeInstaller
{
    public static void Install(Container container)
    {
        // Each resolve makes a new model, so its loading flag belongs to one view; what must
        // outlast that view is kept in services such as LiveService.
        container.Bind<HomeViewModel>().Transient();
        // Resolved right here, so the factory must be bound before this runs.
        container
            .Resolve<AbstractPresenterFactory>()
            .Register(
                new(WindowType.Home, "Tesmira/Prefabs/HomeWindow")
                {
                    ScreenName = static () => "AvatarHome",
                    HidesOnTap = true,
                    KeepsScreenOn = true,
                    EntryPoints =
                    [
                        new("DirectRandomCollabLive"),
                        new("AssetDownloadAll")
                        {
                            BeginsWithDownload = true,
                            Tile = new("Icons/download_2_fill", Label.HostEntryDownloadAll, Order: 90),
                        },
                        new("AssetClearCache") { BeginsWithDownload = true, Tile = new("Icons/delete_2_fill", Label.HostEntryClearCache, Order: 91) },
                    ],
                }
            );
    }
}
