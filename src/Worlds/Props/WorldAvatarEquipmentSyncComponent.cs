/*
 * Keeps a pair of ids, accessory and emote, for one member and makes the avatar match it. On the
 * sender, requests and theme changes alter the pair through Wear; GetData packs it into a message,
 * and SetData unpacks one into Wear. Start also repeats Wear with the unchanged pair after loads,
 * so Show has to cope with ids that are already on. The two subclasses differ in the manager and
 * the message they use.
 */
namespace Tesmira.Worlds;

/// <summary>Shares which accessory and which emote a member has, and puts them on again after each load. A new theme takes both away.</summary>
public abstract class WorldAvatarEquipmentSyncComponent(int memberId, string tag, bool isSender, SimpleWorldAvatarContext avatar)
    : IWorldSyncComponent
{
    private readonly CompositeDisposable _subscriptions = [];
    private readonly Subject<Unit> _takenByTheme = new();

    public int MemberId => memberId;
    public string Tag => tag;
    public bool IsSender { get; set; } = isSender;
    /// <summary>
    /// Set by Wear when the ids change, and kept until ClearIsDirty, even if they change back in
    /// between.
    /// </summary>
    public bool IsDirty { get; private set; }

    /// <summary>The user's own avatar has just lost what it wore, because a new theme offers other things.</summary>
    public Observable<Unit> TakenByTheme => _takenByTheme;

    /// <summary>An id below 1 stands for nothing.</summary>
    protected (int Accessory, int Emote) Ids { get; private set; }

    protected SimpleWorldAvatarContext Avatar => avatar;

    public abstract byte[] GetData();

    public abstract void SetData(byte[] data);

    public void ClearIsDirty() => IsDirty = false;

    public void Dispose() => _subscriptions.Dispose();

    /// <summary>Spawns the item, or removes any of that type if the id isn't positive.</summary>
    protected abstract void Show(WorldPropType type, int id);

    /// <summary>
    /// Each subclass calls this from its own constructor, after storing its manager: a subscription
    /// may emit at once and reach Show, which needs that manager.
    /// </summary>
    protected void Start(
        Observable<(WorldMatchMember Member, WorldPropType Type, int Id)> equip,
        Observable<WorldMatchMember> remove,
        Observable<Unit> itemLoaded,
        WorldThemeManager themeManager
    )
    {
        // Three events put the same ids on again: the avatar has finished loading, its object has
        // become active, or another item has loaded, which Show may have asked for too early.
        avatar
            .IsLoading.Where(static isLoading => !isLoading)
            .AsUnitObservable()
            .Merge(avatar.AvatarModerator.Owner.Activated)
            .Merge(itemLoaded)
            .Subscribe(_ => Wear(Ids))
            .AddTo(_subscriptions);
        // Without the sender's role, the ids come from SetData alone; local requests and themes
        // don't touch them.
        if (!IsSender)
            return;
        // Replaces one slot and keeps the other: with (5, 7), a request for emote 9 gives (5, 9).
        // The type None is filtered out because it would otherwise land in the emote slot.
        equip
            .Where(request => request.Member.MemberId == memberId && request.Type != WorldPropType.None)
            .Subscribe(request => Wear(request.Type == WorldPropType.Accessory ? (request.Id, Ids.Emote) : (Ids.Accessory, request.Id)))
            .AddTo(_subscriptions);
        remove.Where(member => member.MemberId == memberId).Subscribe(_ => Wear(default)).AddTo(_subscriptions);
        themeManager
            .CurrentTheme.Subscribe(_ =>
            {
                // Read before Wear clears the ids, so that TakenByTheme emits only if something
                // was worn. With both ids at 0, as at the start, a new theme passes silently.
                var wasWearing = Ids != default;
                Wear(default);
                if (wasWearing)
                    _takenByTheme.OnNext(default);
            })
            .AddTo(_subscriptions);
    }

    protected void Wear((int Accessory, int Emote) ids)
    {
        // Compared before Ids is overwritten. Wearing the same pair again, as after a load,
        // doesn't count as a change.
        IsDirty = IsDirty || ids != Ids;
        Ids = ids;
        // The ids are stored by now, so an inactive avatar gets its items later, through the
        // Activated subscription in Start.
        if (!avatar.AvatarModerator.Owner.ActiveInScene)
            return;
        Show(WorldPropType.Accessory, ids.Accessory);
        Show(WorldPropType.Emote, ids.Emote);
    }
}

