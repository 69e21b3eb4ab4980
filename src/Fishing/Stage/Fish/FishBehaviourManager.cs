/*
 * Gives each fish id from the server one shadow: the first fish_info for an id rents a model from
 * the pool of its template, and later messages find the shadow in _shadows by that id. Initialize
 * has to run first, as it loads the pools and then subscribes to the messages. A check in each
 * frame looks for fish that report CanDelete, and Recycle takes them out and hands their models
 * back. Other code learns of arrivals, hits, catches, escapes and departures through the subjects.
 */
namespace Tesmira.Fishing;

/// <summary>Keeps a shadow in the water for each fish of the game server, and passes it the server's messages.</summary>
public sealed class FishBehaviourManager(
    Container container,
    VodoResourceManager resourceManager,
    VodoDedicatedGameService gameServer,
    VodoParameterContainer tuning
) : IDisposable
{
    public const float LoggingFishListTimeInterval = 10;

    /// <summary>
    /// Keyed by FishShadowId. Each entry also has an index, by which the clean-up loops can remove
    /// entries as they go.
    /// </summary>
    private readonly OrderedDictionary<int, Shadow> _shadows = [];
    private readonly Dictionary<string, FishObjectPool> _pools = [];
    private SceneObject? _parent;

    public Subject<FishCatch> OnCatch { get; } = new();
    public Subject<FishInfo> OnEnableFishShadow { get; } = new();
    public Subject<int> OnDisableFishShadow { get; } = new();
    public Subject<FishHit> OnFishHit { get; } = new();
    public Subject<FishInfo> OnEscape { get; } = new();
    /// <summary>
    /// Checked in the subscription only: a direct call of OnReceiveFishHitResponse still goes
    /// through.
    /// </summary>
    public bool IgnoreHitResponseForDebug { get; set; }
    public bool HasFish => _shadows.Count > 0;

    /// <summary>All players who have a fish on the line.</summary>
    public IEnumerable<string> FighterIds => _shadows.Values.Select(static shadow => shadow.Fish.FighterId).OfType<string>();

    public static Vector3 CalcFishPosition(float x, float z) => new(x, Defines.FishDepth, z);

    public async Task Initialize(CancellationToken cancelToken)
    {
        var parent = new SceneObject(nameof(FishBehaviourManager), resourceManager.ScreenParentObject);
        _parent = parent;
        var loading = Task.WhenAll(FishShadowData.TemplateNames.Select(name => LoadAsync(name, parent, cancelToken)));
        // Each load adds its own pool when it ends, so the wait below can give up at its time
        // limit while slower loads carry on.
        loading.Forget();
        // Fish whose template takes longer to load appear once it has.
        await App.Frame.Until(() => loading.IsCompleted, Waits.PictureTimeoutSeconds, cancelToken);
        // Subscribed after the wait, so that the first fish_info can find pools to rent from.
        var subscriptions = Disposable.Combine(
            gameServer.Messages<FishInfo>("fish_info").Subscribe(OnReceiveFishInfo),
            gameServer.Messages<FishPick>("fish_pick_response").Subscribe(pick => FishOf(pick.FishShadowId)?.OnPick(pick)),
            gameServer.Messages<FishHit>("fish_hit_response").Where(_ => !IgnoreHitResponseForDebug).Subscribe(OnReceiveFishHitResponse),
            gameServer.Messages<DGSTeamBattleFishDamage>("team_battle_fish_damage_response").Subscribe(OnReceiveTeamBattleFishDamageResponse),
            App.Frame.Each(Stage.Update).Subscribe(_ => CollectUnusedFishObject()),
            Observable.Interval(TimeSpan.FromSeconds(LoggingFishListTimeInterval)).Subscribe(_ => SendFishListLog())
        );
        subscriptions.RegisterTo(cancelToken);
        Preload(cancelToken).Forget();
    }

    public FishInfo? GetFishInfo(int fishId) => _shadows.GetValueOrDefault(fishId)?.Info;

    public FishShadowModel? GetShadow(int fishId) => _shadows.GetValueOrDefault(fishId)?.Model;

    public SceneObject? GetFishTransform(int fishId) => FishOf(fishId)?.Owner;

    /// <summary>The result of this fish's fight has come, but other events may play before it.</summary>
    public void ExpectCatch(int fishId) => FishOf(fishId)?.IsCatched = true;

    public void ReceiveFishCatchResponse(FishCatch result)
    {
        // Subscribers hear of a catch before the fish does, and even if it has no shadow here. For
        // a hit, the fish comes first.
        OnCatch.OnNext(result);
        FishOf(result.FishShadowId)?.OnCatch(result);
    }

    public void OnReceiveFishHitResponse(FishHit hit)
    {
        // A duration of 0 counts as not given: the times then come from the battle info kept for
        // the fish, before the fish and the subscribers see the hit.
        if (hit.FightMaxDuration == 0 && GetFishInfo(hit.FishShadowId)?.TeamBattleFishInfo is { } battle)
        {
            hit.FightMaxDuration = battle.FightMaxDuration;
            hit.FightRemainTime = battle.FightRemainTime;
            hit.FightItemDuration = battle.FightItemDuration;
        }
        FishOf(hit.FishShadowId)?.OnHit(hit);
        OnFishHit.OnNext(hit);
    }

    public void OnReceiveTeamBattleFishDamageResponse(DGSTeamBattleFishDamage damage)
    {
        // The maximum kept for the fish wins; the message's own stays if there is no shadow or no
        // battle info.
        damage.MaxHp = GetFishInfo(damage.FishShadowId)?.TeamBattleFishInfo?.MaxHp ?? damage.MaxHp;
        FishOf(damage.FishShadowId)?.OnDamage(damage);
    }

    public void HideFishAll()
    {
        foreach (var fish in _shadows.Values.Select(shadow => shadow.Fish))
        {
            fish.SetStateLock(true);
            fish.ForceHide();
        }
    }

    public void RemoveFishAll()
    {
        while (_shadows.Count > 0)
            Recycle(_shadows.Count - 1);
    }

    /// <summary>
    /// Drops the shadows without OnDisableFishShadow or a return to the pools: the models were made
    /// under _parent and go with it. _parent is null if Initialize never ran.
    /// </summary>
    public void Dispose()
    {
        _shadows.Clear();
        _pools.Clear();
        if (_parent != null)
            _parent.Destroy();
    }

    private async Task LoadAsync(string name, SceneObject parent, CancellationToken cancel)
    {
        if (await resourceManager.LoadWithRetries<ObjectTemplate>($"Prefabs/Fish/{name}.prefab", cancel) is { } template)
            _pools[name] = new(container, parent, template);
    }

    private async Task Preload(CancellationToken cancel)
    {
        // Loops over a copy, because a late LoadAsync can add to _pools while this waits for a
        // frame, which would break the enumeration.
        foreach (var (name, pool) in _pools.ToArray())
            for (var i = 0; i < FishShadowData.PreloadCount(name); i++)
            {
                await App.Frame.Next(cancel);
                pool.Preload();
            }
    }

    private void OnReceiveFishInfo(FishInfo update)
    {
        // Id 0 is ignored. The first message's object stays as the shadow's Info, and later
        // messages are copied into it.
        if (update.FishShadowId == 0 || (_shadows.GetValueOrDefault(update.FishShadowId) ?? AppearFish(update)) is not { } shadow)
            return;
        var info = shadow.Info;
        var fish = shadow.Fish;
        info.CopyFrom(update);
        fish.SetFishInfoState(info.State, update.StateReason);
        if (fish.IsSwiming)
            fish.MoveToTargetPosition(CalcFishPosition(info.GoalX, info.GoalZ), info.MovingSpeed);
        if (update.State == FishInfoState.Escape)
            OnEscape.OnNext(update);
    }

    /// <summary>Null for a shape or a colour that has no shadow, or whose template hasn't loaded: the trip goes on without those fish.</summary>
    private Shadow? AppearFish(FishInfo info)
    {
        if (FishShadowData.GetFishTypePrefab(info) is not { } name || !_pools.TryGetValue(name, out var pool))
            return null;
        var param = tuning.GetFishBehaviourParam(info.ShadowShape, info.IsBoss) ?? new();
        var model = pool.Rent();
        // A rented model may still have the scale and offset of its last fish, so both are set
        // each time.
        model.Scaler.LocalScale = new Vector3(info.ShadowScale);
        model.Scaler.LocalPosition = param.FishCenterOffset;
        var shadow = new Shadow(info, model, model.FishBehaviour, pool);
        // Registered before OnEnableFishShadow fires, so that a subscriber can already look the
        // fish up by its id.
        _shadows[info.FishShadowId] = shadow;
        shadow.Fish.Initialize(info, param, tuning.FishingStatus);
        OnEnableFishShadow.OnNext(info);
        return shadow;
    }

    private FishBehaviour? FishOf(int fishId) => _shadows.GetValueOrDefault(fishId)?.Fish;

    private void CollectUnusedFishObject()
    {
        // Runs backwards because a removal moves the later entries down: if 1 of 0 to 2 goes, the
        // old 2 becomes 1, and it has been checked already.
        for (var i = _shadows.Count - 1; i >= 0; i--)
            if (_shadows.GetAt(i).Value.Fish.CanDelete)
                Recycle(i);
    }

    private void Recycle(int index)
    {
        var (fishId, shadow) = _shadows.GetAt(index);
        // Removed before OnDisableFishShadow fires, so subscribers find HasFish and the lookups up
        // to date.
        _shadows.RemoveAt(index);
        shadow.Fish.ForceHide();
        shadow.Pool.Return(shadow.Model);
        OnDisableFishShadow.OnNext(fishId);
    }

    /// <summary>
    /// Despite the name, this hands the ids of the current shadows to RequestMissingFish.
    /// </summary>
    private void SendFishListLog() => gameServer.RequestMissingFish(_shadows.Keys);

    private sealed record Shadow(FishInfo Info, FishShadowModel Model, FishBehaviour Fish, FishObjectPool Pool);
}
