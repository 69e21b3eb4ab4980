namespace Tesmira.MiniGames;

/// <summary>Gifts as a game's decoration: hats, props and fireworks that only this device knows of. They are removed with this object.</summary>
public sealed class GiftProps : Component
{
    /// <summary>Seconds until a popper that has popped vanishes.</summary>
    private const float PoppedSeconds = 0.8f;

    /// <summary>Loaded in advance. One that is missing is left out.</summary>
    [Authored]
    private readonly List<int> _giftIds = [];

    [Inject]
    private readonly GiftManagerService _giftManagerService;

    private readonly AssetBundleMemoryUnLoader _unLoader = new();
    private readonly Dictionary<int, (ObjectTemplate? Template, AnimationParameter? Motion)> _loaded = [];
    private readonly List<(int GiftId, AvatarModerator? Wearer, SceneObject Prop, AnimationParameter? Motion)> _props = [];
    private readonly List<(int GiftId, string Wearer, string Locator, Vector3 Angles)> _worn = [];

    /// <summary>Closes the right hand around a gift that has no motion of its own.</summary>
    private AnimationParameter? _holdMotion;

    public GiftManager Gifts => _giftManagerService.GiftManager!;

    /// <summary>Puts the gift at a position relative to this object. Null if the gift is missing.</summary>
    public SceneObject? Place(int giftId, Vector3 position, Vector3 angles = default, float scale = 1)
    {
        var prop = Create(giftId, null, Owner);
        if (prop != null)
        {
            prop.LocalPosition = position;
            prop.LocalAngles = angles;
            prop.LocalScale = new Vector3(scale);
            EndBurst(prop);
        }
        return prop;
    }

    public void PlaceAfterRandomDelay(float seconds, int giftId, Vector3 position, Vector3 angles, CancellationToken cancel, float scale = 1) =>
        Observable
            .Timer(TimeSpan.FromSeconds(App.Random.Range(0f, seconds)))
            .Subscribe(_ => Place(giftId, position, angles, scale))
            .RegisterTo(cancel);

    /// <summary>
    /// Lets the user wear the gift and play its motion until it is removed: from when both have loaded, and again after a reload of the avatar.
    /// </summary>
    public void Wear(int giftId, string? pumloId, string locator, Vector3 angles = default)
    {
        if (pumloId is not null && !_worn.Contains((giftId, pumloId, locator, angles)))
            _worn.Add((giftId, pumloId, locator, angles));
        Dress();
    }

    public SceneObject? FindAvatar(string? pumloId)
    {
        Gifts.UpdateTargetAvatarList();
        return Gifts.TargetAvatarList.GetValueOrDefault(pumloId ?? "");
    }

    public void Remove(params int[] giftIds)
    {
        foreach (var (giftId, wearer, prop, motion) in _props)
            if (giftIds.Contains(giftId) && prop != null)
            {
                prop.Destroy();
                if (wearer != null && motion != null && wearer.Controller.Animation is { } animation)
                    Gifts.TemporaryStopMotion(animation, motion);
            }
        _props.RemoveAll(prop => giftIds.Contains(prop.GiftId));
        _worn.RemoveAll(worn => giftIds.Contains(worn.GiftId));
    }

    public void RemoveAll() => Remove([.. _giftIds]);

    protected override void OnCreate()
    {
        LoadHoldMotionAsync().Forget();
        foreach (var id in _giftIds)
            LoadAsync(id).Forget();
        Observable.Interval(TimeSpan.FromSeconds(0.5)).Subscribe(_ => Dress()).AddTo(this);
    }

    protected override void OnDestroy()
    {
        RemoveAll();
        _unLoader.UnloadAll();
    }

    private async Task LoadAsync(int giftId)
    {
        var motion = await MyResources.LoadGiftAnimationAsync(giftId, _unLoader, Lifetime);
        _loaded[giftId] = (await MyResources.LoadGift(giftId, _unLoader, Lifetime), motion);
    }

    private async Task LoadHoldMotionAsync() =>
        _holdMotion = await MyResources.LoadAssetBundleAsync<AnimationParameter>(
            $"{MyResources.Root}Parameters/GiftAnimation/Hold.asset",
            _unLoader,
            Lifetime
        );

    private void Dress()
    {
        _props.RemoveAll(static prop => prop.Prop == null);
        foreach (var (giftId, pumloId, locator, angles) in _worn)
        {
            if (
                FindAvatar(pumloId)?.Get<AvatarModerator>() is not { Controller.Animation: { } animation } wearer
                || _props.Exists(prop => prop.GiftId == giftId && prop.Wearer == wearer)
                || wearer.Owner.FindDeep(locator) is not { } anchor
            )
                continue;
            var motion = _loaded.GetValueOrDefault(giftId).Motion;
            if (motion == null && locator == Bone.AccRightPalm)
                motion = _holdMotion;
            if (Create(giftId, wearer, anchor, motion) is not { } prop)
                continue;
            prop.LocalAngles = angles;
            if (motion != null)
                Gifts.TemporaryStartMotion(animation, motion);
        }
    }

    /// <summary>A popper vanishes as soon as it has popped, and its confetti when it has fallen.</summary>
    private static void EndBurst(SceneObject prop)
    {
        var effects = prop.GetAllBelow<ParticleSystem>().Select(static system => system.Effect).ToList();
        if (effects.Count == 0 || effects.Exists(static effect => effect.Loop))
            return;
        prop.Destroy(effects.Max(static effect => effect.Duration + effect.Life.Y));
        foreach (var part in prop.Children)
            if (part.Get<ParticleSystem>() == null)
                new Sequence().Wait(PoppedSeconds).Append(part.ScaleTo(Vector3.Zero, 0.2f)).BoundTo(part);
    }

    private SceneObject? Create(int giftId, AvatarModerator? wearer, SceneObject parent, AnimationParameter? motion = null)
    {
        var template = _loaded.GetValueOrDefault(giftId).Template;
        if (template == null)
            return null;
        var prop = template.Create(parent);
        // Its controller would let it fall and expire, like a gift that somebody has sent.
        prop.Get<GiftController>()?.DestroyNow();
        _props.Add((giftId, wearer, prop, motion));
        return prop;
    }
}
