/*
 * Draws the season pass as a list with one row per rank, each with premium and free reward icons.
 * UpdateDisplay sets the number of rows and the unlock button; the list then calls Fill, which
 * reads the rank's state from the season pass manager and hands it to the panel, and the panel to
 * its icons. Taps travel the other way, through one subject shared by all icons, to the presenter.
 * Initialize must come before UpdateDisplay, since it supplies the manager and binds the rows.
 */
namespace Tesmira.Fishing;

/// <summary>One rank, as the list shows it.</summary>
public sealed record SeasonPassRankRewardData(
    int Rank,
    List<RewardDataEntity>? RewardPremium,
    List<RewardDataEntity>? RewardFree,
    bool IsBoughtPremiumPass,
    bool IsReceivedPremium,
    bool IsReceivedFree
);

public sealed class SeasonPassMainView : ModalManageViewBase
{
    [Inject]
    private readonly PlayerManager _playerManager;

    [Authored]
    private readonly RowList _rankList;

    [Authored]
    private readonly GameButton _buttonUnlock;

    [Authored]
    private readonly GameButton _buttonParameter;

    private readonly Subject<RewardDataEntity> _pressIcon = new();
    private SeasonPassManager _pass = null!;

    public Observable<RewardDataEntity> OnPressIcon => _pressIcon;
    public Observable<Unit> OnPressUnlock => _buttonUnlock.Taps(IsPlayer);
    public Observable<Unit> OnPressParameter => _buttonParameter.Taps(IsPlayer);

    public void Initialize(SeasonPassManager seasonPassManager)
    {
        _pass = seasonPassManager;
        // Rows count from 0 and ranks from 1, so row 0 shows rank 1. The second callback prepares
        // a panel's icons, the first fills it with data.
        _rankList.Bind<SeasonPassPanel>((panel, index) => Fill(panel, index + 1), panel => panel.Initialize(_pass, _pressIcon, IsPlayer));
        _rankList.ShareScrollBar("SeasonPassMainView_ScrollBarY", IsPlayer);
    }

    public void UpdateDisplay()
    {
        // A negative MaxRank gives an empty list.
        _rankList.Show(Math.Max(0, _pass.MaxRank));
        _buttonUnlock.SetEnabled(!_pass.IsBoughtSeasonPass);
        _buttonUnlock.Label.Localize(_pass.IsBoughtSeasonPass ? "season_pass_unlocked" : "season_pass_unlock");
    }

    /// <summary>
    /// The level is read when the row is filled, not observed, so a row shows a later rise only
    /// once it is filled again.
    /// </summary>
    private void Fill(SeasonPassPanel panel, int rank) =>
        panel.SetPanelData(
            new(
                rank,
                _pass.GetRewardPremium(rank),
                _pass.GetRewardFree(rank),
                _pass.IsBoughtSeasonPass,
                _pass.GetRewardReceivedPremium(rank),
                _pass.GetRewardReceivedFree(rank)
            ),
            _playerManager.GetUserLevelById(_playerManager.GetMonitorPlayerPumloId()).CurrentValue
        );
}

/// <summary>The row of one rank.</summary>
public sealed class SeasonPassPanel : Component
{
    [Authored]
    private readonly List<SeasonPassRewardIcon> _iconPremium = [];

    [Authored]
    private readonly List<SeasonPassRewardIcon> _iconFree = [];

    [Authored]
    private readonly TextGraphic _textRank;

    [Authored]
    private readonly SceneObject _reached;

    /// <summary>
    /// Subscribes each icon to taps, so it should run once per panel; a second run would report
    /// each tap twice.
    /// </summary>
    public void Initialize(SeasonPassManager seasonPassManager, Subject<RewardDataEntity> onPressIcon, bool isPlayer)
    {
        foreach (var icon in _iconFree.Concat(_iconPremium))
            icon.Initialize(seasonPassManager, onPressIcon, isPlayer);
    }

    public void SetPanelData(SeasonPassRankRewardData record, int nowLevel)
    {
        SetIcon(record.Rank, _iconPremium, record.RewardPremium, record.IsBoughtPremiumPass, record.IsReceivedPremium);
        // Free rewards do not depend on the pass, so they are passed as enabled and never appear
        // locked.
        SetIcon(record.Rank, _iconFree, record.RewardFree, true, record.IsReceivedFree);
        Owner.Name = $"Rank_{record.Rank}";
        _textRank.Text = $"{record.Rank:N0}";
        // At level 5, ranks 1 to 5 are marked as reached and rank 6 is not.
        _reached.Active = nowLevel >= record.Rank;
    }

    /// <summary>
    /// Rewards are matched to icons by position. With three icons and two rewards the third icon is
    /// hidden. A reward with an amount of 0 hides its own icon, and those after it do not move up.
    /// A null list hides all icons of the row, and surplus rewards are only logged.
    /// </summary>
    private static void SetIcon(int rank, List<SeasonPassRewardIcon> icons, List<RewardDataEntity>? rewards, bool isEnabled, bool isReceived)
    {
        foreach (var (position, icon) in icons.Index())
            icon.Set(rewards?.ElementAtOrDefault(position) is { Amount: > 0 } reward ? reward : null, isEnabled, isReceived);
        if (rewards?.Count > icons.Count)
            App.Log.Warning($"Rank {rank} has more rewards than its row can show.");
    }
}

public sealed class SeasonPassRewardIcon : Component
{
    [Authored]
    private readonly Image _imageThumb;

    [Authored]
    private readonly TextGraphic _textAmount;

    [Authored]
    private readonly SceneObject _received;

    [Authored]
    private readonly SceneObject? _locked;

    private SeasonPassManager _pass = null!;
    /// <summary>
    /// Looked up at the moment of the tap, so the single subscription made in Initialize serves
    /// whichever reward the icon shows by then.
    /// </summary>
    private RewardDataEntity? _reward;

    public void Initialize(SeasonPassManager seasonPassManager, Subject<RewardDataEntity> onPressIcon, bool isPlayer)
    {
        _pass = seasonPassManager;
        this.AsButton(isPlayer).Select(_ => _reward).WhereNotNull().Subscribe(onPressIcon.OnNext).AddTo(this);
    }

    public void Set(RewardDataEntity? reward, bool isEnableSeasonPass, bool isReceived)
    {
        _reward = reward;
        // An empty icon is switched off whole, so its old text and picture can stay as they are.
        Owner.Active = reward is not null;
        if (reward is null)
            return;
        _textAmount.Text = DigitUtil.GetNumericStringWithKMBTNotation(reward.Amount, "0.###");
        // A premium reward shows as received only if the pass is bought, whatever the received
        // flag says.
        _received.Active = isReceived && isEnableSeasonPass;
        // The lock is optional; an icon without one shows no locked state.
        if (_locked != null)
            _locked.Active = !isEnableSeasonPass;
        _imageThumb.Replace(cancel => _pass.GetRewardSpriteTask(reward, cancel)).Forget();
    }
}
