/*
 * If the launch option asks to watch a live, resets the avatar, opens the live window and starts
 * the viewer; otherwise changes nothing and returns false.
 */
namespace Tesmira.Features;

/// <summary>Opens the view for somebody who wants to watch a live.</summary>
public sealed class ClientRenderingTransition(AppDataHolder appDataHolder, LivePlayController livePlayController)
{
    public bool TransitionIfNeeded(Router router)
    {
        var option = appDataHolder.LaunchOption;
        // Checked first, because GetMediaId needs an option of this type.
        if (!ClientRenderingViewerLaunchOption.MatchType(option))
            return false;
        router.ResetAvatar();
        router.Transition(WindowType.Live);
        livePlayController.StartClientRenderingViewer(ClientRenderingViewerLaunchOption.GetMediaId(option));
        return true;
    }
}
