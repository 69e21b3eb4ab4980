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
        _errorHandler.OnError.Subscribe(_ => _loadingCover.Hide()).AddTo(this);
        _loadingCover.Show();
        _loadingService.SomeAction?.Invoke();
    }

    protected override void OnDestroy() => _loadingCover.Hide();
}
