namespace Tesmira.Features;

// The queues of gifts, and the regular pass over them that spawns gifts and removes expired ones.
public sealed partial class GiftManager
{
    public const float EvaluateCycle = 2;
    private const float SecondsBetweenGifts = 0.05f;

    private float _cycleTime = EvaluateCycle;
    private bool _isEvaluateRunning;

    private enum Attempt
    {
        /// <summary>This box spawns nothing more in this pass.</summary>
        Stop,
        NotNow,
        Made,
    }

    /// <summary>Queues a gift, unless it is known already.</summary>
    /// <param name="waitOnlyLoadGift">Returns null as soon as it is queued, instead of waiting until it is on stage.</param>
    public async Task<GiftController?> Spawn(GiftMotion? giftMotion, bool waitOnlyLoadGift, CancellationToken token)
    {
        if (giftMotion?.PumloId is null || _master is null || (_sync.IsViewer && !CanFollow(giftMotion)))
            return null;
        try
        {
            // Read before the load, during which the sender's next gifts are counted.
            var received = _receivedGiftNumListBySender.GetValueOrDefault((giftMotion.GiftId, giftMotion.PumloId));
            if (await FindGiftById(giftMotion.GiftId, token) is not { } gift || _box[gift.Id].Holds(giftMotion.EntityId))
                return null;
            var status = new GiftStatus(gift, giftMotion, received);
            _box[gift.Id].Enqueue(status);
            Evaluate();
            _onSpawnGift.OnNext(gift);
            return waitOnlyLoadGift ? null : await status.InstantiateTask.Task.WaitAsync(token);
        }
        catch (Exception error) when (error is not OperationCanceledException)
        {
            _errorLog.SendOnce(giftMotion.GiftId, GiftLoadErrorType.Spawn, error);
            return null;
        }
    }

    /// <summary>Starts a pass, unless one runs.</summary>
    public void Evaluate()
    {
        if (!_isEvaluateRunning && !IsPause && !_roomService.IsBuildMode.Value)
            EvaluateAsync(GetGiftManagerSpawnCancelToken()).Forget();
    }

    protected override void OnUpdate()
    {
        _cycleTime -= App.Time.Delta;
        if (_cycleTime >= 0)
            return;
        _cycleTime = EvaluateCycle;
        Evaluate();
    }

    private async Task EvaluateAsync(CancellationToken token)
    {
        _isEvaluateRunning = true;
        // By index, since boxes come and go while the pass waits.
        for (var i = 0; i < _box.Count && !IsPause; i++)
        {
            var box = _box.GetAt(i).Value;
            try
            {
                await ProcessBoxAsync(box, token);
            }
            catch (Exception error) when (error is not OperationCanceledException)
            {
                _errorLog.SendOnce(box.Master.Id, GiftLoadErrorType.Spawn, error);
            }
        }
        _isEvaluateRunning = false;
    }

    private async Task ProcessBoxAsync(GiftBox visited, CancellationToken token)
    {
        RemoveDestroyed(visited);
        if (!IsCollab)
            RequeueSetAside(visited);
        // A group serves its members in the order in which their gifts came.
        var box = visited.Group is { Wait: [var first, ..] } ? _box[first.Gift.Id] : visited;
        for (var attempts = Math.Max(box.Wait.Count + box.SetAside.Count, 1); attempts > 0 && !IsPause; attempts--)
        {
            var attempt = InstantiateOneIfAvailable(box);
            if (attempt == Attempt.Made)
                await App.Frame.Delay(SecondsBetweenGifts, token);
            // The next gift of a group may be of another kind, which has a box of its own.
            if (attempt == Attempt.Stop || (attempt == Attempt.Made && box.Group is not null))
                break;
        }
        MakeRoom(visited);
    }

