namespace Tesmira.Fishing;

/// <summary>What differs between fishing at a spot and a team battle.</summary>
public abstract class FishingManagerBase(PlayerManager playerManager, FishBehaviourManager fishManager) : IDisposable
{
    /// <summary>The chance that a fish which comes near a float nibbles.</summary>
    public const float RandomPickRate = 0.8f;

    private readonly Subject<string> _casts = new();
    private readonly Subject<string> _ready = new();
    private readonly Subject<string> _fightEnds = new();

    public virtual bool IsUseMedal => true;
    public Observable<string> GetOnCast => _casts;
    public Observable<FishCatch> GetOnCatch => fishManager.OnCatch;
    public Observable<FishInfo> GetOnEnableFishShadow => fishManager.OnEnableFishShadow;
    public Observable<int> GetOnDisableFishShadow => fishManager.OnDisableFishShadow;
    public Observable<FishHit> GetOnFishHit => fishManager.OnFishHit;
    public Observable<FishInfo> GetOnEscape => fishManager.OnEscape;

    protected CompositeDisposable Disposables { get; } = [];

    public virtual void StartFishingGame()
    {
        InitializeDgsSettings();
        ChangeDefines();
    }

    public virtual void EndFishingGame() { }

    public virtual bool CanCast(string pumloId) => true;

    /// <summary>False for a fish that may only bite if no other does in the same frame.</summary>
    public virtual bool IsHighPickPriority(PlayerStatusEntity? playerStatus, FishInfo fishInfo) => true;

    public virtual float GetRandomPickRate() => RandomPickRate;

    /// <summary>In a battle: true when the player may attack, false during the cool-down.</summary>
    public virtual Observable<bool> CanAttack(string pumloId) => Observable.Empty<bool>();

    /// <summary>In a battle: called when a fish was hit.</summary>
    public virtual void OnAttacked(DGSTeamBattleFishDamage damage) { }

    public void OnCasted(string pumloId) => _casts.OnNext(pumloId);

    public void OnReady(string pumloId) => _ready.OnNext(pumloId);

    public void OnFightEnd(string pumloId) => _fightEnds.OnNext(pumloId);

    public Observable<string> GetOnReady(string pumloId) => _ready.Where(id => id == pumloId);

    public Observable<string> GetOnFightEnd(string pumloId) => _fightEnds.Where(id => id == pumloId);

    public virtual void Dispose() => Disposables.Clear();

    protected virtual void InitializeDgsSettings() => playerManager.IsShowHostConnectionError = true;

    protected virtual void ChangeDefines() => Defines.SetGeometry(Defines.FishDepthCampaign, Defines.BiteDistanceCampaign, Defines.BiteAngleCampaign);
}

/// <summary>Fishing at a spot, for medals.</summary>
public sealed class CampaignManager(PlayerManager playerManager, FishBehaviourManager fishManager) : FishingManagerBase(playerManager, fishManager);
