namespace Tesmira.Features;

/// <summary>Base of every window: it stands on the root of the window's template.</summary>
public abstract class AbstractPresenter : Component
{
    /// <summary>The router that opened the window.</summary>
    protected Router Router { get; private set; } = null!;

    public void SetRouter(Router router) => Router = router;
}
