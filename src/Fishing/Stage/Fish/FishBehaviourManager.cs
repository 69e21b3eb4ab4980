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

    private readonly OrderedDictionary<int, FishInfo> _fishInfos = [];
    private readonly Dictionary<string, FishObjectPool> _pools = [];
    private SceneObject? _parent;

    public Subject<FishCatch> OnCatch { get; } = new();
    public Subject<FishInfo> OnEnableFishShadow { get; } = new();
    public Subject<int> OnDisableFishShadow { get; } = new();
    public Subject<FishHit> OnFishHit { get; } = new();
    public Subject<FishInfo> OnEscape { get; } = new();
    public bool IgnoreHitResponseForDebug { get; set; }
    public bool HasFish => _fishInfos.Count > 0;

    public static Vector3 CalcFishPosition(float x, float z) => new(x, Defines.FishDepth, z);

    public async Task Initialize(CancellationToken cancelToken)
    {
        var parent = new SceneObject(nameof(FishBehaviourManager), resourceManager.ScreenParentObject);
        _parent = parent;
        var loading = Task.WhenAll(FishShadowData.TemplateNames.Select(name => LoadAsync(name, parent, cancelToken)));
        loading.Forget();
        // Fish whose template takes longer to load appear once it has.
        await Waits.Until(() => loading.IsCompleted, Waits.PictureTimeoutSeconds, cancelToken);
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

    public FishInfo? GetFishInfo(int fishId) => _fishInfos.GetValueOrDefault(fishId);

    public SceneObject? GetFishTransform(int fishId) => FishOf(fishId)?.Owner;

    /// <summary>The result of this fish's fight has come, but other events may play before it.</summary>
    public void ExpectCatch(int fishId) => FishOf(fishId)?.IsCatched = true;

    public void ReceiveFishCatchResponse(FishCatch result)
    {
        OnCatch.OnNext(result);
        FishOf(result.FishShadowId)?.OnCatch(result);
    }

    public void OnReceiveFishHitResponse(FishHit hit)
    {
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
        damage.MaxHp = GetFishInfo(damage.FishShadowId)?.TeamBattleFishInfo?.MaxHp ?? damage.MaxHp;
        FishOf(damage.FishShadowId)?.OnDamage(damage);
    }

    public void HideFishAll()
    {
        foreach (var fish in _fishInfos.Values.Select(info => info.FishBehaviour!))
        {
            fish.SetStateLock(true);
            fish.ForceHide();
        }
    }

    public void RemoveFishAll()
    {
        while (_fishInfos.Count > 0)
            Recycle(_fishInfos.Count - 1);
    }

    public void Dispose()
    {
        _fishInfos.Clear();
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
        foreach (var (name, pool) in _pools.ToArray())
            for (var i = 0; i < FishShadowData.PreloadCount(name); i++)
            {
                await App.Frame.Next(cancel);
                pool.Preload();
            }
    }

    private void OnReceiveFishInfo(FishInfo update)
    {
        if (update.FishShadowId == 0 || (GetFishInfo(update.FishShadowId) ?? AppearFish(update)) is not { FishBehaviour: { } fish } info)
            return;
        info.CopyFrom(update);
        fish.SetFishInfoState(info.State);
        if (fish.IsSwiming)
            fish.MoveToTargetPosition(CalcFishPosition(info.GoalX, info.GoalZ), info.MovingSpeed);
        if (update.State == FishInfoState.Escape)
            OnEscape.OnNext(update);
    }

    /// <summary>Null for a shape or a colour that has no shadow, or whose template hasn't loaded: the trip goes on without those fish.</summary>
    private FishInfo? AppearFish(FishInfo info)
    {
        if (FishShadowData.GetFishTypePrefab(info) is not { } name || !_pools.TryGetValue(name, out var pool))
            return null;
        var param = tuning.GetFishBehaviourParam(info.ShadowShape, FishInfo.IsFishBoss(FishInfo.GetFishSizeType(info.ShadowSize))) ?? new();
        var shadow = pool.Rent();
        shadow.Scaler.LocalScale = new Vector3(info.ShadowScale);
        shadow.Scaler.LocalPosition = param.FishCenterOffset;
        info.FishShadowModel = shadow;
        info.FishBehaviour = shadow.FishBehaviour;
        info.ShadowType = name;
        _fishInfos[info.FishShadowId] = info;
        shadow.FishBehaviour.Initialize(info, param, tuning.FishingStatus);
        OnEnableFishShadow.OnNext(info);
        return info;
    }

    private FishBehaviour? FishOf(int fishId) => GetFishInfo(fishId)?.FishBehaviour;

    private void CollectUnusedFishObject()
    {
        for (var i = _fishInfos.Count - 1; i >= 0; i--)
            if (_fishInfos.GetAt(i).Value.FishBehaviour!.CanDelete)
                Recycle(i);
    }

    private void Recycle(int index)
    {
        var info = _fishInfos.GetAt(index).Value;
        _fishInfos.RemoveAt(index);
        info.FishBehaviour!.ForceHide();
        _pools[info.ShadowType!].Return(info.FishShadowModel!);
        OnDisableFishShadow.OnNext(info.FishShadowId);
    }

    private void SendFishListLog() => gameServer.RequestMissingFish(_fishInfos.Keys);
}
