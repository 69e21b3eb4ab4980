/*
 * Fills one team's result table together with the verdict, the two totals and the reason for an
 * unexpected outcome. InitializeTeamBattleResult sets the texts, SetTeamResultIcons fills the
 * column heads, and InitializeTeamBattleResultScore hides the figures, which ApplyAllScoreAsync
 * then brings in row by row. A TeamBattleResultScore is a row and a TeamBattleResultIcon the head
 * of a column; both are matched to players by position in the result list.
 */
namespace Tesmira.Fishing;

/// <summary>
/// The numeric value is an index into _resultScores, and the order matches Titles. A new member
/// needs a row, a title in the same place and a case in GetTeamBattleScore.
/// </summary>
public enum TeamBattleScoreType
{
    Score,
    CatchNum,
    BossCatchNum,
    BossGaugePoint,
    BossAppearTime,
}

/// <summary>One team's table: a column for each player, a row for each <see cref="TeamBattleScoreType"/>.</summary>
[Needs(typeof(UISlideAnimation))]
public sealed class TeamBattleResult : Component
{
    private const float PauseSeconds = 0.1f;
    private static readonly string[] Titles =
    [
        "common_ui_result_label_score",
        "common_ui_result_label_catch_num",
        "common_ui_result_label_boss_catch_num",
        "common_ui_result_label_boss_guage_point",
        "common_ui_result_label_boss_appear_time",
    ];

    [Inject]
    private readonly VodoResourceManager _vodoResourceManager;

    [Inject]
    private readonly VodoFooter _footer;

    [Authored]
    private readonly TextGraphic _verdict;

    [Authored]
    private readonly TextGraphic _bothScores;

    [Authored]
    private readonly TextGraphic _reason;

    [Authored(Count = 5)]
    private readonly List<TeamBattleResultScore> _resultScores = [];

    [Authored]
    private readonly List<TeamBattleResultIcon> _resultIcons = [];

    [Authored]
    private readonly TextGraphic _collabExpText;

    public void InitializeTeamBattleResult(TeamBattleResultPoint? battleResult)
    {
        foreach (var (row, title) in _resultScores.Zip(Titles))
            row.SetTitleText(title);
        // A missing result reads as a defeat.
        _verdict.Localize(battleResult is { IsWin: true } ? "common_ui_result_win" : "common_ui_result_lose");
        // The totals come from the footer, not from the battle result. If it has none, the scores
        // and the reason are left as they were.
        if (_footer.GetScore().CurrentValue is { } score)
        {
            _bothScores.Text = $"{score.MyTeamScore:N0} : {score.OpponentTeamScore:N0}";
            ShowReason(battleResult, score);
        }
        // For a null result the comparison is false, so battleResult can't be null where isCollab
        // is true. A team with one member counted gets no bonus line.
        var isCollab = battleResult?.MemberNum > 1;
        _collabExpText.Owner.Parent!.Active = isCollab;
        if (isCollab)
            _collabExpText.LocalizeFormatted("common_result_exp_collab_boost", battleResult!.MemberNum, battleResult.MemberNumExpRatio);
    }

    /// <summary>
    /// Run before ApplyAllScoreAsync, which turns the figures on again cell by cell; otherwise old
    /// figures would show until their row's turn.
    /// </summary>
    public void InitializeTeamBattleResultScore() => _resultScores.ForEach(row => row.SetEnableResultScoreAll(false));

    public void SetTeamResultIcons(List<TeamBattleResultEntity?> battleResultEntity)
    {
        foreach (var (index, icon) in _resultIcons.Index())
        {
            // With four icons and three entries the fourth column goes off. A null entry keeps its
            // column, but nothing is filled in.
            icon.SetEnableResultIcon(index < battleResultEntity.Count);
            if (battleResultEntity.ElementAtOrDefault(index) is { } entity)
                SetTeamResultIcon(entity, icon).Forget();
        }
    }

    public async Task SetTeamResultIcon(TeamBattleResultEntity entity, TeamBattleResultIcon icon)
    {
        // Level, wins and experience are set before the wait, so they don't depend on how long the
        // face takes to load.
        icon.SetTeamBattleResult(entity);
        icon.SetPlayerIcon(await _vodoResourceManager.LoadAvatarIcon(entity.PumloId ?? "", Defines.ImageSize, Lifetime));
    }

    /// <summary>Shows the scores row by row; only those of the user's own team count up.</summary>
    public async Task ApplyAllScoreAsync(List<TeamBattleResultEntity?> battleResultEntity, bool isMyTeam)
    {
        foreach (var type in Enum.GetValues<TeamBattleScoreType>())
        {
            var row = _resultScores[(int)type];
            var seconds = type == TeamBattleScoreType.Score ? 0.5f : 0.3f;
            // The cells of a row count together, and the next row waits for the slowest. For the
            // own team that makes at most about 0.5 + 4 × 0.3 seconds of counting and 5 × 0.1 of
            // pauses, 2.2 in all. Take drops players beyond the row's cells, whose index
            // SetScoreAsync would find out of range.
            await Task.WhenAll(
                battleResultEntity
                    .Take(row.ResultScoreLength)
                    .Select((entity, index) => row.SetScoreAsync(type, entity?.ResultInfo, index, isMyTeam ? seconds : 0))
            );
            await App.Frame.Delay(PauseSeconds, Lifetime);
        }
    }

    public void Show() => Owner.Require<UISlideAnimation>().Show().Forget();

    public void Hide() => Owner.Require<UISlideAnimation>().Hide().Forget();

