namespace Tesmira.Fishing;

/// <summary>The footer's small celebrations. Each plays its sound at an event of its animation.</summary>
public sealed class VodoFooterEffect : Component
{
    /// <summary>In a wide window, the comments stand above the footer. The words appear beside them.</summary>
    private const float BesideComments = LiveLayout.LeftSideWidth - 16;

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

    [Authored]
    private readonly SceneObject _words;

    public static VodoFooterEffect? Instance => App.Scene.Get<VodoFooterEffect>(inactiveToo: true);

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
        App.Frame.Watch(static () => ModalBG.IsBesideScene)
            .Subscribe(isWide => _words.Rect.Position = new(isWide ? BesideComments : 0, 0))
            .AddTo(this);
    }

    private static Task Play(Animator effect, CancellationToken token) => effect.ShowOnce(token);

    private void Sound(Animator effect, string key, string sound) =>
        effect.Owner.Require<AnimationEventReceiver>().On(key).Subscribe(_ => _soundManager.PlaySE(sound)).AddTo(this);
}
