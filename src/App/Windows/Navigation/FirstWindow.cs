/*
 * Picks the window by testing the launch option against a table, whose rows also say how to open
 * it. Open first lets the client rendering transition take over, then sets the closet's mode, and
 * only then opens a window, so that a closet finds its mode in place. When the wanted window has
 * to wait, the Loading window stands in and runs a stored action that puts the wanted one in its
 * place.
 */
namespace Tesmira.Features;

/// <summary>What the user sees first, after the download or at once: the window that the launch option asks for, else Home.</summary>
public sealed class FirstWindow(
    AppDataHolder appDataHolder,
    AbstractPresenterFactory windows,
    LoadingService loadingService,
    ClosetService closetService,
    AvatarService avatarService,
    ClientRenderingTransition clientRenderingTransition
)
{
    private static readonly (Func<LaunchOption, bool> MatchType, WindowType Window, Opening Opening)[] Transitions =
    [
        (TutorialLaunchOption.MatchType, WindowType.Closet, Opening.AtOnce),
        (PhotoShootLaunchOption.MatchType, WindowType.Photography, Opening.BehindCover),
        (ClosetLaunchOption.MatchType, WindowType.Closet, Opening.AfterAvatar),
        (GachaLaunchOption.MatchType, WindowType.Closet, Opening.AfterAvatar),
        (ClusterExporterLaunchOption.MatchType, WindowType.Exporter, Opening.AtOnce),
        (AvatarCameraLaunchOption.MatchType, WindowType.AvatarCamera, Opening.AfterAvatar),
        (FormSubmissionLaunchOption.MatchType, WindowType.FormSubmissionList, Opening.AtOnce),
        (VosselLaunchOption.MatchType, WindowType.Vossel, Opening.AtOnce),
        (AvatarStampLaunchOption.MatchType, WindowType.AvatarStamp, Opening.AtOnce),
        (MiniAvatarLaunchOption.MatchType, WindowType.MiniAvatar, Opening.AtOnce),
        (ProfileAvatarLaunchOption.MatchType, WindowType.ProfileAvatar, Opening.AtOnce),
        (AvatarShopLaunchOption.MatchType, WindowType.Closet, Opening.AfterAvatar),
        (SignUpLaunchOption.MatchType, WindowType.SignUp, Opening.AfterAvatar),
        (FurnitureGachaLaunchOption.MatchType, WindowType.FurnitureGacha, Opening.AtOnce),
        (RoomLaunchOption.MatchType, WindowType.Room, Opening.AtOnce),
    ];

    /// <summary>
    /// AtOnce doesn't wait for the avatar, AfterAvatar does, and BehindCover shows the Loading
    /// window first, whose action then moves on to the target.
    /// </summary>
    private enum Opening
    {
        AtOnce,
        AfterAvatar,
        BehindCover,
    }

    public void Open(Router router)
    {
        if (clientRenderingTransition.TransitionIfNeeded(router))
            return;
        var option = appDataHolder.LaunchOption;

        // Set at every opening: a view that the host closed in the middle of trying on must not leave its mode behind.
        closetService.CustomMode.Value = new ClosetCustomMode(ClosetModeOf(option));
        // The first match wins. Without one, window is the default WindowType, and Home opens as
        // long as nothing is registered under that value. A matching window that isn't registered
        // leads to Home too.
        var (_, window, opening) = Transitions.FirstOrDefault(transition => transition.MatchType(option));
        if (!windows.Has(window))
            router.ResetHome();
        else if (opening == Opening.BehindCover)
            loadingService.ResetTransition(() => router.Transition(window));
        else if (opening == Opening.AfterAvatar)
            OpenAfterAvatar(router, window);
        else
            router.ResetTo(window);
    }

    /// <summary>The Loading window covers a longer wait, and makes the host give way.</summary>
    private void OpenAfterAvatar(Router router, WindowType window)
    {
        // Comes before the push because it closes all windows. The wait ends without a result if
        // all are closed again, so a late avatar can't open a window in a closed view.
        var avatarIsThere = router.ResetAvatar();
        if (avatarService.LocalAvatarOnceConstructed.Value)
            router.Push(window);
        else
            loadingService.Transition(() => avatarIsThere.Subscribe(_ => router.Transition(window)));
    }

    /// <summary>
    /// Several options share the Closet window, and this mode tells gacha and shop from the rest.
    /// </summary>
    private static ClosetMode ClosetModeOf(LaunchOption option) =>
        GachaLaunchOption.MatchType(option) ? ClosetMode.Gacha
        : AvatarShopLaunchOption.MatchType(option) ? ClosetMode.AvatarShop
        : ClosetMode.Default;
}
