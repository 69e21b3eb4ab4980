/*
 * Hands the live's game presenter its button clicks, close signal and lifetime; each click hides
 * the bottom menu before the presenter hears of it.
 */
namespace Tesmira.Features;

// The games that a live plays.
public sealed partial class LiveRootPresenter
{
    [Authored]
    private readonly Button _liveGameButton;

    [Inject]
    private readonly LiveWindowLiveGamePresenter _liveGamePresenter;

    private void InitializeGames()
    {
        _liveGamePresenter.Initialize(_liveGameButton.Clicked.Do(_ => _controls.HideBottomMenu()), _liveView.OnCloseLiveGame, Lifetime);
        _liveGamePresenter.AddTo(this);
    }
}
