/*
 * Connects the game presenter with the rest of the window: it receives its two views and the close
 * button's game-ending stream, and in return it drives the close button's icon and opens the
 * settings menu for the audience or for a member.
 */
namespace Tesmira.Features;

// The games that a live plays.
public sealed partial class LiveRootPresenter
{
    [Authored]
    private readonly LiveGameUiToolKitView _liveGameUiToolKitView;

    [Authored]
    private readonly LiveWindowLiveGameView _liveGameView;

    [Inject]
    private readonly LiveWindowLiveGamePresenter _liveGamePresenter;

    private void InitializeGames()
    {
        _liveGamePresenter.Initialize(_liveGameUiToolKitView, _liveGameView, _liveView.OnCloseLiveGame, Lifetime);
        _liveGamePresenter.LiveType.Subscribe(_liveView.ChangeLiveType).AddTo(this);
        _liveGamePresenter.OnShouldShowAudienceSettingView.Subscribe(_ => _liveSettingPresenter.Open(LiveUserStatus.Audience)).AddTo(this);
        // The role is read when the request arrives, not when subscribing, so the menu fits a role
        // that has changed since.
        _liveGamePresenter.OnShouldShowMemberSettingView.Subscribe(_ => _liveSettingPresenter.Open(_liveControlPresenter.LiveUserStatus)).AddTo(this);
        _liveGamePresenter.AddTo(this);
    }
}
