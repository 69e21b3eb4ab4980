/*
 * Shows the search that MatchingManager runs and leads from the pairing into the battle.
 * OnInitialize subscribes to the status, fills in the own team and starts AwaitOpponent, which
 * waits in the background. OnStatus switches music and footer, and sets _isOver when the search
 * ends without a pairing. At Finished, AwaitOpponent has MatchingView show the opponents and the
 * count-down, and then asks the manager to start the battle. MatchingView keeps a clock of its
 * own, which changes nothing but the text.
 */
namespace Tesmira.Fishing;

/// <summary>The screen of the search for an opponent: both teams, the count-down, and then the start of the battle.</summary>
public sealed class MatchingPresenter : ModalManagePresenterBase
{
    [Inject]
    private readonly HideViewReasonManager _hideViewReasonManager;

    [Inject]
    private readonly MatchingManager _matchingManager;

    [Inject]
    private readonly VodoFooter _footer;

    /// <summary>The search that this screen shows has ended; another may have begun.</summary>
    private bool _isOver;

    public override string DisplayName => GameLocalizer.GetString("common_label_matcing");
    public override HideViewReason[] IgnoreHideViewReasons => [HideViewReason.OpenModalsManagePresenter, HideViewReason.OpenTeamBattleMatchingView];

    private MatchingView View => Owner.Require<MatchingView>();

    /// <summary>Cancels the search, whose status then closes the screen on every device.</summary>
    public override Task OnPressHeadersButton(object? bindData)
    {
        // After Finished the button has no effect, as the battle is about to start.
        if (PlayerManager.IsOwner && _matchingManager.CurrentMatchingStatus != MatchingStatus.Finished)
            _matchingManager.MatchingCancel();
        return Task.CompletedTask;
    }

    /// <summary>If the screen closes during a search, the harbour's music and footer come back, and the owner's device cancels the search.</summary>
    public override void Dispose()
    {
        _hideViewReasonManager.Remove(HideViewReason.OpenTeamBattleMatchingView);
        // IsSearching alone isn't enough: after a timeout and a retry the status is InMatching
        // again, and the old screen, disposed late, would cancel the new search. After Finished
        // nothing is undone either, because the battle follows.
        if (_isOver || !_matchingManager.IsSearching)
            return;
        ReturnToHarbour();
        _matchingManager.MatchingCancel();
    }

    protected override Task OnInitialize(ModalBindData modalBindData)
    {
        _hideViewReasonManager.Add(HideViewReason.OpenTeamBattleMatchingView, () => !Alive);
        _footer.SetFooterDisplayType(VodoFooterDisplayType.None);
        // The property emits its current value on subscription, so a search already under way
        // starts the music and hides the footer at once.
        _matchingManager.OnMatchingStatus.WhereNotNull().Subscribe(bridge => OnStatus(bridge.Status)).AddTo(this);
        // Not awaited, because it waits for the screen to be visible and for the search to finish,
        // which would hold up this method.
        AwaitOpponent().Forget();
        var data = modalBindData.BindData as MatchingBindData ?? new();
        View.SetMatchingProgressCount(data.TimeoutInSecond);
        return View.SetMyTeamIcons(data.MyTeamUserInfoList ?? []);
    }

    private void OnStatus(MatchingStatus status)
    {
        if (status == MatchingStatus.InMatching)
        {
            SoundManager.PlayBGM(VodoSoundNames.BgmMatching01).Forget();
            _footer.Hide();
        }
        if (status == MatchingStatus.Cancel)
            SoundManager.PlaySE(VodoSoundNames.SeButtonBack01);
        // InMatching goes on, Finished leads to the battle, and ErrorDialogClose follows a status
        // that has already ended the search. The others, such as Timeout or MemberChange, end it
        // here.
        if (status is MatchingStatus.InMatching or MatchingStatus.Finished or MatchingStatus.ErrorDialogClose)
            return;
        _isOver = true;
        ReturnToHarbour();
    }

