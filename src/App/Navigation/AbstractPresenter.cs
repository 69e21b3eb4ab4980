namespace Tesmira.Features;

/// <summary>Base of every window: it stands on the root of the window's template.</summary>
public abstract class AbstractPresenter : Component
{
    [Inject]
    private readonly DisposableHelper _disposableHelper = null!;

    /// <summary>The router that opened the window.</summary>
    protected Router Router { get; private set; } = null!;

    public void SetRouter(Router router) => Router = router;

    protected override void OnDisable() => _disposableHelper.Clear();
}
