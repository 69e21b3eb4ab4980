/*
 * Switches the footer between its layouts and passes calls from the rest of the game on to the
 * parts that draw them. Show applies a layout locally and writes it to a synchronized value;
 * viewers' devices subscribe to that value and apply it through SetFooterDisplayType. OnCreate
 * must have run before Show is used, since it creates the value and initializes the parts.
 * VodoFooterUIBase gives each part its sliding Show and Hide, which may overlap.
 */
namespace Tesmira.Fishing;

/// <summary>
/// The numbers matter: they are shared with viewers as int, and SetFooterDisplayType compares them
/// as a range. A new layout that needs the background must lie between None and the upper bound
/// used there.
/// </summary>
public enum VodoFooterDisplayType
{
    None,
    BackGroundOnly,
    Common,
    TeamBattle,
}

/// <summary>The bar at the foot of every screen. Each player has their own; viewers see the owner's.</summary>
public sealed partial class VodoFooter : Component, IGameBar
{
    [Inject]
    private readonly PlayerManager _playerManager;

    [Authored]
    private readonly VodoFooterBackGroundUI _uiBackGround;

    [Authored]
    private readonly VodoFooterCommonUI _uiCommon;

    [Authored]
    private readonly VodoFooterTeamBattleUI _uiTeamBattle;

    private SynchronizedValue<int> _displayType = null!;

    /// <summary>
    /// Finds the footer even while its object is inactive. The ! only silences the compiler;
    /// without a footer in the scene the result is null.
    /// </summary>
    public static VodoFooter Instance => App.Scene.Get<VodoFooter>(inactiveToo: true)!;

    public Observable<int> OnChangeFooterVisibleMode => _displayType.GetReactivePropertyOfPlayer();
    public Color CurrentBoostColor => _uiCommon.BossBoostRewardBadge.CurrentColor;
    public long CurrentBoost => _uiCommon.CurrentBoost;
    public bool IsBoostFlying => _uiCommon.IsBoostFlying;
    public long CurrentMedalNum => _uiCommon.CurrentMedal;

    private IEnumerable<VodoFooterUIBase> Parts => [_uiBackGround, _uiCommon, _uiTeamBattle];

    /// <summary>Changes the layout on this device at once, and shares it with the viewers.</summary>
    public void Show(VodoFooterDisplayType displayType)
    {
        // Viewers take their layout from the synchronized value, so local calls must not change
        // it. Hide goes through here and has no effect for them either.
        if (_playerManager.IsAudience)
            return;
        SetFooterDisplayType(displayType);
        _displayType.SetValue((int)displayType);
    }

    public void Hide() => Show(VodoFooterDisplayType.None);

    /// <summary>Changes the layout on this device only.</summary>
    public void SetFooterDisplayType(VodoFooterDisplayType type)
    {
        // Common (2) shows the background and the common part and hides the battle part. None (0)
        // fails the lower bound, so all three are hidden.
        Switch(_uiBackGround, type is > VodoFooterDisplayType.None and <= VodoFooterDisplayType.TeamBattle);
        Switch(_uiCommon, type == VodoFooterDisplayType.Common);
        Switch(_uiTeamBattle, type == VodoFooterDisplayType.TeamBattle);
    }

    public void SetVisible(bool isVisible)
    {
        // Fades the whole bar without deactivating it, so the chosen layout and running animations
        // are kept. Touches are switched off too, since an invisible bar would still catch them.
        var group = Owner.Require<CanvasGroup>();
        group.Alpha = isVisible ? 1 : 0;
        group.Interactable = isVisible;
        group.TakesTouches = isVisible;
    }

    public void SetActiveFooterEffect(bool isActive)
    {
        foreach (var part in Parts)
            part.IsActiveFooterEffect = isActive;
    }

    public void UpdateLevelView() => _uiCommon.UpdateLevelView();

    public void SetMedalNum(long value, bool isImmediate) => _uiCommon.SetMedalNum(value, isImmediate);

    /// <summary>
    /// CurrentMedalNum is already the target of a count that is still running, so quick changes add
    /// up: 100, then +50 and +20, ends at 170.
    /// </summary>
    public void CalcMedalNum(long diff, bool isImmediate) => SetMedalNum(CurrentMedalNum + diff, isImmediate);

    public void SetMedalNumFontColor(Color color) => _uiCommon.MedalText.Color = color;

    public Color GetMedalNumFontColor() => _uiCommon.MedalText.Color;

