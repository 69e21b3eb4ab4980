/*
 * Keeps the loading cover up while the window lives, or until an error arrives, and starts the
 * action stored in LoadingService.
 */
namespace Tesmira.Features;

/// <summary>A window that only waits: see <see cref="LoadingService"/>.</summary>
public sealed class LoadingPresenter : AbstractPresenter
{
    [Inject]
    private readonly LoadingService _loadingService;

    [Inject]
    private readonly LoadingCover _loadingCover;

    [Inject]
    private readonly ErrorHandler _errorHandler;

    protected override void OnStart()
    {
        var hold = _loadingCover.Hold().AddTo(this);
        _errorHandler.OnError.Subscribe(_ => hold.Dispose()).AddTo(this);
        // Runs last, so that an error it raises at once already finds the subscription above.
        _loadingService.SomeAction?.Invoke();
    }
}
