/*
 * Keeps the masters of the gifts, loads their templates, and creates and destroys the objects in
 * the world and on avatars. Masters have to be registered before LoadGifts, which goes through
 * those present at that moment. A request to equip is only passed on to subscribers;
 * SpawnEquipGift does the work, and does nothing until a GiftManager is set and the template has
 * loaded. ItemLoaded lets subscribers try again then.
 */
namespace Tesmira.Worlds;

/// <summary>The world's own gifts. Those that viewers send stay with the live's <see cref="GiftManager"/>.</summary>
public sealed class WorldGiftManager : IDisposable
{
    private readonly Dictionary<int, WorldGiftMaster> _masters = [];
    /// <summary>
    /// Filled by LoadAsync as templates arrive. Its ids come from _masters, from which nothing is
    /// removed, so a loaded id can be looked up there without a check.
    /// </summary>
    private readonly Dictionary<int, (ObjectTemplate Template, AnimationParameter? Motion)> _loaded = [];
    private readonly Dictionary<int, SceneObject> _globalGifts = [];
    private readonly WorldEquipment _equipment = new();
    private readonly Subject<MemberGiftIdPair> _onRequestEquipGift = new();
    private readonly Subject<WorldMatchMember> _onRequestRemoveEquipGift = new();
    private readonly Subject<Unit> _itemLoaded = new();
    private readonly AssetBundleMemoryUnLoader _unLoader = new();
    private GiftManager? _giftManager;

    /// <summary>This and the next: only the member's own device acts on them.</summary>
    public Observable<MemberGiftIdPair> OnRequestEquipGift => _onRequestEquipGift;

    public Observable<WorldMatchMember> OnRequestRemoveEquipGift => _onRequestRemoveEquipGift;

    /// <summary>Emits when another gift has loaded, which a member may already have asked to wear.</summary>
    public Observable<Unit> ItemLoaded => _itemLoaded;

    public void Register(WorldGiftMasterSet? set)
    {
        if (set != null)
            set.GiftMasters.ForEach(Register);
    }

    /// <summary>
    /// A later master with the same id replaces the earlier one, even after its template has
    /// loaded, because spawning looks the master up anew.
    /// </summary>
    public void Register(WorldGiftMaster master) => _masters[master.GiftId] = master;

    /// <summary>Nothing spawns without it.</summary>
    public void SetGiftManager(GiftManager? giftManager) => _giftManager = giftManager;

    /// <summary>Loads the gifts in the background.</summary>
    public void LoadGifts(CancellationToken token)
    {
        // Not awaited, so gifts become available one by one, as their loads end.
        foreach (var master in _masters.Values)
            LoadAsync(master, token).Forget();
    }

    /// <summary>
    /// The subject keeps nothing: a request made while nobody subscribes is lost.
    /// </summary>
    public void RequestEquipGift(WorldMatchMember member, int giftId) => _onRequestEquipGift.OnNext(new(member, giftId));

    public void RequestRemoveEquipGift(WorldMatchMember member) => _onRequestRemoveEquipGift.OnNext(member);

    public bool TryGetGiftMaster(int giftId, out WorldGiftMaster master) => _masters.TryGetValue(giftId, out master!);

    public bool IsAccessoryGift(int giftId) => TryGetGiftMaster(giftId, out var master) && master.IsAccessory;

    public bool IsEmoteGift(int giftId) => TryGetGiftMaster(giftId, out var master) && master.IsEmote;

    /// <summary>Spawns the gift in the world, at most once, where its master places it.</summary>
    public void SpawnGift(int giftId)
    {
        // A call that comes before the template has loaded is dropped, not queued.
        if (_giftManager == null || _globalGifts.ContainsKey(giftId) || !_loaded.TryGetValue(giftId, out var loaded))
            return;

        var gift = loaded.Template.Create();
        _globalGifts[giftId] = gift;
        SetupGift(_masters[giftId], gift);
    }

    public void RemoveGift(int giftId)
    {
        if (_globalGifts.Remove(giftId, out var gift) && gift != null)
            gift.Destroy();
    }

    public void SpawnEquipGift(SimpleWorldAvatarContext avatar, int giftId)
    {
        // The order of the checks matters: the indexer of _masters would throw for an unknown id,
        // but a loaded one has a master.
        if (
            _giftManager == null
            || !_loaded.TryGetValue(giftId, out var loaded)
            || _masters[giftId] is not ({ IsEmote: true } or { IsAccessory: true })
        )
            return;
        var master = _masters[giftId];
        var type = master.IsEmote ? WorldPropType.Emote : WorldPropType.Accessory;
        // Calls repeat for the same gift after loads, so one that already hangs on this bone is
        // left alone. After a change of body the bone is a different object, and the gift is
        // created anew.
        if (
            WorldEquipment.FindLocator(avatar.AvatarModerator, master.MobileType) is { } bone
            && !_equipment.IsEquipped(avatar.Member.PumloId, type, giftId, bone)
        )
            SetupGift(master, _equipment.Equip(avatar, type, giftId, loaded.Template, bone, loaded.Motion));
    }

    public void RemoveAccessoryGift(string pumloId) => _equipment.Remove(pumloId, WorldPropType.Accessory);

    public void RemoveEmoteGift(string pumloId) => _equipment.Remove(pumloId, WorldPropType.Emote);

    public void RemoveAllGift()
    {
        // The keys are copied first, because RemoveGift takes entries out of the dictionary.
        Array.ForEach([.. _globalGifts.Keys], RemoveGift);
        _equipment.RemoveAll();
    }

    public void Dispose()
    {
        // The objects go first, then the assets from which they were made.
        RemoveAllGift();
        _unLoader.UnloadAll();
    }

    private static void SetupGift(WorldGiftMaster master, SceneObject gift)
    {
        // Its controller would let it fall and expire, as a gift that a viewer has sent.
        gift.Get<GiftController>()?.DestroyNow();
        // The reset comes before the options, since one of them may place the gift itself and
        // would otherwise be undone.
        gift.LocalPosition = Vector3.Zero;
        gift.LocalRotation = Quaternion.Identity;
        foreach (var option in master.TransformOptions)
            if (gift.FindPath(option.Path) is { } part)
            {
                part.Active = true;
                option.ApplyTo(part);
            }
        if (master.AnimatorApplyRootMotion is { } rootMotion)
            gift.GetBelow<Animator>()?.RootMotion = rootMotion;
    }

    private async Task LoadAsync(WorldGiftMaster master, CancellationToken token)
    {
        // Not awaited yet, so that an emote's motion can load meanwhile.
        var template = MyResources.LoadGift(master.GiftId, _unLoader, token);
        var motion = master.IsEmote ? await MyResources.LoadGiftAnimationAsync(master.GiftId, _unLoader, token) : null;
        // Without a template there is no entry and no event, so spawning this gift goes on doing
        // nothing, even if its motion was found.
        if (await template is not { } found)
            return;
        // Stored before the event, because subscribers call SpawnEquipGift while it is being
        // emitted and must find the entry.
        _loaded[master.GiftId] = (found, motion);
        _itemLoaded.OnNext(Unit.Default);
    }

    public readonly record struct MemberGiftIdPair(WorldMatchMember Member, int GiftId);
}
