/*
 * Gathers the boards, effects, pictures and cameras of the stage in one component, so that other
 * code can reach them without searching for each. The authored members are not assigned here and
 * have private setters: the scene has to supply them. A list that gets nothing is empty, while a
 * single reference would be null. Apart from holding these references, the component places the
 * pinned objects at the start and can make all power balls arrive early.
 */
namespace Tesmira.Fishing;

/// <summary>All that stands ready on the stage for results and cut scenes. What each player has is listed by slot.</summary>
public sealed class StageObjects : Component
{
    public const int DefaultCameraPriority = 10;

    /// <summary>
    /// Searches the scene at each use and finds the component even while it is inactive. It is null
    /// when the scene has none, so callers must check, and should keep the result rather than ask
    /// in a loop.
    /// </summary>
    public static StageObjects? Instance => App.Scene.Get<StageObjects>(inactiveToo: true);

    [Authored]
    public StageTimeLines StageTimeLine { get; private set; }

    /// <summary>
    /// Each board keeps its own prepared count, so SetUpFishResult must have run on the same board
    /// before its PlaySequence has anything to play.
    /// </summary>
    [Authored]
    public FishResult FishResult { get; private set; }

    [Authored]
    public FishResult FishResultAfter { get; private set; }

    [Authored]
    public FishResult FishBattleResult { get; private set; }

    [Authored]
    public FishResult FishBattleResultAfter { get; private set; }

    /// <summary>
    /// Lists by slot share their index: entry 2 here belongs to the same player as entry 2 of the
    /// icons, bets and power balls. Reordering one of them alone would mix up the players.
    /// </summary>
    [Authored(Count = 4)]
    public List<FishResult> CollaboFishResults { get; private set; } = [];

    [Authored(Count = 2)]
    public List<FishResult> FishResultBellwick { get; private set; } = [];

    [Authored(Count = 2)]
    public List<SceneObject> BellwickBgs { get; private set; } = [];

    /// <summary>
    /// Its Show method activates the object and sets picture and size, but the position follows
    /// from the catcher's hands later in each frame.
    /// </summary>
    [Authored]
    public HeldFish HeldFish { get; private set; }

    [Authored(Count = 4)]
    public List<AvatarIconUI> AvatarIconUis { get; private set; } = [];

    [Authored(Count = 4)]
    public List<SceneObject> CollabBonus { get; private set; } = [];

    [Authored(Count = 4)]
    public List<SceneObject> CollabMaxBetEffect { get; private set; } = [];

    [Authored(Count = 4)]
    public List<PlayerBetUI> PlayerBetUI { get; private set; } = [];

    [Authored(Count = 4)]
    public List<CollabPlayerLevelUpUI> CollabPlayerLevelUpUI { get; private set; } = [];

    [Authored(Count = 4)]
    public List<PositionConstraint> AvatarLocators { get; private set; } = [];

    /// <summary>The two teams' leaders beside the judge, that of the user's team first.</summary>
    [Authored(Count = 2)]
    public List<MatchingPlayerIcon> TeamBattleResultPlayerIcon { get; private set; } = [];

    [Authored]
    public Image BossBoosterBadgeBg { get; private set; }

    [Authored]
    public Image EventRewardSprite { get; private set; }

    [Authored]
    public Image EventFrameRewardSprite { get; private set; }

    [Authored]
    public Image BoatUnlockSprite { get; private set; }

    [Authored]
    public TextGraphic BossBoosterBadgeText { get; private set; }

    [Authored]
    public TextGraphic CapBonusText { get; private set; }

    [Authored]
    public TextGraphic FrameBonusText { get; private set; }

    [Authored]
    public TextGraphic RewardProgressText { get; private set; }

    [Authored]
    public TextGraphic AreaNameText { get; private set; }

    [Authored]
    public TextGraphic LevelUpCoinText { get; private set; }

    [Authored]
    public TextGraphic LevelUpCoinAfterText { get; private set; }

    [Authored]
    public TextGraphic BoatUnlockNameText { get; private set; }