    /// <summary>Ends the oldest gift of a full stage when too many wait.</summary>
    private void MakeRoom(GiftBox box)
    {
        var wait = box.Shared.Wait;
        if (wait.Count <= (_sync.IsViewer ? 0 : Math.Max(box.Master.MobileQueueLength, 0)))
            return;
        // A worn gift only makes room for one on the same avatar.
        var rivals = FindRivals(box, _sync.IsViewer ? wait[0].SyncData.TargetPumloId : HostAvatar.Controller.PumloId);
        if (rivals.Count > 0 && rivals.Count >= box.Master.MobileMaxExists)
            rivals[0].SetLifeTimeExpired();
    }

    private void RemoveDestroyed(GiftBox box)
    {
        for (var i = box.Now.Count - 1; i >= 0; i--)
            if (box.Now[i].IsShouldDestroyed)
            {
                Remove(box.Now[i]);
                box.RemoveAt(i);
            }
        box.SetAside.RemoveAll(static status => status.EndsAt < App.Time.Now);
    }

    private void Remove(GiftController gift)
    {
        EndMotion(gift.Status);
        _giftWarehouse?.Forget(gift);
        gift.DestroyForce();
    }

    private Attempt InstantiateOneIfAvailable(GiftBox box)
    {
        if (box.Master.IsEquipGift && _sync.IsViewer && (IsCollab || box.Wait is [{ SyncData.TargetPumloId: not "" }, ..]))
            return EquipAsStreamed(box);
        if (box.Master.IsEquipGift && IsCollab)
            return EquipAsChosen(box);
        if (EquipSetAside(box) == Attempt.Made)
            return Attempt.Made;
        var host = HostAvatar;
        if (box.Wait.Count == 0 || FindRivals(box, host.Controller.PumloId).Count >= box.Master.MobileMaxExists || MustWaitForOwner(box.Master))
            return Attempt.NotNow;
        if (box.Master.IsEquipGift)
        {
            if (!CanWear(host, box.Master))
                return Attempt.NotNow;
            box.Wait[0].SyncData.TargetPumloId = host.Controller.PumloId;
        }
        return Instantiate(box, box.Dequeue(), host);
    }

    /// <summary>
    /// Until the owner has arrived in a world, gifts would appear where they stood on the stage. And a card would run out while they can't read it.
    /// </summary>
    private bool MustWaitForOwner(MGift gift) =>
        IsHostOnTheWay
        || (
            !_sync.IsViewer
            && gift.MobileType == MobileGiftType.CardGroup
            && (_closet.IsOpen.Value || _loading.Loading.CurrentValue || _uiManager.IsAvailableGachaCanvas)
        );

    private Attempt Instantiate(GiftBox box, GiftStatus status, AvatarModerator avatar)
    {
        SceneObject? instance = null;
        try
        {
            if (box.Loaded == null)
                return Drop(status);
            var number = box.Shared.Number(status);
            instance = _container.Instantiate(box.Loaded, Owner.Parent);
            instance.Name =
                $"{box.Loaded.Root.Name}:{App.Time.FrameCount}:{box.Shared.Now.Count}:{number}:{status.SyncData.EntityId}:{status.SyncData.TargetPumloId}";
            instance.SetLayerRecursively(LayerValue.GiftLayer);
            var gift = instance.Get<GiftController>() ?? _container.Add<GiftController>(instance);
            if (_sync.IsViewer)
                gift.RemoveRigidbody();
            if (!gift.Init(status, number, avatar, this, _giftEvent, TargetOf(status), _isWorldMode, _isRoomMode))
            {
                instance.Destroy();
                box.Enqueue(status);
                _errorLog.SendGiftLoadErrorLog(box.Master.Id, GiftLoadErrorType.Spawn, "Missing Target Avatar");
                return Attempt.Stop;
            }
            box.Add(gift);
            if (box.Group is { Master.MobileType: MobileGiftType.BackGroupStand } stands)
                GiftGroupStandUtil.UpdateActives(stands, _isRoomMode);
            StartMotion(status);
            status.InstantiateTask.TrySetResult(gift);
            return Attempt.Made;
        }
        catch
        {
            if (instance != null)
                instance.Destroy();
            Drop(status);
            throw;
        }
    }

    private static Attempt Drop(GiftStatus status)
    {
        status.InstantiateTask.TrySetCanceled();
        return Attempt.Stop;
    }
}
