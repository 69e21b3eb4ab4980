namespace Tesmira.Features;

// Gifts that an avatar wears or acts out, and which avatar does so.
public sealed partial class GiftManager
{
    private readonly OrderedDictionary<string, SceneObject> _targetAvatarList = [];
    private AnimationParameter? _temporaryMotion;

    [Inject]
    private readonly OfflineWorldStatus _offlineWorld;

    [Inject]
    private readonly IAppPumloIdHolder _user;

    [Inject]
    private readonly MultiGameAvatarService _gameAvatars;

    public enum GiftTarget
    {
        None,
        Host,
        Guest,
    }

    /// <summary>The gifts whose wearer the owner is to choose, oldest first.</summary>
    public ReactiveList<GiftStatus> EquipGiftList { get; } = [];

    /// <summary>The avatars of owner and guests by user id, as of the last <see cref="UpdateTargetAvatarList"/>.</summary>
    public IReadOnlyDictionary<string, SceneObject> TargetAvatarList => _targetAvatarList;

    private bool IsCollab => _liveService.CollabAvailable.Value;

    /// <summary>Whether a world has begun in which the owner has no avatar yet.</summary>
    public bool IsHostOnTheWay =>
        _isWorldMode
        && GetHostPumloId() is { Length: > 0 } host
        && (FindVisitingAvatar(host) is not { } avatar || !avatar.Controller.Initialized.CurrentValue);

    /// <summary>That of the live's owner, on every device.</summary>
    public AvatarModerator HostAvatar => (GetHostPumloId() is { Length: > 0 } host ? FindVisitingAvatar(host) : null) ?? GetDefaultHostAvatar();

    /// <summary>
    /// The owner's avatar, then the guests'. These begin at the second remote position, since the first is the owner's on a viewer's device.
    /// </summary>
    private IEnumerable<AvatarModerator> StageAvatars => _defaultAvatars.Skip(2).Where(_ => IsCollab).Prepend(GetDefaultHostAvatar());

    public string? GetHostPumloId() =>
        _liveService.IsOnAir ? _liveService.MediaOwnerPumloId.Value
        : _offlineWorld.IsActive.Value ? _user.PumloId
        : null;

    public AvatarModerator GetDefaultHostAvatar() => _defaultAvatars[_sync.IsViewer ? 1 : 0];

    /// <summary>A game may show an avatar of its own on the stage. Meanwhile the stage's is hidden, and stands elsewhere.</summary>
    public AvatarModerator HostOnStage => _gameAvatars.GetMultiGameAvatar(GetHostPumloId())?.Avatar ?? GetDefaultHostAvatar();

    public SceneObject GetHostAvatarTransform() => HostAvatar.Owner;

    public bool IsHostShown => HostAvatar.CharacterView is { Transform.ActiveInScene: true };

    public bool IsGiftTargetUser(string pumloId) => pumloId == _liveService.MediaOwnerPumloId.Value || _liveService.IsIncludeInCollabUsers(pumloId);

    public void UpdateTargetAvatarList()
    {
        _targetAvatarList.Clear();
        if (!_liveService.IsOnAir)
            return;
        var avatars =
            _avatarManagerService.DisableDefaultAvatarSystem.CurrentValue ? _avatarManagerService.GetAvatars()
            : _gameAvatars.IsActive.CurrentValue ? _gameAvatars.Avatars.CurrentValue.Select(static avatar => avatar.Avatar)
            : StageAvatars;
        foreach (var avatar in avatars)
            if (IsGiftTargetUser(avatar.Controller.PumloId) && avatar.Controller.Initialized.CurrentValue)
                _targetAvatarList[avatar.Controller.PumloId] = avatar.Owner;
    }

    public AvatarModerator? GetGiftTargetAvatar(string pumloId) =>
        FindVisitingAvatar(pumloId)
        ?? (
            pumloId == _liveService.MediaOwnerPumloId.Value
                ? GetDefaultHostAvatar()
                : StageAvatars.Skip(1).FirstOrDefault(avatar => avatar.Controller.PumloId == pumloId)
        );

    /// <summary>What this user wears, and what others wear that this user has given them.</summary>
    public IEnumerable<GiftController> FindWornGifts(string pumloId) =>
        GetAllGiftControllers().Where(static gift => gift.IsWorn).Where(gift => gift.SyncData.PumloId == pumloId || gift.WearerPumloId == pumloId);

