/*
 * Shares the state of gifts through a timed loop that runs from StartSync to StopSync. The sender
 * works with two queues: StartCycle fills them from the manager's gifts, and SendSlice takes gifts
 * out and has them converted to track records. A viewer empties the incoming track on each tick,
 * looks for a gift with the record's EntityId, and spawns one or passes on the new data. The two
 * conversion methods are counterparts, so a field added to one is lost unless the other handles it
 * too.
 */
using Nobrin.Tesmira.Sarnet;
using Gift = Nobrin.Tesmira.Sarnet.GiftTrack.Types.Gift;

namespace Tesmira.Features;

/// <summary>
/// Mirrors the owner's gifts to viewers: every tenth of a second it sends the next slice of them, in a loop. Gifts that are new or move go
/// before those that lie still. Otherwise a gift that falls on a pile of ninety would reach viewers ten seconds later.
/// </summary>
public sealed class SarnetGiftSync(SarnetMotionSyncService stream, GiftErrorLog errorLog)
{
    public const int SyncIntervalMilliseconds = 100;

    /// <summary>A slice ends as soon as its gifts have this many objects together.</summary>
    private const int SyncMaxGiftScan = 10;

    /// <summary>After a long frame no more slices than this are sent to catch up.</summary>
    private const int MaxSlicesAtOnce = 5;

    /// <summary>
    /// Both queues outlive a tick, so a gift in them may be gone when its turn comes; Send checks
    /// for that.
    /// </summary>
    private readonly Queue<GiftController> _moving = [];
    private readonly Queue<GiftController> _lying = [];
    private IDisposable? _loop;
    private double _sentAt;
    /// <summary>
    /// Set before a gift is handled, so that Tick can name the gift in the log when an exception
    /// ends the tick.
    /// </summary>
    private int _lastAccessGiftId;

    public bool Working => _loop is not null;
    public bool IsViewer => stream.IsViewer;
    public ReadOnlyReactiveProperty<bool> SarnetActive => stream.SarnetActive;
    public int LastReceivedPacketVersion => stream.LastReceivedPacketVersion;

    public Observable<GiftDebugCommand> OnReceiveGiftDebugCommand =>
        stream
            .ReceivedAdditionalData.Select(_ =>
                GiftDebugCommand.FromJson(stream.MotionDataConsumer.AdditionalTrackConsumer.GetAdditionalData(SarnetAdditionalDataId.GiftDebug))
            )
            .WhereNotNull();

    public void StartSync(GiftManager manager)
    {
        // A second loop would drain the same queues and track, so a call while one runs does
        // nothing.
        if (Working)
            return;
        errorLog.Clear();
        _loop = Observable.Interval(TimeSpan.FromMilliseconds(SyncIntervalMilliseconds)).Subscribe(_ => Tick(manager));
    }

    public void StopSync()
    {
        // Setting the loop to null also ends the receiving loop, which checks Working before each
        // record. The queues are emptied so that the next start begins with a new cycle of the
        // manager's gifts.
        _loop?.Dispose();
        _loop = null;
        _moving.Clear();
        _lying.Clear();
    }

    public void SendGiftDebugCommand(GiftDebugCommand command)
    {
        var track = stream.MotionDataBuilder.AdditionalTrackBuilder;
        track.SetAdditionalData(SarnetAdditionalDataId.GiftDebug, command.ToJson(), once: true);
        // A value stays in the track until it is removed, but the command must run only once.
        stream.OnSendPacket.Take(1).Subscribe(_ => track.RemoveAdditionalData(SarnetAdditionalDataId.GiftDebug));
    }

