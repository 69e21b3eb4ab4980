/*
 * Setup runs once and binds the rows, the shared values and the timer; Begin then starts a
 * ranking, and AddItemList appends its pages. The rows read the entries and the current ranking
 * whenever they are drawn, so both must be in place before the list is told its count. The
 * player's own row arrives separately, from the presenter or, for viewers, from the host's shared
 * value. The timer switches that row's text, and the scroll offset goes from the owner to the
 * viewers.
 */
using System.Globalization;

namespace Tesmira.Fishing;

/// <summary>The rows of a ranking, above the player's own row. Viewers see the owner's, and their list scrolls with the owner's.</summary>
public sealed class RankingListView : ModalManageViewBase
{
    /// <summary>The last rank that wins.</summary>
    private const int BorderOfWinner = 4;

    /// <summary>Rows below the visible ones that count as reached, so that the next page is there in time.</summary>
    private const int RowsAhead = 5;

    [Inject]
    private readonly PlayerManager _playerManager;

    [Inject]
    private readonly DownloadImageManager _images;

    [Authored]
    private readonly RowList _rankingList;

    [Authored]
    private readonly RankingItem _selfRow;

    [Authored]
    private readonly TextGraphic _headerTitle;

    [Authored]
    private readonly TextGraphic _headerText;

    [Authored]
    private readonly TextGraphic _rewardInfo;

    [Authored]
    private readonly SceneObject _splashImage;

    [Authored]
    private readonly SceneObject _emptyText;

    [Authored]
    private readonly float _scoreDisplayInterval = 3;

    private readonly List<VodoRankingEntity> _entries = [];
    private SynchronizedValue<VodoRankingEntity?> _selfData = null!;
    private RankingViewEntity? _viewEntity;
    private VodoRankingEntity? _self;

    /// <summary>
    /// Turns the index of the last visible row into a rank and looks ahead: index 24 gives 24 + 1 +
    /// 5 = 30, which makes the presenter request more once 30 ranks are loaded.
    /// </summary>
    public Observable<int> CurrentLastRank => App.Frame.Watch(() => _rankingList.LastVisible + 1 + RowsAhead);

    public void Setup()
    {
        // The ranking can't be null here, because entries are only added after Begin has set it.
        _rankingList.Bind<RankingItem>(
            (row, index) =>
                row.SetupDisplayData(_entries[index], _images, _viewEntity!.ShouldDisplayBorderLine && _entries[index].Rank == BorderOfWinner)
        );
        _selfData = Synchronized.Retained<VodoRankingEntity?>("RankingView_selfData");
        if (!IsPlayer)
            _selfData.GetReactivePropertyOfHost().WhereNotNull().Subscribe(SetSelfData).AddTo(this);
        // Starts as true because rows are first drawn with their score; with an interval of 3
        // seconds, the missing points appear after 3 and the score returns after 6.
        var showsScore = true;
        Observable
            .Interval(TimeSpan.FromSeconds(_scoreDisplayInterval))
            .Subscribe(_ =>
            {
                showsScore = !showsScore;
                SetupScoreContext(showsScore);
            })
            .AddTo(this);
        ShareScroll();
    }

    /// <summary>Empties the list for this ranking.</summary>
    public void Begin(RankingViewEntity entity)
    {
        _viewEntity = entity;
        _headerTitle.Text = GameLocalizer.GetString(entity.HeaderTitleLabel ?? "");
        _headerText.Text = entity.HeaderTextLabel ?? "";
        _rewardInfo.Text = GameLocalizer.GetString(entity.RewardInfoLabel ?? "");
        _rewardInfo.Owner.Active = entity.ShouldDisplayRewardInfo;
        _splashImage.Active = entity.ShouldDisplaySplashImage;
        // Entries and row count are emptied together, so that no row asks for an index that is
        // gone.
        _entries.Clear();
        _rankingList.Show(0, fromTop: true);
    }

    public void AddItemList(IEnumerable<VodoRankingEntity> targetData)
    {
        _entries.AddRange(targetData);
        // The entries must be added first, since showing the new count can draw rows that read
        // them. Whether the list is empty is decided only here, when a page has arrived.
        _rankingList.Show(_entries.Count);
        _emptyText.Active = _entries.Count == 0;
    }

    public void SetSelfData(VodoRankingEntity entity)
    {
        _self = entity;
        _selfData.SetValue(entity);
        _selfRow.SetupDisplayData(entity, _images);
    }

    /// <summary>Shares the scrolled distance, not the fraction: a viewer may have loaded fewer pages than the owner.</summary>
    private void ShareScroll()
    {
        // Sent as text in the invariant culture, so that 12.5 reads the same on a device that
        // writes decimals with a comma.
        var position = Synchronized.Transient<string?>("RankingView_ScrollPosition");
        var culture = CultureInfo.InvariantCulture;
        if (_playerManager.IsOwner)
            Observable.Interval(TimeSpan.FromSeconds(0.1)).Subscribe(_ => position.SetValue(_rankingList.Offset.ToString(culture))).AddTo(this);
        // Guests who play scroll their own list; only viewers are locked to the owner's.
        if (IsPlayer)
            return;
        _rankingList.BlockTouches();
        position
            .GetReactivePropertyOfHost()
            .Subscribe(text =>
            {
                // Null or unreadable text leaves the list where it is. The second check is needed
                // because NaN and infinity parse successfully.
                if (float.TryParse(text, culture, out var offset) && float.IsFinite(offset))
                    _rankingList.Offset = offset;
            })
            .AddTo(this);
    }

    /// <summary>A player who isn't among the winners sees, in turn, their score and the points that they lack.</summary>
    private void SetupScoreContext(bool showsScore)
    {
        // Ranks up to 4 keep their plain score, and so does a rank of 0, which stands for no rank.
        if (_viewEntity is not { ShouldSwitchScore: true } || _self is not { Rank: > BorderOfWinner } self)
            return;
        // The subtraction binds tighter than the ??: if rank 4 has 1,200 points and the player
        // 950, 250 are missing, and if no loaded entry has rank 4, the result is 0.
        var missing = _entries.Find(static entry => entry.Rank == BorderOfWinner)?.Score - self.Score ?? 0;
        _selfRow.SetupScoreData(
            showsScore ? $"{self.Score:#,0}" : GameLocalizer.GetFormattedString("common_ui_ranking_label_remaining_points", $"{missing:#,0}")
        );
    }
}

/// <summary>
/// Serves both as a row of the list and as the player's own row, which never gets the border line.
/// </summary>
public sealed class RankingItem : PersonRow
{
    [Authored]
    private readonly RankBadge _rankBadge;

    [Authored]
    private readonly TextGraphic _textScore;

    [Authored]
    private readonly SceneObject _borderLine;

    public void SetupDisplayData(VodoRankingEntity entry, DownloadImageManager images, bool isLastWinner = false)
    {
        ShowPerson(entry.NickName, entry.IconUrl, images);
        _rankBadge.Show(entry.Rank);
        _borderLine.Active = isLastWinner;
        // Puts the score back, so a row that was showing the missing points displays its score
        // until the next switch.
        SetupScoreData($"{entry.Score:#,0}");
    }

    public void SetupScoreData(string context) => _textScore.Text = context;
}