    /// <summary>Gives a gift of <see cref="EquipGiftList"/> to a user, with all pieces of it that its sender has sent.</summary>
    public void ChooseWearer(GiftStatus status, string pumloId)
    {
        var pieces = EquipGiftList.Where(other => other.Gift.Id == status.Gift.Id && other.UserId == status.UserId);
        foreach (var piece in pieces.ToList())
        {
            piece.SyncData.TargetPumloId = pumloId;
            EquipGiftList.Remove(piece);
        }
        Evaluate();
    }

    /// <summary>Whether the avatar is visible and free to act.</summary>
    public bool IsAvailableEmoteGift(AvatarModerator? avatar) =>
        avatar != null
        && avatar.Controller.Initialized.CurrentValue
        && avatar.CharacterView is { Transform.ActiveInScene: true }
        && !avatar.IsLocked.CurrentValue
        && avatar.Controller.Animation is { IsPlayingBaseAnimation: false };

    public bool IsAvailableEmoteGift(GiftStatus? status) =>
        status is not null && MotionOf(status.Gift.Id) != null && IsAvailableEmoteGift(ActorOf(status));

    public bool IsPlayingEmoteGift(string pumloId) =>
        _boxGroup.TryGetValue(MobileGiftType.EmoteGroup, out var group) && group.Now.Exists(gift => gift.SyncData.TargetPumloId == pumloId);

    public void StartMotion(GiftStatus status)
    {
        var motion = MotionOf(status.Gift.Id);
        if (motion == null || ActorOf(status).Controller.Animation is not { } animation)
            return;
        if (_temporaryMotion != null)
            TemporaryStopMotion(animation, _temporaryMotion);
        Play(animation, motion);
    }

    public void EndMotion(GiftStatus status)
    {
        var motion = MotionOf(status.Gift.Id);
        if (motion != null && ActorOf(status).Controller is var actor && actor.PumloId == status.SyncData.TargetPumloId)
            actor.Animation?.EndGiftAnimation(motion);
    }

    /// <summary>Plays a gift's motion without the gift, as games do. The next gift that the avatar acts out ends it.</summary>
    public void TemporaryStartMotion(AvatarAnimation animation, AnimationParameter motion)
    {
        _temporaryMotion = motion;
        Play(animation, motion);
    }

    public void TemporaryStopMotion(AvatarAnimation animation, AnimationParameter motion)
    {
        _temporaryMotion = null;
        animation.EndGiftAnimation(motion);
    }

    private static void Play(AvatarAnimation animation, AnimationParameter motion)
    {
        animation.EndHighPriorityGestureEmoteAnimations(motion.TargetLayer);
        animation.StartGiftAnimation(motion);
    }

    /// <summary>The user's avatar in a world, or in a game that brings its own. Meanwhile the stage's is hidden.</summary>
    private AvatarModerator? FindVisitingAvatar(string pumloId) =>
        _avatarManagerService.FindAvatar(pumloId) ?? _gameAvatars.GetMultiGameAvatar(pumloId)?.Avatar;

    /// <summary>Whether the user has an avatar here that may wear gifts: a guest who leaves the stage of a world still walks there.</summary>
    private bool IsPresent(string pumloId) => IsGiftTargetUser(pumloId) || FindVisitingAvatar(pumloId) != null;

    /// <summary>What counts against the limit of a gift that this user is to wear, oldest first. What nobody wears counts for everybody.</summary>
    private static List<GiftController> FindRivals(GiftBox box, string wearer) =>
        box.Shared.Now.FindAll(gift => gift != null && (gift.SyncData.TargetPumloId == "" || gift.SyncData.TargetPumloId == wearer));

    private AvatarModerator? FindTarget(string pumloId)
    {
        UpdateTargetAvatarList();
        return _targetAvatarList.TryGetValue(pumloId, out var avatar) ? avatar.Get<AvatarModerator>()
            : !IsGiftTargetUser(pumloId) && FindVisitingAvatar(pumloId) is { Controller.Initialized.CurrentValue: true } visitor ? visitor
            : null;
    }

    private AvatarModerator ActorOf(GiftStatus status) => (status.IsEquipGift ? FindTarget(status.SyncData.TargetPumloId) : null) ?? HostAvatar;

    private GiftTarget TargetOf(GiftStatus status) =>
        !status.IsEquipGift || FindTarget(status.SyncData.TargetPumloId) == null ? GiftTarget.None
        : status.SyncData.TargetPumloId == GetHostPumloId() ? GiftTarget.Host
        : GiftTarget.Guest;