    public void SetBoost(long value) => _uiCommon.SetBoost(value);

    public void SetBossBoosterActivate(bool isActive) => _uiCommon.BossBoosterActivate.Active = isActive;

    public void SetBoostColorByCurrentValue() => _uiCommon.BossBoostRewardBadge.SetColorByValue(CurrentBoost);

    public void SetVisibleBoostImage(bool isVisible) => _uiCommon.BossBoostRewardBadge.Owner.Active = isVisible;

    public ReadOnlyReactiveProperty<VodoFooterBattleScoreData?> GetScore() => _uiTeamBattle.Score;

    public void SetInitialize(Sprite? myTeamLeader, Sprite? opponentTeamLeader) =>
        _uiTeamBattle.SetInitializeDisplayData(myTeamLeader, opponentTeamLeader);

    public void SetScore(long timestamp, long myTeamScore, long opponentTeamScore) =>
        _uiTeamBattle.SetScore(timestamp, myTeamScore, opponentTeamScore);

    public void SetBattleLog(long timestamp, VodoFooterBattleLogType type, string who, string?[] args) =>
        _uiTeamBattle.SetBattleLog(timestamp, type, who, args);

    public void SetBlindGauge(bool isBlind) => _uiTeamBattle.SetBlindGauge(isBlind);

    public void OnAttackPlayParticle() => _uiTeamBattle.OnAttackPlayParticle().Forget();

    protected override void OnCreate()
    {
        _displayType = Synchronized.Retained<int>("VodoFooter_FooterDisplayType");
        // The parts are initialized before any layout is applied, as later calls rely on what they
        // create, such as the boost value of the common part.
        foreach (var part in Parts)
            part.Initialize();
        SetFooterDisplayType(VodoFooterDisplayType.None);
        // Only viewers follow the shared value. A guest's own value would come back through the owner: late, or never if a connection was down.
        OnChangeFooterVisibleMode
            .Where(_ => _playerManager.IsAudience)
            .Subscribe(type => SetFooterDisplayType((VodoFooterDisplayType)type))
            .AddTo(this);
        if (!_playerManager.IsAudience)
            return;
        // For viewers, the name of their owner is above the medals, and no button for more is beside them.
        _uiCommon.MedalText.Owner.Rect.Position += new Vector2(15, -8);
        // Not awaited: the monitored player may not be known yet, and creation must not wait for
        // that.
        ShowViewersFirstLayoutAsync().Forget();
    }

    private static void Switch(VodoFooterUIBase? part, bool isShown)
    {
        if (part == null)
            return;
        if (isShown)
            part.Show().Forget();
        else
            part.Hide().Forget();
    }

    /// <summary>Shows viewers a layout until the owner's has arrived.</summary>
    private async Task ShowViewersFirstLayoutAsync()
    {
        // Until the match status is set, it can't be told whether the player is in a team battle.
        await App.Frame.Until(() => _playerManager.GetMonitorPlayer() is { MatchStatus: not MatchStatus.Unset }, Lifetime);
        // Null means that no layout has been received yet. Once one has, the subscription in
        // OnCreate has applied it, and this guess would overwrite it.
        if (_displayType.GetReactivePropertyForAll().CurrentValue is null)
            SetFooterDisplayType(_playerManager.IsMonitorPlayerInTeamBattle ? VodoFooterDisplayType.TeamBattle : VodoFooterDisplayType.Common);
    }
}

/// <summary>A part of the footer, which slides with the animation on the same object.</summary>
public abstract class VodoFooterUIBase : Component
{
    /// <summary>
    /// The state last asked for, which can differ from Owner.Active while the part slides out.
    /// </summary>
    private bool _isShown;

    public bool IsActiveFooterEffect { get; set; }

    public virtual void Initialize() { }

    public virtual Task Show()
    {
        _isShown = true;
        Owner.Active = true;
        return Owner.Get<UISlideAnimation>()?.Show() ?? Task.CompletedTask;
    }

    public virtual async Task Hide()
    {
        // Remembers whether the part was on show. One that wasn't is switched off without a slide,
        // as happens for all parts when OnCreate applies None.
        var wasShown = _isShown;
        _isShown = false;
        if (wasShown && Owner.Get<UISlideAnimation>() is { } slide)
            await slide.Hide();
        // Reads the field again instead of using false: if Show was called during the slide,
        // _isShown is true by now, and the part must stay active.
        Owner.Active = _isShown;
    }
}

public sealed class VodoFooterBackGroundUI : VodoFooterUIBase;
