namespace Tesmira.Features;

/// <summary>
/// What the user sees first, after the download or at once: the first launch option that applies, in the order of this list,
/// else Home.
/// </summary>
public sealed class FirstWindow(ClientRenderingTransition clientRenderingTransition)
{
    public void Open(Router router)
    {
        if (clientRenderingTransition.TransitionIfNeeded(router))
            return;

        router.ResetHome();
    }
}
