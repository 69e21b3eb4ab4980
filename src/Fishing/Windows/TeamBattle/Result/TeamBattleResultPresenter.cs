/*
 * Turns a battle's results into a verdict and leads through the result screen until it closes.
 * SetupTeamBattleResultView must come before Initialize, which builds a new model, a close token
 * and the subscriptions. CreateTeamBattleResultEntities then stores the verdict in the model and
 * publishes the entries, upon which the presenter sets up the view and starts
 * PlayResultViewingDirection. That method goes through figures, rewards and new spots in turn, and
 * cancelling _close ends its waits.
 */
namespace Tesmira.Fishing;

/// <summary>
/// Cast to int, a member is a key of the result dictionary, so reordering them changes which team
/// is read as the user's own.
/// </summary>
public enum TeamType
{
    Own,
    Opponent,
    None,
}

public sealed record TeamBattleResultPoint(bool IsWin, int MemberNum, float MemberNumExpRatio, bool HasRivalLeft = false);

/// <summary>Sums up the results, which are listed by <see cref="TeamType"/>, and hands them to the screen.</summary>
public sealed class TeamBattleResultModel
{
    private readonly Subject<Dictionary<int, List<TeamBattleResultEntity?>>?> _onGetResult = new();

    public Observable<Dictionary<int, List<TeamBattleResultEntity?>>?> OnGetResultAsObservable => _onGetResult;
    public TeamBattleResultPoint? BattleResult { get; private set; }
    public bool IsWin => BattleResult is { IsWin: true };

    public void CreateTeamBattleResultEntities(Dictionary<int, List<TeamBattleResultEntity?>>? value)
    {
        // No dictionary gives no verdict, and one without the own team a defeat with 0 members.
        // Otherwise the first entry speaks for the team, and members who left aren't counted:
        // three entries with one gone give MemberNum 2. If the first entry is null or the list is
        // empty, it is a defeat with the list's length and a ratio of 1.
        BattleResult = value?.GetValueOrDefault((int)TeamType.Own) switch
        {
            null => value is null ? null : new(false, 0, 0),
            [{ ResultInfo: var first }, ..] team => new(
                first.IsWin,
                team.Count(static player => player is { HasLeft: false }),
                first.MemberNumExpRatio,
                first.HasRivalLeft
            ),
            var team => new(false, team.Count, 1),
        };
        // Published last, because the presenter's subscriber reads BattleResult while OnNext runs.
        SetResultEntityForce(value);
    }

    /// <summary>
    /// Doesn't recompute BattleResult; called directly, it leaves the previous verdict in place.
    /// </summary>
    public void SetResultEntityForce(Dictionary<int, List<TeamBattleResultEntity?>>? value) => _onGetResult.OnNext(value);
}

