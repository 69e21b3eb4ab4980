namespace Tesmira.Fishing;

/// <summary>The footer's small celebrations. Each plays its sound at an event of its animation.</summary>
public sealed class VodoFooterEffect : Component
{
    [Inject]
    private readonly SoundManager _soundManager;

    [Inject]
    private readonly ScreenTransitionManager _screens;

    [Authored]
    private readonly Animator _shopGradeUp;

    [Authored]
    private readonly Animator _pigGradeUp;

    [Authored]
    private readonly Animator _gaugeLevelUp;

    [Authored]
    private readonly Animator _levelUpFlyText;

    public Task PlayShopGradeUpAsync() => Play(_shopGradeUp, Lifetime);

    /// <summary>Celebrates that the medal bank has grown.</summary>
    public Task PlayPigGradeUpAsync() => Play(_pigGradeUp, Lifetime);

    /// <summary>The words only fly at a fishing spot: in the harbour and below a battle's result, buttons are in their way.</summary>
    public Task PlayGaugeLevelUpAsync(CancellationToken token) =>
        Task.WhenAll(
            _screens.CurrentScreenType.CurrentValue == ScreenType.Location ? Play(_levelUpFlyText, token) : Task.CompletedTask,
            Play(_gaugeLevelUp, token)
        );

    protected override void OnCreate()
    {
        Sound(_shopGradeUp, "shopGradeUp", VodoSoundNames.SePlayerlevelUp01);
        Sound(_pigGradeUp, "pigGradeUp", VodoSoundNames.SePlayerlevelUp02);
        Sound(_gaugeLevelUp, "gaugeLevelUp", VodoSoundNames.SeGaugeUnlock01);
    }

    private static Task Play(Animator effect, CancellationToken token) => effect.ShowOnce(token);

    private void Sound(Animator effect, string key, string sound) =>
        effect.Owner.Require<AnimationEventReceiver>().On(key).Subscribe(_ => _soundManager.PlaySE(sound)).AddTo(this);
}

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
