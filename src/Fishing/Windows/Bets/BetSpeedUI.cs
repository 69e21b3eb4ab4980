namespace Tesmira.Fishing;

/// <summary>A balloon that tells how much faster the bet fills the boss gauge, in the colour of its rank.</summary>
public sealed class BetSpeedUI : Component
{
    private static readonly float[] Thresholds = [0.2f, 0.4f, 0.6f, 0.8f];

    [Inject]
    private readonly VodoColorContainer _colors;

    [Authored]
    private readonly Image _balloon;

    [Authored]
    private readonly TextGraphic _bossGaugeRatio;

    public UISlideAnimation UISlideAnimation => Owner.Require<UISlideAnimation>();

    /// <summary>From 0 for the spot's lowest bets to 4 for its highest.</summary>
    public static int GetLevelIndexOfProgress(List<Bet>? bets, float ratio)
    {
        var progress = bets is not { Count: > 0 }
            ? 0
            : MathF.Floor((bets.FindIndex(bet => bet.BossGaugeRatio == ratio) + 1f) / bets.Count * 100) / 100;
        return Thresholds.Count(threshold => threshold < progress);
    }

    public void ShowRatio(List<Bet>? bets, float ratio)
    {
        _bossGaugeRatio.Text = $"×{ratio}";
        _balloon.Color = _colors.GetLvColor(GetLevelIndexOfProgress(bets, ratio));
    }

    public void SetVisibleBetSelectUI(bool isEnable) => _balloon.Owner.Active = isEnable;
}