/// <summary>The end of a battle on every device: the judge, the figures, the watched player's rewards and spots, and the close.</summary>
public sealed class TeamBattleResultPresenter(
    CutSceneController cutSceneController,
    SynchronizedViewManager viewManager,
    PlayerManager playerManager,
    ScreenTransitionController cover
) : IDisposable
{
    /// <summary>For reading the figures, before rewards and new spots cover them.</summary>
    private const float ReadingSeconds = 4;

    private readonly CompositeDisposable _subscriptions = [];
    private TeamBattleResultView _view = null!;
    private CancellationTokenSource? _close;

    /// <summary>The figures can be read, and rewards or new spots follow.</summary>
    private bool _isReading;

    public TeamBattleResultModel? TeamBattleResultModelInstance { get; private set; }

    public void SetupTeamBattleResultView(TeamBattleResultView teamBattleResultView) => _view = teamBattleResultView;

    /// <summary>Called for each result: replaces the subscriptions of the previous one.</summary>
    public void Initialize()
    {
        // Clear, unlike Dispose, leaves the collection open for the subscriptions below.
        _subscriptions.Clear();
        var model = new TeamBattleResultModel();
        TeamBattleResultModelInstance = model;
        _isReading = false;
        _close = CancellationTokenSource.CreateLinkedTokenSource(_view.Lifetime);
        // Kept in a local because OnClose sets the field to null, while a running direction must
        // still see the cancellation.
        var close = _close.Token;
        // Runs for a null result too, whereas the direction below needs entries.
        model.OnGetResultAsObservable.Subscribe(_ => _view.SetupTeamBattleResult(TeamType.Own, model.BattleResult)).AddTo(_subscriptions);
        model.OnGetResultAsObservable.WhereNotNull().Subscribe(result => PlayResultViewingDirection(result, close).Forget()).AddTo(_subscriptions);
        _view.Initialize(playerManager.IsOwner);
        _view.OnClickCloseButtonAsObservable.Subscribe(_ => GoOn()).AddTo(_subscriptions);
    }

    /// <summary>
    /// If ct is cancelled the caller stops waiting, but WaitAsync doesn't stop the animation
    /// itself. Without a model the task is already complete.
    /// </summary>
    public Task PlayJudgeAsync(CancellationToken ct) =>
        TeamBattleResultModelInstance is { } model ? cutSceneController.PlayJudgeAnimationAsync(model.IsWin).WaitAsync(ct) : Task.CompletedTask;

    /// <summary>Completes after <see cref="OnClose"/>.</summary>
    public Task PlayTeamBattleResultAsync(CancellationToken ct) =>
        TeamBattleResultModelInstance is { } model && _close is not null
            ? cutSceneController.PlayTeamBattleResultAsync(model.IsWin, _view.Owner, _close, ct)
            : Task.CompletedTask;

    public void OnClose()
    {
        // A second call does nothing. The field is emptied before Cancel, which can run callbacks
        // at once, so one that leads back here ends at this check.
        if (_close is not { } close)
            return;
        _close = null;
        cover.SlideIn().Forget();
        close.Cancel();
    }

    public void Dispose() => _subscriptions.Clear();

    /// <summary>Whoever has read the figures early must not miss what follows.</summary>
    private void GoOn()
    {
        // During the reading time a press just ends the wait in PlayResultViewingDirection, and
        // the rewards or spots come early. A press after that closes the screen.
        if (_isReading)
            _isReading = false;
        else
            OnClose();
    }

    private async Task PlayResultViewingDirection(Dictionary<int, List<TeamBattleResultEntity?>> result, CancellationToken close)
    {
        await App.Frame.Until(() => _view.Running, close);
        await _view.PlayDirectionAsync(TeamType.Own, result, close);
        if (
            result.GetValueOrDefault((int)TeamType.Own)?.Find(entity => entity?.PumloId == playerManager.GetMonitorPlayerPumloId()) is not { } watched
        )
            return;
        // Spectators don't get the reward view of the player they watch, but the new spots are
        // still passed on below.
        var hasRewards = watched.ReceivedRewardList.Count > 0 && !playerManager.IsAudience;
        _isReading = hasRewards || watched.LocationEntityList != null;
        // Ends at once if nothing is to follow, otherwise at a press of the button or when the
        // reading time is up.
        await App.Frame.Until(() => !_isReading, ReadingSeconds, close);
        // When the time has run out the flag is still set, and the next press would be taken for
        // the end of the reading instead of closing.
        _isReading = false;
        if (hasRewards)
            await viewManager.OpenGetSeasonPassRewardView(
                watched.FeatureRewardList,
                watched.ReceivedRewardList,
                close,
                (watched.UserLevel.PrevLevel, watched.UserLevel.CurrentLevel)
            );
        // The new spots wait until neither reward view is open, so that they don't play underneath
        // one.
        await App.Frame.Until(
            () => viewManager.GetView("RewardAcquisitionPerformanceView") == null && viewManager.GetView("RewardItemListView") == null,
            close
        );
        await _view.PlayLocationUnlockAsync(watched.LocationEntityList, close);
    }
}