    public static Gift ConvertToGiftTrackData(GiftController controller)
    {
        var record = controller.SyncData;
        var gift = new Gift
        {
            EntityId = record.EntityId,
            PumloId = record.PumloId,
            TargetPumloId = record.TargetPumloId,
            GiftId = record.GiftId,
            LifeTime = controller.LifeTime,
        };
        // The index is the piece's place among all child objects, not among those sent. If only
        // pieces 0 and 3 qualify, the records carry 0 and 3, and the receiver can still tell which
        // pieces are meant.
        foreach (var (index, piece) in controller.ChildObjects.Index())
        {
            if (!controller.IsUnnecessarySendMotion && ShouldSendTransform(piece))
                gift.ChildObjectTransformList.Add(
                    new GiftTrack.Types.ChildObjectTransform
                    {
                        Index = index,
                        Position = Pack(piece.SceneObject.LocalPosition),
                        RotationEuler = Pack(piece.SceneObject.LocalAngles),
                    }
                );
            if (piece.ParticleSystem != null)
                gift.ChildObjectParticleSystemList.Add(
                    new GiftTrack.Types.ChildObjectParticleSystem { Index = index, RandomSeed = (uint)piece.ParticleSystem.Seed }
                );
        }
        // The loop relies on the order of the enum: an attribute with a value outside these two
        // bounds is not sent. A status of -1 is left out of the record.
        for (var attribute = GiftAttribute.SpawnPosition; attribute <= GiftAttribute.GachaResult; attribute++)
        {
            var status = controller.GetStatus(attribute);
            if (status != -1)
                gift.AttributeV2List.Add(new GiftTrack.Types.AttributeV2 { Id = (int)attribute, Value = status });
        }
        return gift;
    }

    /// <summary>
    /// A piece that is neither the root nor has a rigidbody gets no transform in the record. The
    /// null check comes first because the other conditions read the object.
    /// </summary>
    public static bool ShouldSendTransform(GiftObject piece) =>
        piece.SceneObject != null && piece.SceneObject.ActiveInScene && (piece.IsRoot || piece.Rigidbody != null);

#pragma warning disable CS0612 // Older senders use the deprecated lists.
    public static GiftMotion ConvertToGiftMotionData(Gift gift)
    {
        var record = new GiftMotion
        {
            EntityId = gift.EntityId,
            PumloId = gift.PumloId,
            TargetPumloId = gift.TargetPumloId,
            GiftId = gift.GiftId,
            LifeTime = gift.LifeTime,
        };
        // Without indexed transforms, the two older lists are paired by position: three positions
        // and three rotations become pieces 0, 1 and 2. If their lengths differ, the pairs cannot
        // be trusted, and the indexed list is used even though it may be empty. Three positions
        // with two rotations thus give no pose at all.
        var poses =
            gift.ChildObjectTransformList.Count > 0 || gift.PositionList.Count != gift.RotationEulerList.Count
                ? gift.ChildObjectTransformList.Select(static pose => new GiftMotion.ChildObjectTransform(
                    pose.Index,
                    Unpack(pose.Position),
                    Unpack(pose.RotationEuler)
                ))
                : gift.PositionList.Select(
                    (position, i) => new GiftMotion.ChildObjectTransform(i, Unpack(position), Unpack(gift.RotationEulerList[i]))
                );
        // One NaN or infinite component makes the squared length of the sum non-finite, so a
        // single test covers all six numbers. Huge finite values are dropped too: 1e20 squared
        // overflows a float.
        record.ChildObjectTransforms.AddRange(
            poses.Where(static pose => pose.Index >= 0 && float.IsFinite((pose.Position + pose.RotationEuler).LengthSquared()))
        );
        record.ChildObjectParticleSystems.AddRange(
            gift.ChildObjectParticleSystemList.Select(static seed => new GiftMotion.ChildObjectParticleSystem(seed.Index, seed.RandomSeed))
        );
        foreach (var attribute in gift.AttributeV2List)
            Set(attribute.Id, attribute.Value);
        // The older list counts only if the newer one is empty, so that the two never mix. Its
        // values are text, and those that are not whole numbers are skipped.
        foreach (var attribute in gift.AttributeList)
            if (gift.AttributeV2List.Count == 0 && int.TryParse(attribute.Value, out var value))
                Set(attribute.Id, value);
        return record;

        void Set(int id, int value)
        {
            // An id that this enum does not define is ignored, so that the rest of the record can
            // still be used.
            if (Enum.IsDefined((GiftAttribute)id))
                record[(GiftAttribute)id] = value;
        }
    }
#pragma warning restore CS0612

    private static ProtobufVector3 Pack(Vector3 vector) =>
        new()
        {
            X = vector.X,
            Y = vector.Y,
            Z = vector.Z,
        };

    /// <summary>
    /// A vector missing from the message becomes zero.
    /// </summary>
    private static Vector3 Unpack(ProtobufVector3? vector) => vector is null ? default : new(vector.X, vector.Y, vector.Z);

