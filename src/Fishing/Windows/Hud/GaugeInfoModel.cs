namespace Tesmira.Fishing;

/// <summary>How full the boss gauge is, and how much of the boss's time is left.</summary>
public sealed class GaugeInfoModel
{
    private readonly ReactiveProperty<BossGaugeInfo?> _bossGaugeInfo = new();
    private readonly ReactiveProperty<CountDownGaugeInfo?> _countDownGaugeInfo = new();

    public ReadOnlyReactiveProperty<BossGaugeInfo?> BossGaugeInfo => _bossGaugeInfo;
    public ReadOnlyReactiveProperty<CountDownGaugeInfo?> CountDownGaugeInfo => _countDownGaugeInfo;

    /// <summary>The gauge stands still during a celebration.</summary>
    public ReactiveProperty<bool> PauseGaugeInfo { get; } = new();

    public void SetBossGaugeInfo(BossGaugeInfo? bossGaugeInfo) => _bossGaugeInfo.Value = bossGaugeInfo;

    public void SetCountDownGaugeInfo(CountDownGaugeInfo? countDownGaugeInfo) => _countDownGaugeInfo.Value = countDownGaugeInfo;
}