    private void ReturnToHarbour()
    {
        SoundManager.PlayBGM(VodoSoundNames.BgmMarina01).Forget();
        // Undoes both changes to the footer: Hide from OnStatus and the None type from
        // OnInitialize.
        _footer.Show(VodoFooterDisplayType.Common);
        _footer.SetFooterDisplayType(VodoFooterDisplayType.Common);
    }

    /// <summary>Waits for the screen too: a team that is paired at once has its opponents before the screen has opened.</summary>
    private async Task AwaitOpponent()
    {
        var opponents = _matchingManager.OnFinishedMatching;
        // Status and opponents arrive separately, so both are checked. The pattern [_, ..] fails
        // for null and for the empty list that a search starts with. Lifetime ends the wait if the
        // screen goes first.
        await App.Frame.Until(
            () => IsVisible && !IsBusy && _matchingManager.CurrentMatchingStatus == MatchingStatus.Finished && opponents.CurrentValue is [_, ..],
            Lifetime
        );
        SubjectChangeHeadersButton.OnNext(ModalHeadersButtonType.TitleOnly);
        await View.SetOpponentTeamIcons(opponents.CurrentValue!);
        await View.CompleteMatching();
        // Not reached if the screen has gone, as CompleteMatching then throws. The manager ignores
        // the call on devices other than the owner's.
        _matchingManager.StartTeamBattle();
    }
}

public sealed class MatchingView : ModalManageViewBase
{
    [Authored]
    private readonly List<MatchingPlayerIcon> _playerIcons = [];

    [Authored]
    private readonly List<MatchingPlayerIcon> _enemyIcons = [];

    [Authored]
    private readonly TextGraphic _matchingProgressText;
    private int _timeoutInSecond = 200;

    public void SetMatchingProgressCount(int timeoutInSecond)
    {
        _timeoutInSecond = timeoutInSecond;
        _matchingProgressText.Text = $"{timeoutInSecond}";
    }

    public Task SetMyTeamIcons(List<MatchingUserInfo> matchingUserInfos) => SetPlayerIcons(_playerIcons, matchingUserInfos);

    public Task SetOpponentTeamIcons(List<MatchingUserInfo> opponentPlayer)
    {
        _matchingProgressText.Owner.Parent!.Active = false;
        return SetPlayerIcons(_enemyIcons, opponentPlayer);
    }

    public async Task CompleteMatching()
    {
        // AnyAsync completes at the first value of the count-down. Without a VodoCountDownUI in
        // the scene there is no wait, and the check below still stops a closed screen from going
        // on.
        if (App.Scene.Get<VodoCountDownUI>() is { } countDown)
            await countDown.PlayCountDown().AnyAsync(Lifetime);
        Lifetime.ThrowIfCancellationRequested();
    }

    protected override async Task OnShow()
    {
        _enemyIcons.ForEach(icon => icon.HideIcon());
        await base.OnShow();
        var ticks = 0;
        Observable
            .Timer(TimeSpan.Zero, TimeSpan.FromSeconds(1))
            .Subscribe(_ =>
            {
                // With 200 seconds the first tick, at zero, shows 200 and the thirtieth after it
                // 170; from 200 on the text stays at 0. The limit is read at each tick, so a later
                // SetMatchingProgressCount still takes effect.
                _matchingProgressText.Text = $"{Math.Max(_timeoutInSecond - ticks, 0)}";
                ticks++;
            })
            .AddTo(this);
    }

    private Task SetPlayerIcons(List<MatchingPlayerIcon> icons, List<MatchingUserInfo> infos)
    {
        // Hidden first because Zip stops at the shorter list: with four icons and three players
        // the fourth stays hidden. WaitAsync ends the wait with the screen but doesn't stop
        // updates already running.
        icons.ForEach(icon => icon.HideIcon());
        return Task.WhenAll(icons.Zip(infos, Fill)).WaitAsync(Lifetime);

        static async Task Fill(MatchingPlayerIcon icon, MatchingUserInfo info)
        {
            // The icon is shown after its update, so that it doesn't appear with an earlier
            // player's data.
            await icon.UpdateIconInfo(info.UserId, info.Level, PlayerAttributeUtility.TryGetAttributeType(info.Attribute));
            icon.ShowIcon();
        }
    }
}
