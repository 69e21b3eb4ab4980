namespace Tesmira.Features;

/// <summary>
/// Parks gifts out of sight. Worn ones would be destroyed with their avatar's character, so they are parked beforehand, and go to the locator of
/// the same name on the next character.
/// </summary>
public sealed class GiftWarehouse(GiftManager giftManager, SceneObject warehouse) : IDisposable
{
    private readonly List<GiftWarehousePartition> _partitions = [];
    private readonly Dictionary<AvatarModerator, IDisposable> _avatarSubscriptions = new(ReferenceEqualityComparer.Instance);
    private readonly Subject<GiftController> _onBeforeEscape = new();
    private readonly Subject<GiftController> _onAfterRestore = new();
    private bool _pause;

    public Observable<GiftController> OnBeforeEscape => _onBeforeEscape;
    public Observable<GiftController> OnAfterRestore => _onAfterRestore;

    /// <summary>From now on parks and restores this avatar's gifts when its character changes.</summary>
    public void Register(AvatarModerator avatar)
    {
        if (_avatarSubscriptions.ContainsKey(avatar))
            return;
        _avatarSubscriptions[avatar] = Disposable.Combine(
            avatar.OnBeforeAvatarDeconstruct.Merge(avatar.OnAvatarDisableAsObservable()).Subscribe(_ => Escape(isOnlyAvatarGift: true, avatar)),
            avatar.OnBeforeAvatarDeconstruct.Subscribe(_ => giftManager.SetAsideForLeavers(avatar)),
            Observable
                .Merge(
                    avatar.OnAvatarConstructed.AsUnitObservable(),
                    avatar.OnAvatarEnableAsObservable(),
                    avatar.IsLocked.Where(static isLocked => !isLocked).AsUnitObservable()
                )
                .Subscribe(_ => RestoreTo(avatar)),
            // An avatar that walks in can take its gifts only when it has arrived.
            avatar.Controller.OnAnimationPlayFinished.Where(_ => _partitions.Count > 0).DelayFrame(1).Subscribe(_ => RestoreTo(avatar)),
            avatar.Owner.Destroyed.Subscribe(_ =>
            {
                if (_avatarSubscriptions.Remove(avatar, out var subscriptions))
                    subscriptions.Dispose();
            })
        );
    }

    public void EscapeAll() => Escape(isOnlyAvatarGift: false, null);

    public void EscapeAvatarGiftAll() => Escape(isOnlyAvatarGift: true, null);

    public void RestoreAll() => Restore(isOnlyAvatarGift: false, null);

    public void RestoreAvatarGiftAll() => Restore(isOnlyAvatarGift: true, null);

    public bool CanRestoreTo(AvatarModerator? avatar) => giftManager.IsAvailableEmoteGift(avatar);

    public void SetPauseState(bool pause)
    {
        if (pause == _pause)
            return;
        // While the flag is set, gifts are neither parked nor restored.
        if (pause)
            EscapeAll();
        _pause = pause;
        if (!pause)
            RestoreAll();
    }

    /// <summary>Call it when a gift ends, so that its parked pieces are not restored.</summary>
    public void Forget(GiftController gift) => _partitions.RemoveAll(partition => ReferenceEquals(partition.GiftController, gift));

    public void Dispose()
    {
        foreach (var partition in _partitions)
            partition.GiftController.DestroyForce();
        _partitions.Clear();
        foreach (var subscriptions in _avatarSubscriptions.Values)
            subscriptions.Dispose();
        _avatarSubscriptions.Clear();
    }

    private void Escape(bool isOnlyAvatarGift, AvatarModerator? avatar)
    {
        if (_pause)
            return;
        // The oldest first, and so they come back: of all hats the last is seen.
        foreach (var gift in giftManager.GetAllGiftControllers().OrderByDescending(static gift => gift.ElapsedTime).ToList())
        {
            var target = gift.WearerPumloId;
            var isAvatarGift = gift.IsWorn && giftManager.IsGiftTargetUser(target) && (avatar == null || avatar == gift.Target);
            if (isOnlyAvatarGift && !isAvatarGift)
                continue;
            _onBeforeEscape.OnNext(gift);
            if (!_partitions.Exists(partition => partition.GiftController == gift))
                _partitions.Add(new GiftWarehousePartition(gift, target, warehouse));
        }
    }

    private void RestoreTo(AvatarModerator avatar)
    {
        if (_partitions.Count > 0 && avatar == giftManager.GetGiftTargetAvatar(avatar.Controller.PumloId))
            Restore(isOnlyAvatarGift: true, avatar);
    }

    private void Restore(bool isOnlyAvatarGift, AvatarModerator? avatar)
    {
        if (_pause)
            return;
        _partitions.RemoveAll(static partition => partition.GiftController == null);
        foreach (var partition in _partitions.ToList())
        {
            var wearer = partition.IsDependsOnAvatar ? giftManager.GetGiftTargetAvatar(partition.TargetPumloId) : null;
            if (partition.IsDependsOnAvatar ? !CanRestoreTo(wearer) || (avatar != null && avatar != wearer) : isOnlyAvatarGift)
                continue;
            _partitions.Remove(partition);
            partition.Restore(wearer);
            _onAfterRestore.OnNext(partition.GiftController);
        }
    }
}
