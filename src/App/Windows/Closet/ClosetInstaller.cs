/*
 * Registers the closet's services and comment commands in the container, then its window with the
 * ways to enter it. The entries that open the window all end in OpenAfterAvatar; those for gacha
 * and avatar shop pass through TryOn first, which leaves the mode in the shared ClosetService. The
 * window's screen name is worked out from the state of ClosetService and LiveService when it is
 * asked for, not at installation.
 */
namespace Tesmira.Features;

/// <summary>Dressing the avatar, in the closet's window and on air.</summary>
public static class ClosetInstaller
{
    public static void Install(Container container)
    {
        container.Bind<DebugMarketUiModeService>().Single();
        container.Bind<TriedOnRecord>().Single();
        container.Bind<ClosetService, IDisposable>().To<ClosetService>().Single();
        container.Bind<LiveClosetService>().Single();
        container.Bind<ClosetAdjusterRepository>().Single();
        container.Bind<ClosetAdjusterService>().Single();
        container.Bind<ICommentCommand>().To<AvatarLookCommentCommand>().Transient();
        container.Bind<ICommentCommand>().To<AvatarCommentCommand>().Transient();
        container
            .Resolve<AbstractPresenterFactory>()
            .Register(
                new(WindowType.Closet, "Tesmira/Prefabs/Closet/ClosetWindow")
                {
                    ScreenName = () => ChooseScreenName(container.Resolve<ClosetService>(), container.Resolve<LiveService>()),
                    HidesOnTap = true,
                    KeepsScreenOn = true,
                    EntryPoints =
                    [
                        new("Closet") { Open = OpenAfterAvatar, Tile = new("Icons/coathanger_fill", Label.HomeCloset, Order: 10) },
                        new("Gacha") { Open = (router, window) => TryOn(ClosetMode.Gacha, router, window) },
                        new("AvatarShop") { Open = (router, window) => TryOn(ClosetMode.AvatarShop, router, window) },
                        new("Tutorial") { BeginsWithDownload = true },
                    ],
                }
            );

        void TryOn(ClosetMode mode, Router router, WindowType window)
        {
            // Set before navigation starts, so that code run by the opening window already finds
            // the mode.
            container.Resolve<ClosetService>().CustomMode.Value = new ClosetCustomMode(mode);
            OpenAfterAvatar(router, window);
        }
    }

    private static void OpenAfterAvatar(Router router, WindowType window) => router.ResetToAfterAvatar(window);

    /// <summary>
    /// The first match wins, so the order matters: a new user in gacha mode gives "GachaCloset",
    /// and a new user who is on air gives "SignUpCloset". "LiveCloset" is reached only when none of
    /// the three earlier conditions holds.
    /// </summary>
    private static string ChooseScreenName(ClosetService closetService, LiveService liveService) =>
        closetService.IsModeGacha ? "GachaCloset"
        : closetService.IsModeAvatarShop ? "AvatarShopCloset"
        : closetService.IsNewUser ? "SignUpCloset"
        : liveService.IsOnAir ? "LiveCloset"
        : "Closet";
}