    /// <summary>
    /// Value and CountingDuration have to be set before DoCount, which copies them when it is
    /// called.
    /// </summary>
    [Authored]
    public CounterUI PictureBookCompleteCoinText { get; private set; }

    [Authored]
    public FishSilhouette FishSilhouette { get; private set; }

    /// <summary>
    /// SetProgressEventMission is static and writes to all notices in the scene, not just to this
    /// one.
    /// </summary>
    [Authored]
    public FishSilhouetteEventInfo FishSilhouetteEventInfo { get; private set; }

    [Authored]
    public LocationUnlockDirect LocationUnlockDirect { get; private set; }

    /// <summary>
    /// Unlike the lists by slot, this one declares no count, so check an index against its length.
    /// </summary>
    [Authored]
    public List<BigBossShadow> BossFishShadows { get; private set; } = [];

    [Authored(Count = 3)]
    public List<SceneObject> FishCatchShadows { get; private set; } = [];

    [Authored]
    public SceneObject FishCatchPlace { get; private set; }

    [Authored(Count = 6)]
    public List<ParticleSystem> CoinGetParticles { get; private set; } = [];

    [Authored]
    public PowerBall PowerBall { get; private set; }

    [Authored(Count = 4)]
    public List<PowerBall> CollabPowerBalls { get; private set; } = [];

    [Authored]
    public ParticleSystem BossBoostRewardEnergy { get; private set; }

    [Authored]
    public ParticleSystem MedalWithdrawalInMedalChargeView { get; private set; }

    [Authored]
    public ParticleSystem MedalPurchaseInMedalChargeView { get; private set; }

    [Authored]
    public ParticleSystem MedalWithdrawalInMedalQuickChargeView { get; private set; }

    [Authored]
    public ParticleSystem MedalPurchaseInMedalQuickPurchaseView { get; private set; }

    [Authored]
    public ParticleSystem MedalPurchaseInProductItem { get; private set; }

    [Authored]
    public ParticleSystem MedalWithdrawalInInvited { get; private set; }

    /// <summary>
    /// A power ball waits until this object is inactive before it plays the flash, so that flashes
    /// follow one another. If the object were left active, the ball's task would go on waiting.
    /// </summary>
    [Authored]
    public Animator BossGaugeUp { get; private set; }

    [Authored]
    public Animator BossGaugeExplosion { get; private set; }

    [Authored]
    public Animator MaxPowerUp { get; private set; }

    [Authored]
    public SceneObject HitEffectNormal { get; private set; }

    [Authored]
    public SceneObject HitEffectBoss { get; private set; }

    [Authored]
    public SceneObject ParticleParent { get; private set; }

    [Authored]
    public SceneObject Effect2DParent { get; private set; }

    [Authored]
    public SceneObject CelebrateEffectParent { get; private set; }

    [Authored]
    public List<SceneObject> IgnoreReset { get; private set; } = [];

    [Authored]
    public VirtualCamera MainCam { get; private set; }

    [Authored]
    public VirtualCamera SecondaryCam { get; private set; }

    [Authored]
    public VirtualCamera TouchControllCam { get; private set; }

    [Authored]
    public VirtualCamera BellwickCamera { get; private set; }

    [Authored]
    public VirtualCamera ShakeCameraBoss { get; private set; }

    [Authored]
    public VirtualCamera ShakeCameraNormal { get; private set; }

    /// <summary>
    /// Runs the callbacks of balls still in flight, for one player and for several. Each ball
    /// clears its callback before calling it, so one that has arrived does nothing here, and one
    /// hurried along doesn't report again when its flight time ends.
    /// </summary>
    public void InvokeAllPowerBall()
    {
        PowerBall.RequestInvoke();
        CollabPowerBalls.ForEach(ball => ball.RequestInvoke());
    }

    protected override void OnStart()
    {
        // Inactive objects are included, so that they already stand in their places when they are
        // first shown.
        foreach (var pinned in App.Scene.GetAll<FreezePositionByRatio>(inactiveToo: true))
            pinned.MovePositionByRatio();
    }
}
