namespace Tesmira.Fishing;

/// <summary>The balloon that shows what the next level requires, and its reward. After half a second a tap anywhere closes it.</summary>
[Needs(typeof(SynchronizedEnable))]
public sealed class LevelInfoUI : Component
{
    private const float TouchDelaySeconds = 0.5f;

    [Authored]
    private readonly TextGraphic _nextLevelExpText;

    [Authored]
    private readonly TextGraphic _nextRewardText;

    private double _closableAt;

    public void SetNextLevelExpText(string text) => _nextLevelExpText.Text = text;

    public void SetNextRewardText(string text) => _nextRewardText.Text = text;

    public SynchronizedEnable GetSynchronizedEnable() => Owner.Require<SynchronizedEnable>();

    protected override void OnEnable() => _closableAt = App.Time.Now + TouchDelaySeconds;

    protected override void OnUpdate()
    {
        if (App.Time.Now >= _closableAt && InputUtility.IsDoneTouchAction())
            Owner.Active = false;
    }
}
