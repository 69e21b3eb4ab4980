/*
 * Keeps props by id: Register enters each master at once, and its template follows when the
 * background load ends. Equipping takes two steps. The request methods only emit events, while
 * SpawnEquipProp attaches the object through the shared WorldEquipment and has WorldPropSetupper
 * fit it to the avatar. A spawn before the template has loaded does nothing, so it has to be
 * repeated after ItemLoaded.
 */
namespace Tesmira.Worlds;

/// <summary>The world's props, and who has which.</summary>
public sealed class WorldPropManager : IDisposable
{
    private readonly Dictionary<int, WorldPropInfo> _props = [];
    private readonly WorldEquipment _equipment = new();
    private readonly Subject<MemberPropMasterPair> _onRequestEquipProp = new();
    private readonly Subject<WorldMatchMember> _onRequestRemoveEquipProp = new();
    private readonly Subject<Unit> _itemLoaded = new();
    private readonly AssetBundleMemoryUnLoader _unLoader = new();
    private GiftManager? _giftManager;

    /// <summary>Only the member's own device acts on this and on <see cref="OnRequestRemoveEquipProp"/>.</summary>
    public Observable<MemberPropMasterPair> OnRequestEquipProp => _onRequestEquipProp;

    public Observable<WorldMatchMember> OnRequestRemoveEquipProp => _onRequestRemoveEquipProp;

    /// <summary>Emits when another prop has loaded, which a member may already have requested.</summary>
    public Observable<Unit> ItemLoaded => _itemLoaded;

    /// <summary>Throws for a duplicate id. The props' templates load in the background.</summary>
    public void Register(WorldPropMasterSet? set, CancellationToken token)
    {
        foreach (var master in set != null ? set.WorldPropMasters : [])
        {
            // Entered before the load starts, so requests for this id already pass while Prefab is
            // still null.
            _props.Add(master.Id, new(master, null, null));
            LoadAsync(master, token).Forget();
        }
    }

    /// <summary>Emote props need it, to know whether an avatar is free to act.</summary>
    public void SetGiftManager(GiftManager? giftManager) => _giftManager = giftManager;

    public void RequestEquipProp(WorldMatchMember member, int worldPropId)
    {
        if (TryGetMaster(worldPropId, out var master))
            _onRequestEquipProp.OnNext(new(member, master));
    }

    public void RequestRemoveEquipProp(WorldMatchMember member) => _onRequestRemoveEquipProp.OnNext(member);

    public bool TryGetMaster(int worldPropId, out WorldPropMaster master)
    {
        // An unknown id gives null despite the non-nullable type, so use master only when the
        // result is true.
        master = _props.GetValueOrDefault(worldPropId)?.Master!;
        return master != null;
    }

    public void SpawnEquipProp(SimpleWorldAvatarContext avatar, int worldPropId)
    {
        if (!_props.TryGetValue(worldPropId, out var prop) || prop.Prefab == null)
            return;
        var moderator = avatar.AvatarModerator;
        var type = prop.Master.PropType;
        // An emote prop also needs a gift manager that reports the avatar available; a prop of
        // type None is never taken.
        var canTake =
            type == WorldPropType.Accessory || (type == WorldPropType.Emote && _giftManager != null && _giftManager.IsAvailableEmoteGift(moderator));
        // Without a bone for the locator nothing is spawned, and a prop already equipped there
        // isn't equipped again.
        if (
            canTake
            && WorldEquipment.FindLocator(moderator, $"ACC_{prop.Master.AccessoryLocator}") is { } bone
            && !_equipment.IsEquipped(avatar.Member.PumloId, type, worldPropId, bone)
        )
            WorldPropSetupper.SetupProp(
                _equipment.Equip(avatar, type, worldPropId, prop.Prefab, bone, prop.AnimationParameter),
                prop.Master,
                moderator
            );
    }

    public void RemoveEquipProp(SimpleWorldAvatarContext avatar, WorldPropType type) => _equipment.Remove(avatar.Member.PumloId, type);

    public void Dispose()
    {
        _equipment.RemoveAll();
        _unLoader.UnloadAll();
    }

    private async Task LoadAsync(WorldPropMaster master, CancellationToken token)
    {
        var motion = await MyResources.LoadWorldPropAnimationAsync(master.Id, _unLoader, token);
        // Both loads end before the entry is replaced, so a non-null Prefab means the animation's
        // load is over too. If either throws, Prefab stays null and the prop can't be spawned.
        _props[master.Id] = new(master, await MyResources.LoadWorldPropAsync(master.Id, _unLoader, token), motion);
        // Comes after the entry is stored, so a subscriber that spawns at once finds the template.
        _itemLoaded.OnNext(Unit.Default);
    }

    public readonly record struct MemberPropMasterPair(WorldMatchMember Member, WorldPropMaster WorldPropMaster);

    private sealed record WorldPropInfo(WorldPropMaster Master, ObjectTemplate? Prefab, AnimationParameter? AnimationParameter);
}