    private bool CanWear(AvatarModerator avatar, MGift gift) =>
        avatar.Owner.FindDeep(gift.MobileType) != null && (MotionOf(gift.Id) == null || IsAvailableEmoteGift(avatar));

    /// <summary>The gift's wearer, when they are on stage and have room for it.</summary>
    private AvatarModerator? ReadyWearer(GiftBox box, GiftStatus status)
    {
        var target = status.SyncData.TargetPumloId;
        return FindTarget(target) is { } avatar && CanWear(avatar, box.Master) && FindRivals(box, target).Count < box.Master.MobileMaxExists
            ? avatar
            : null;
    }

    private Attempt EquipAsChosen(GiftBox box)
    {
        while (box.Wait.Count > 0)
        {
            box.SetAside.Add(box.Dequeue());
            Offer(box.SetAside[^1]);
        }
        return EquipSetAside(box);
    }

    private Attempt EquipSetAside(GiftBox box)
    {
        foreach (var status in box.SetAside.FindAll(static status => status.SyncData.TargetPumloId != ""))
        {
            var target = status.SyncData.TargetPumloId;
            // Whoever leaves the stage keeps only what they have already worn.
            if (status.EndsAt is null && !IsGiftTargetUser(target))
                Offer(status);
            else if (ReadyWearer(box, status) is { } wearer)
            {
                box.SetAside.Remove(status);
                return Instantiate(box, status, wearer);
            }
            else if (IsPresent(target))
                MakeRoomOn(target, box);
        }
        return Attempt.Stop;
    }

    private void Offer(GiftStatus status)
    {
        status.SyncData.TargetPumloId = "";
        EquipGiftList.Add(status);
    }

    /// <summary>Ends the oldest gift on an avatar that wears as many as it may, if too many others wait for it.</summary>
    private static void MakeRoomOn(string wearer, GiftBox box)
    {
        var worn = FindRivals(box, wearer);
        var waiting = box.SetAside.Count(status => status.SyncData.TargetPumloId == wearer);
        if (worn.Count > 0 && worn.Count >= box.Master.MobileMaxExists && waiting > Math.Max(box.Master.MobileQueueLength, 0))
            worn[0].SetLifeTimeExpired();
    }

    private Attempt EquipAsStreamed(GiftBox box)
    {
        if (box.Wait is not [var first, ..])
            return Attempt.NotNow;
        if (!IsPresent(first.SyncData.TargetPumloId))
            return Drop(box.Dequeue());
        return ReadyWearer(box, first) is { } wearer ? Instantiate(box, box.Dequeue(), wearer) : Attempt.NotNow;
    }

    /// <summary>
    /// Takes off the gifts that guests wore who have left. They were paid for, so whoever comes back wears them for the rest of their time. A viewer's
    /// come back with the stream.
    /// </summary>
    /// <param name="gone">An avatar that is about to lose its character, in what it wore. The gifts of those who are still on their way stay.</param>
    public void SetAsideForLeavers(AvatarModerator? gone)
    {
        foreach (var box in _box.Values)
        foreach (var gift in box.Now.FindAll(HasLostWearer))
        {
            gift.Status.EndsAt = App.Time.Now + gift.LifeTime;
            box.RemoveAt(box.Now.IndexOf(gift));
            Remove(gift);
            if (!_sync.IsViewer)
                box.SetAside.Add(gift.Status);
        }

        bool HasLostWearer(GiftController gift) =>
            gift.Status.IsEquipGift
            && !gift.IsShouldDestroyed
            && !IsGiftTargetUser(gift.WearerPumloId)
            && (
                gift.Target == gone
                || !gift.Owner.ActiveInScene
                || (!_defaultAvatars.Contains(gift.Target!) && gift.Target != FindVisitingAvatar(gift.WearerPumloId))
            );
    }

    /// <summary>
    /// Queues the gifts again that wait for the owner to choose a wearer. Without guests the owner wears them all, except those that a guest has worn.
    /// </summary>
    private void RequeueSetAside(GiftBox box)
    {
        foreach (var status in box.SetAside.FindAll(static status => status.EndsAt is null))
        {
            EquipGiftList.Remove(status);
            box.SetAside.Remove(status);
            box.Enqueue(status);
        }
    }
}