public sealed class WorldAvatarGiftSyncComponent : WorldAvatarEquipmentSyncComponent
{
    private readonly WorldGiftManager _gifts;

    public WorldAvatarGiftSyncComponent(
        int memberId,
        string tag,
        bool isSender,
        SimpleWorldAvatarContext avatar,
        WorldGiftManager gifts,
        WorldThemeManager themeManager
    )
        : base(memberId, tag, isSender, avatar)
    {
        _gifts = gifts;
        Start(
            gifts.OnRequestEquipGift.Select(request => (request.Member, TypeOf(request.GiftId), request.GiftId)),
            gifts.OnRequestRemoveEquipGift,
            gifts.ItemLoaded,
            themeManager
        );
    }

    public override byte[] GetData() => new Dunmere.MemberGiftStatus { AccessoryGiftId = Ids.Accessory, EmoteGiftId = Ids.Emote }.ToByteArray();

    /// <summary>
    /// The message carries both ids and so replaces the whole pair: (5, 0) asks for accessory 5 and
    /// takes the emote off.
    /// </summary>
    public override void SetData(byte[] data)
    {
        var status = Dunmere.MemberGiftStatus.Parser.ParseFrom(data);
        Wear((status.AccessoryGiftId, status.EmoteGiftId));
    }

    /// <summary>
    /// The type matters only for removal, since SpawnEquipGift finds the slot from the gift's
    /// master.
    /// </summary>
    protected override void Show(WorldPropType type, int id)
    {
        if (id > 0)
            _gifts.SpawnEquipGift(Avatar, id);
        else if (type == WorldPropType.Accessory)
            _gifts.RemoveAccessoryGift(Avatar.Member.PumloId);
        else
            _gifts.RemoveEmoteGift(Avatar.Member.PumloId);
    }

    /// <summary>
    /// None for an id without a master, or whose master has neither flag; Start then drops the
    /// request.
    /// </summary>
    private WorldPropType TypeOf(int giftId) =>
        _gifts.IsAccessoryGift(giftId) ? WorldPropType.Accessory
        : _gifts.IsEmoteGift(giftId) ? WorldPropType.Emote
        : WorldPropType.None;
}

public sealed class WorldAvatarPropSyncComponent : WorldAvatarEquipmentSyncComponent
{
    private readonly WorldPropManager _props;

    public WorldAvatarPropSyncComponent(
        int memberId,
        string tag,
        bool isSender,
        SimpleWorldAvatarContext avatar,
        WorldPropManager props,
        WorldThemeManager themeManager
    )
        : base(memberId, tag, isSender, avatar)
    {
        _props = props;
        Start(
            props.OnRequestEquipProp.Select(static request => (request.Member, request.WorldPropMaster.PropType, request.WorldPropMaster.Id)),
            props.OnRequestRemoveEquipProp,
            props.ItemLoaded,
            themeManager
        );
    }

    public override byte[] GetData() => new Dunmere.MemberPropStatus { AccessoryPropId = Ids.Accessory, EmotePropId = Ids.Emote }.ToByteArray();

    public override void SetData(byte[] data)
    {
        var status = Dunmere.MemberPropStatus.Parser.ParseFrom(data);
        Wear((status.AccessoryPropId, status.EmotePropId));
    }

    /// <summary>
    /// An id of 0 doesn't tell which slot to empty, hence the type for the removal.
    /// </summary>
    protected override void Show(WorldPropType type, int id)
    {
        if (id > 0)
            _props.SpawnEquipProp(Avatar, id);
        else
            _props.RemoveEquipProp(Avatar, type);
    }
}
