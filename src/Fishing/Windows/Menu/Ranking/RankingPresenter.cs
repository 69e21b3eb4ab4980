namespace Tesmira.Fishing;

/// <param name="CollabBonusResponse">Handed back to the screen that the collab ranking returns to.</param>
public sealed record RankingBindData(RankingType ScoreType, CollabBonusResponse? CollabBonusResponse = null);

/// <summary>Which ranking is shown, and how. Labels are text keys, except for the period in <c>HeaderTextLabel</c>.</summary>
public sealed record RankingViewEntity(
    RankingType ScoreType,
    string? RankingType = null,
    bool ShouldDisplayBorderLine = false,
    bool ShouldDisplaySplashImage = false,
    bool ShouldDisplayRewardInfo = false,
    bool ShouldSwitchScore = false,
    string? RewardInfoLabel = null,
    string? HeaderTitleLabel = null,
    string? HeaderTextLabel = null,
    string? CloseSeLabel = null
);

/// <summary>A ranking of the season, read page by page as it is scrolled. A viewer reads the one that the owner has open.</summary>
public sealed class RankingPresenter : ModalManagePresenterBase
{
    private const int NumOfDataToLoad = 30;
    private const string RewardText = "common_ui_ranking_header_reward_text";

    [Inject]
    private readonly VodoAPIAdapter _apiAdapter;

    private RankingBindData? _bindData;
    private RankingViewEntity _entity = new(RankingType.None);
    private SynchronizedValue<RankingViewEntity?>? _shared;
    private IRankingAdapter? _adapter;
    private string? _previousTitle;
    private int _lastLoaded;
    private bool _isLoading;

    public override string DisplayName => GameLocalizer.GetString(LabelsOf(_entity.ScoreType).Name);

    private RankingListView View => (RankingListView)ModalManageViewBase;
    private ModalHeader? Header =>
        ViewManager.GetView(ModalHeader.ViewName) is ModalHeader { IsVisible: true, IsAcceptedDestroy: false } header ? header : null;

    public override Task OnPressHeadersButton(object? bindData)
    {
        if (_entity.CloseSeLabel is { } sound)
            SoundManager.PlaySE(sound);
        if (_entity.ScoreType == RankingType.CollaborationPoint)
            SubjectOnPop.OnNext(_bindData is null ? bindData : _bindData.CollabBonusResponse);
        else
            SubjectOnClose.OnNext(default);
        return Task.CompletedTask;
    }

    /// <summary>Clears the shared ranking, so that viewers don't take it for the next one.</summary>
    public override void Dispose()
    {
        _shared?.SetValue(null);
        if (_previousTitle is not null)
            Header?.SetTitle(_previousTitle).Forget();
    }

    protected override async Task OnInitialize(ModalBindData modalBindData)
    {
        _bindData = modalBindData.BindData as RankingBindData;
        _shared = Synchronized.Retained<RankingViewEntity?>("RankingViewEntity");
        View.Setup();
        View.CurrentLastRank.Subscribe(OnLastRankChanged).AddTo(this);
        if (IsPlayer)
        {
            var entity = await CreateRankingViewEntity(_bindData?.ScoreType ?? RankingType.TeamBattleWin);
            _shared.SetValue(entity);
            Open(entity);
            return;
        }
        _shared.GetReactivePropertyOfHost().WhereNotNull().DistinctUntilChanged().Subscribe(Follow).AddTo(this);
        // Waits for the ranking, because the header reads its title when this method returns.
        await App.Frame.Until(() => _adapter is not null, seconds: 3, Lifetime);
    }

    private static (string Name, string Title, string Reward) LabelsOf(RankingType type) =>
        type switch
        {
            RankingType.None => ("", "", ""),
            RankingType.Medal => ("common_label_score_ranking", "common_ui_ranking_header_title", RewardText),
            RankingType.CollaborationPoint => (
                "common_ui_collaboration_ranking_header_label",
                "common_ui_collaboration_ranking_item_name",
                "common_ui_collaboration_ranking_reward_text"
            ),
            RankingType.TeamBattleWin => ("common_label_win_count_ranking", "common_ui_win_count_ranking_header_title", RewardText),
            _ => throw new ArgumentOutOfRangeException(nameof(type)),
        };

    private async Task<RankingViewEntity> CreateRankingViewEntity(RankingType type)
    {
        if (await _apiAdapter.GetRankingInfoList(type.GetRankingTypeKey(), Lifetime) is not [var period, ..])
            return new(RankingType.None, HeaderTextLabel: "ranking info list is empty");
        return new(
            type,
            type.GetRankingTypeKey(),
            ShouldDisplayRewardInfo: true,
            RewardInfoLabel: LabelsOf(type).Reward,
            HeaderTitleLabel: LabelsOf(type).Title,
            HeaderTextLabel: period.GetOpenPeriodText(),
            CloseSeLabel: type == RankingType.CollaborationPoint ? VodoSoundNames.SeButtonBack01 : VodoSoundNames.SeButtonClose01
        );
    }

    /// <summary>Also sets the header's title: a viewer's copy may lie over the stack's screen, or learn late which ranking it is.</summary>
    private void Follow(RankingViewEntity entity)
    {
        Open(entity);
        if (Header is not { } header)
            return;
        if (!WasOpenThisViewFromModalsManagePresenter)
            _previousTitle ??= header.Title;
        header.SetTitle(DisplayName).Forget();
    }

    private void Open(RankingViewEntity entity)
    {
        _entity = entity;
        View.Begin(entity);
        if (entity.RankingType is null)
            return;
        // A viewer hasn't asked for this, so they aren't asked to retry if it fails.
        _adapter = new GameRankingAdapter(IsPlayer ? _apiAdapter : _apiAdapter.Quietly, entity.RankingType);
        _lastLoaded = 0;
        RequestNewData(_adapter).Forget();
        if (IsPlayer)
            ShowOwn(_adapter).Forget();
    }

    private async Task ShowOwn(IRankingAdapter adapter)
    {
        if (await adapter.GetSelfData(Lifetime) is { } own)
            View.SetSelfData(own);
    }

    private void OnLastRankChanged(int rank)
    {
        if (_adapter is not null && rank >= _lastLoaded && !_isLoading)
            RequestNewData(_adapter).Forget();
    }

    private async Task RequestNewData(IRankingAdapter adapter)
    {
        var start = _lastLoaded + 1;
        var end = _lastLoaded + NumOfDataToLoad;
        _isLoading = true;
        Dictionary<int, VodoRankingEntity> page;
        try
        {
            page = await adapter.GetRankingList(start, end, Lifetime);
        }
        finally
        {
            // If another ranking has opened meanwhile, the flag belongs to that one.
            if (adapter == _adapter)
                _isLoading = false;
        }
        if (adapter != _adapter)
            return;
        if (page.Count > 0)
            _lastLoaded = end;
        View.AddItemList(Enumerable.Range(start, NumOfDataToLoad).TakeWhile(page.ContainsKey).Select(rank => page[rank]));
    }
}