    private void Tick(GiftManager manager)
    {
        // An exception ends this tick but not the subscription, so the next tick tries again.
        try
        {
            if (IsViewer)
                ReceiveMotion(manager);
            else
                SendMotion(manager);
        }
        catch (Exception error)
        {
            errorLog.SendOnce(_lastAccessGiftId, GiftLoadErrorType.Sync, error);
        }
    }

    /// <summary>Sends all slices that are due, so that a slow device sends as much in a second as a fast one.</summary>
    private void SendMotion(GiftManager manager)
    {
        // 0.35 seconds since the last tick give 3 slices, 2 seconds give 5 instead of 20, and a
        // tick that comes early still sends one.
        var slices = Math.Clamp((int)((App.Time.Now - _sentAt) * 1000 / SyncIntervalMilliseconds), 1, MaxSlicesAtOnce);
        _sentAt = App.Time.Now;
        for (var i = 0; i < slices; i++)
            SendSlice(manager);
    }

    private void SendSlice(GiftManager manager)
    {
        // A new cycle waits until the gifts that move have all been taken. The number of further
        // slices is set before the first gift of the cycle is enqueued.
        if (_moving.Count == 0)
            stream.MotionDataBuilder.GiftTrackBuilder.SetGiftDivideNum(StartCycle(manager));
        var objects = 0;
        // The limit is checked before a gift is taken, and a gift is never split. With 4 objects
        // each, three gifts go into a slice, 12 objects in all.
        while (objects < SyncMaxGiftScan && _moving.TryDequeue(out var moving))
            objects += Send(moving);
        // At least one that lies still, because viewers who have just joined know none of these yet.
        for (var isFirst = true; (isFirst || objects < SyncMaxGiftScan) && _lying.TryDequeue(out var lying); isFirst = false)
            objects += Send(lying);
    }

    /// <returns>How many objects the gift's record has.</returns>
    private int Send(GiftController gift)
    {
        if (gift == null)
            return 0;
        _lastAccessGiftId = gift.SyncData.GiftId;
        // A gift about to be destroyed gets no record, but it is still marked as sent and its
        // objects count towards the slice.
        if (!gift.IsShouldDestroyed)
            stream.MotionDataBuilder.GiftTrackBuilder.EnqueueGiftMotion(ConvertToGiftTrackData(gift));
        gift.MarkSent();
        return gift.SentObjectCount;
    }

    /// <returns>How many slices with gifts that move follow the first.</returns>
    private int StartCycle(GiftManager manager)
    {
        var objects = 0;
        var divisions = 0;
        // Read before the loop adds anything. While gifts that lie still are left from an earlier
        // cycle, no more are queued; otherwise the first ones would be queued again before the
        // last had their turn.
        var knowsLying = _lying.Count > 0;
        foreach (var gift in manager.GetAllGiftControllers())
        {
            if (gift.LiesStill)
            {
                if (!knowsLying)
                    _lying.Enqueue(gift);
                continue;
            }
            // Must divide the gifts as SendSlice does, with the same limit checked before each
            // gift. Seven gifts of 4 objects make slices of 3, 3 and 1, so the result is 2.
            if (objects >= SyncMaxGiftScan)
            {
                objects = 0;
                divisions++;
            }
            objects += gift.SentObjectCount;
            _moving.Enqueue(gift);
        }
        return divisions;
    }

    private void ReceiveMotion(GiftManager manager)
    {
        var track = stream.MotionDataConsumer.GiftTrackConsumer;
        // Takes all waiting records at once, and looks up the gift anew for each. A record for a
        // gift that is about to be destroyed is dropped.
        while (Working && track.GetGiftCount() > 0)
        {
            var record = ConvertToGiftMotionData(track.DequeueGift());
            _lastAccessGiftId = record.GiftId;
            var existing = manager.GetAllGiftControllers().FirstOrDefault(gift => gift.SyncData.EntityId == record.EntityId);
            if (existing == null)
                manager.Spawn(record, waitOnlyLoadGift: true, manager.GetGiftManagerSpawnCancelToken()).Forget();
            else if (existing.IsEnabledMountGift && existing.GetChildSceneObjects().Any(static piece => piece == null))
                existing.SetLifeTimeExpired(); // Its pieces were destroyed with a wearer who left the stage; a later record spawns it again.
            else if (!existing.IsShouldDestroyed)
                existing.SetCollabGiftMotionData(record, track.GetGiftDivideNum());
        }
    }
}
