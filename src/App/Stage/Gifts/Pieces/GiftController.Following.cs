namespace Tesmira.Features;

// On a viewer's device a gift copies the owner's, as the records in the motion stream describe it.
public sealed partial class GiftController
{
    private const float DeleteTimeNotReceivedSarnetGiftMotionData = 30;

    /// <summary>A gift that drifts in a loop and moves further than this has begun again, so it jumps there.</summary>
    private const float MaxGlide = 0.5f;

    /// <summary>While the next record is late a piece is extrapolated up to this factor, and then goes back to the last record's position.</summary>
    private const float MaxExtrapolation = 1.5f;

    private (Vector3 Position, Vector3 Angles)[] _currentChildTransforms = [];
    private bool _immediateSpawnFlag = true;
    private bool _drifts;
    private float _blendSeconds;
    private float _timeSinceRecord;
    private GiftObject[] _sentObjects = [];
    private int _sentStatuses;
    private bool _wasStill;

    /// <summary>Whether it is on the table, and viewers know that nothing of it moves or changes: two records said the same.</summary>
    public bool LiesStill => _wasStill && IsUnchangedSinceSent;

    /// <summary>How many of its objects a record contains.</summary>
    public int SentObjectCount => _sentObjects.Length;

    // Of some gifts only a piece falls, while the root stays in the air.
    private bool IsUnchangedSinceSent => _sentStatuses == SumStatuses() && Array.TrueForAll(_sentObjects, static piece => piece.IsAtSentPosition);

    /// <summary>Where its root is on the owner's device, in the scene.</summary>
    public Vector3? SentPosition =>
        SyncData
            .ChildObjectTransforms.Where(static pose => pose.Index == 0)
            .Select(pose => (Vector3?)Vector3.Transform(pose.Position, AvatarStage.LocalToWorld))
            .FirstOrDefault();

    /// <summary>A worn gift follows its wearer on every device, unless pieces have come off.</summary>
    public bool IsUnnecessarySendMotion => Status.IsEquipGift && !Array.Exists(_behaviours, static behaviour => behaviour is DetachFromParentGift);

    public int GetStatus(GiftAttribute attribute)
    {
        foreach (var behaviour in _behaviours)
            if (behaviour.Attribute == attribute)
                return behaviour.Status;
        return attribute == GiftAttribute.SpawnPosition ? SpawnPositionStatus : -1;
    }

    /// <summary>Notes what it has decided, so that it is the same gift when it is spawned again.</summary>
    public void KeepStatuses()
    {
        foreach (var behaviour in _behaviours)
            if (behaviour.Attribute is { } attribute)
                SyncData[attribute] = behaviour.Status;
    }

    /// <summary>Moves smoothly to where a record of the owner's gift says.</summary>
    /// <param name="divideNum">How many ticks the owner needs for other gifts before the next one.</param>
    public void SetCollabGiftMotionData(GiftMotion record, int divideNum)
    {
        SyncData.CopyFrom(record);
        for (var i = 0; i < _childObjects.Length; i++)
            if (_childObjects[i].SceneObject != null)
                _currentChildTransforms[i] = (_childObjects[i].SceneObject.LocalPosition, _childObjects[i].SceneObject.LocalAngles);
        // One tick longer than the owner takes from one record of this gift to the next.
        _blendSeconds = SarnetGiftSync.SyncIntervalMilliseconds * (2f + Math.Max(divideNum, 0)) / 1000;
        _timeSinceRecord = 0;
    }

    public void SnapToNextPose() => _immediateSpawnFlag = true;

    /// <summary>Call it when a record of the gift's current state is sent to viewers.</summary>
    public void MarkSent()
    {
        _wasStill = RestsOnTable && IsUnchangedSinceSent;
        _sentStatuses = SumStatuses();
        foreach (var piece in _sentObjects)
            piece.MarkSent();
    }

    private int SumStatuses()
    {
        var sum = 0;
        foreach (var behaviour in _behaviours)
            sum += behaviour.Status;
        return sum;
    }

    private void StartFollowing()
    {
        _currentChildTransforms = new (Vector3, Vector3)[_childObjects.Length];
        _drifts = Owner.Get<SimpleMoveGift>() != null;
        foreach (var (index, seed) in SyncData.ChildObjectParticleSystems)
            if (_childObjects.ElementAtOrDefault(index)?.ParticleSystem is { } particles)
            {
                var wasPlaying = particles.IsPlaying;
                particles.Stop(clear: true, children: false);
                particles.Seed = (int)seed;
                if (wasPlaying)
                    particles.Play(children: false);
            }
        // Begins at the record's position, not at the one where gifts appear: a viewer may have joined late.
        SetCollabGiftMotionData(SyncData, 0);
        Follow();
    }

    private void Follow()
    {
        // Before the pieces move: on a slow device a record comes with each frame, and they would never leave their place.
        _timeSinceRecord += App.Time.Delta;
        // Takes over only a shorter lifetime. That of the last record stays the same until the next one, while the gift ages.
        if (SyncData.LifeTime > 0 && LifeTime - SyncData.LifeTime > App.Time.Delta)
            LifeTime = SyncData.LifeTime;
        // Worn gifts and reveals may live for days, and no record says that the owner's has ended. They end when records stop coming.
        if (_timeSinceRecord > DeleteTimeNotReceivedSarnetGiftMotionData && (Status.IsEquipGift || Status.Gift.Id == GiftMotion.GachaResultGiftId))
            SetLifeTimeExpired();
        foreach (var behaviour in _behaviours)
            if (behaviour.Attribute is { } attribute)
                behaviour.SyncStatus(SyncData[attribute]);
        // Each device holds a card where its own camera sees it well.
        foreach (var pose in IsToBeRead ? [] : SyncData.ChildObjectTransforms)
            if (pose.Index < _childObjects.Length && _childObjects[pose.Index].SceneObject != null)
                Blend(_childObjects[pose.Index].SceneObject, ref _currentChildTransforms[pose.Index], pose);
        _immediateSpawnFlag = false;
    }

    private void Blend(SceneObject piece, ref (Vector3 Position, Vector3 Angles) start, GiftMotion.ChildObjectTransform goal)
    {
        if (_immediateSpawnFlag || (_drifts && Vector3.Distance(start.Position, goal.Position) > MaxGlide))
            start = (goal.Position, goal.RotationEuler);
        var t = _timeSinceRecord / _blendSeconds;
        if (t > MaxExtrapolation)
            t = Math.Max(2 * MaxExtrapolation - t, 1);
        var from = start.Angles;
        var to = goal.RotationEuler;
        var turn = new Vector3(Rotations.Difference(from.X, to.X), Rotations.Difference(from.Y, to.Y), Rotations.Difference(from.Z, to.Z));
        piece.LocalPosition = start.Position + (goal.Position - start.Position) * t;
        piece.LocalAngles = from + turn * Math.Min(t, 1);
    }
}