    /// <summary>Explains a verdict that doesn't follow from the scores.</summary>
    private void ShowReason(TeamBattleResultPoint? battleResult, VodoFooterBattleScoreData score)
    {
        // The first match wins. A rival's departure is named whatever the scores, and different
        // scores need no reason. At 0 : 0 both teams get the same text, while 500 : 500 is
        // explained by IsWin, where a missing result reads as a lost tie.
        var reason =
            battleResult is { HasRivalLeft: true } ? "battle_result_rival_left"
            : score.MyTeamScore != score.OpponentTeamScore ? null
            : score.MyTeamScore == 0 ? "battle_result_no_score"
            : battleResult is { IsWin: true } ? "battle_result_tie_win"
            : "battle_result_tie_lose";
        // Switches the whole panel, so that a reason from an earlier result doesn't stay on
        // screen.
        _reason.Owner.Parent!.Active = reason is not null;
        if (reason is not null)
            _reason.Localize(reason);
    }
}

public sealed class TeamBattleResultScore : Component
{
    [Authored]
    private readonly TextGraphic _resultTitle;

    [Authored]
    private readonly List<TextGraphic> _resultScore = [];

    public int ResultScoreLength => _resultScore.Count;

    /// <summary>
    /// BossGaugePoint loses its fraction, so 12.9 gives 12. BossAppearTime stays in thousandths of
    /// a second, which SetScoreAsync divides by 1000. The -1 covers values outside the enum.
    /// </summary>
    public static long GetTeamBattleScore(TeamBattleScoreType type, TeamBattleResultInfo info) =>
        type switch
        {
            TeamBattleScoreType.Score => info.Score,
            TeamBattleScoreType.CatchNum => info.CatchNum,
            TeamBattleScoreType.BossCatchNum => info.BossCatchNum,
            TeamBattleScoreType.BossGaugePoint => (long)info.BossGaugePoint,
            TeamBattleScoreType.BossAppearTime => info.BossAppearTime,
            _ => -1,
        };

    public void SetTitleText(string formatKey) => _resultTitle.Localize(formatKey);

    public void SetEnableResultScoreAll(bool isEnable) => _resultScore.ForEach(text => text.Owner.Active = isEnable);

    public async Task SetScoreAsync(TeamBattleScoreType type, TeamBattleResultInfo? info, int index, float duration)
    {
        // A player without data keeps an unlit cell, and the row doesn't wait for it.
        if (info is null)
            return;
        var text = _resultScore[index];
        var value = GetTeamBattleScore(type, info);
        var isTime = type == TeamBattleScoreType.BossAppearTime;
        text.Owner.Active = true;
        // A time of zero or less gives a dash, with no count to wait for. Otherwise 83500 becomes
        // 83 whole seconds and ends at 01:23. D2 is a minimum width, so 6000 seconds read 100:00.
        if (isTime && value <= 0)
            text.Text = "-";
        else if (
            text.DoCountText(
                0,
                isTime ? value / 1000 : value,
                duration,
                customValueFormatFunc: isTime ? seconds => $"{seconds / 60:D2}:{seconds % 60:D2}" : null
            ) is
            { } count
        )
            await count.Finished(Lifetime);
    }
}

/// <summary>The head of a column: face, level, wins and the experience gained.</summary>
public sealed class TeamBattleResultIcon : Component
{
    [Authored]
    private readonly Image _playerIcon;

    [Authored]
    private readonly LevelGauge _levelGauge;

    [Authored]
    private readonly TeamBattleResultWinFrame _winFrame;

    [Authored]
    private readonly TeamBattleResultExpFrame _expFrame;

    public void SetTeamBattleResult(TeamBattleResultEntity entity)
    {
        var level = entity.UserLevel;
        // Starts at the old level, from which the gauge then moves to the current one.
        _levelGauge.SetLevelTextImmediate(level.PrevLevel);
        _levelGauge.UpdateGaugeAsync(level.PrevLevel, level.CurrentLevel, level.GetLevelGaugeValue()).Forget();
        _winFrame.SetScore(entity.ResultInfo.WinNum);
        // For a player who left early the label takes the place of the experience. Otherwise a
        // negative gain shows as +0.
        if (entity.HasLeft)
            _expFrame.SetLeft();
        else
            _expFrame.SetExp(Math.Max(0, level.EarnExp));
    }

    public void SetPlayerIcon(Sprite? playerSprite) => _playerIcon.ShowOrHide(playerSprite);

    public void SetEnableResultIcon(bool isEnable) => Owner.Active = isEnable;
}

/// <summary>A badge that pops up whenever it is shown.</summary>
public abstract class TeamBattleResultBadge : Component
{
    [Authored]
    protected TextGraphic Figure { get; private set; }

    protected override void OnEnable()
    {
        // Runs at each activation: from zero the badge overshoots to 1.1 in 0.3 seconds and
        // settles at 1 in another 0.1. Without the reset, one that is shown again would start at
        // full size.
        Owner.LocalScale = Vector3.Zero;
        Owner.ScaleTo(new(1.1f), 0.3f).Then(() => Owner.ScaleTo(Vector3.One, 0.1f));
    }
}

public sealed class TeamBattleResultWinFrame : TeamBattleResultBadge
{
    public void SetScore(long score) => Figure.Text = $"{score:N0}";
}

public sealed class TeamBattleResultExpFrame : TeamBattleResultBadge
{
    public void SetExp(long exp) => Figure.Text = $"+{exp:N0}";

    public void SetLeft() => Figure.Localize("play_label_left_early");
}
