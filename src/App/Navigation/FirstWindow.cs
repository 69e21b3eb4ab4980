namespace Tesmira.Features;

/// <summary>
/// What the user sees first, after the download or at once: the first launch option that applies, in the order of this list,
/// else Home.
/// </summary>
public sealed class FirstWindow(AppDataHolder appDataHolder, EventTracker eventTracker, ClientRenderingTransition clientRenderingTransition)
{
    public void Open(Router router)
    {
        if (clientRenderingTransition.TransitionIfNeeded(router))
            return;
        TellOfMissingScreen(appDataHolder.LaunchOption.Type);
        router.ResetHome();
    }

    private void TellOfMissingScreen(string wanted)
    {
        if (wanted is not ("" or "Home"))
            eventTracker.LogErrorItem(EventTracker.ErrorItemScreenMissing, wanted);
    }
}
