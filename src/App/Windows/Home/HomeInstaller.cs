namespace Tesmira.Features;

/// <summary>The window from which everything begins.</summary>
public static class HomeInstaller
{
    public static void Install(Container container)
    {
        container.Bind<HomeViewModel>().Transient();
        container
            .Resolve<AbstractPresenterFactory>()
            .Register(
                new(WindowType.Home, "Tesmira/Prefabs/HomeWindow")
                {
                    ScreenName = static () => "AvatarHome",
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
