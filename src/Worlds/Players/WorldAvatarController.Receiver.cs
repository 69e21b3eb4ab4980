namespace Tesmira.Worlds;

// Another member's avatar: physics moves it here too, and it is pulled towards the position that the member sends.
public sealed partial class WorldAvatarController
{
    /// <summary>After this long without data, the avatar is assumed to stand at its last position.</summary>
    private const float MaxExtrapolationSeconds = 3;

    /// <summary>A position error that lasts longer than this is corrected by a jump.</summary>
    private const float MaxDriftSeconds = 3;

    /// <summary>The fraction of the position error that each frame corrects.</summary>
    private const float Smoothing = 0.1f;
    private const float WarpFollowSeconds = 2;

    private readonly Queue<int> _jumps = [];
    private bool _isAvatarVisible;
    private double? _driftsSince;

    public void SetData(byte[] data)
    {
        var sent = Protobuf.WorldAvatarSyncData.Parser.ParseFrom(data);
        var version = _syncQueue.SyncVersion;
        _syncQueue.Enqueue(
            new(
                sent.Timestamp,
                sent.Position.ToVector(),
                sent.RotationEuler.ToRotation(),
                sent.Velocity.ToVector(),
                (WorldRidableMotionState)sent.MotionState,
                sent.WarpComponentIndex,
                sent.RidableItemIndex,
                sent.RidableItemSyncHint,
                sent.PositionVersion
            )
        );
        if (version != _syncQueue.SyncVersion)
            _jumps.Clear();
        Update();
    }

    private void UpdateReceiver(int now, SyncData first, SyncData? second)
    {
        _player.WarpComponentIndex = first.WarpComponentIndex;
        if (_warpController != null && _player.Member?.Role == WorldMatchMemberRole.Owner)
            FollowOwnerArea(_warpController, first.WarpComponentIndex);
        if (!_isAvatarVisible)
        {
            _root.Position = first.Position;
            _root.Rotation = first.Rotation;
            _velocity = first.Velocity;
            _isAvatarVisible = true;
            _root.Active = true;
            ChooseAnimation();
            return;
        }
        WorldAvatarRidableController.SyncRidableMotion(second ?? first);
        var isWarped = second is not null && second.PositionVersion != first.PositionVersion;
        var (position, rotation, velocity) = isWarped ? (second!.Position, second.Rotation, second.Velocity) : Estimate(now, first, second);
        _root.Rotation = rotation;
        _velocity = velocity;
        CorrectPosition(position, isWarped);
        ChooseAnimation();
        if (_jumps.TryPeek(out var jumpTime) && jumpTime <= now)
        {
            _jumps.Dequeue();
            Jump();
        }
    }

    /// <summary>Users without an avatar of their own see the area that the owner is in.</summary>
    private void FollowOwnerArea(WorldWarpController warps, int area)
    {
        if (!warps.HasArea(area))
            return;
        warps.OwnerEnableAreaIndex = area;
        if (warps.IsMyAvatarCreate || area == warps.CurrentEnableAreaIndex)
            return;
        if (!_isAvatarVisible)
        {
            warps.SetEnableArea(area);
            return;
        }
        warps.CurrentEnableAreaIndex = area;
        warps.WarpAsync(area, WarpFollowSeconds, warps.Lifetime, isForWatching: true).Forget();
    }

    private (Vector3 Position, Quaternion Rotation, Vector2 Velocity) Estimate(int now, SyncData first, SyncData? second)
    {
        var seconds = (now - first.Timestamp) / 1000f;
        if (second is null || second.Timestamp <= first.Timestamp)
        {
            var last = seconds < MaxExtrapolationSeconds ? first.Velocity : Vector2.Zero;
            return (first.Position + new Vector3(last.X, 0, last.Y) * seconds, first.Rotation, last);
        }
        var span = (second.Timestamp - first.Timestamp) / 1000f;
        var ratio = seconds / span;
        var velocity = second.Velocity;
        if (velocity.LengthSquared() < Stopped)
        {
            ratio = Math.Clamp(ratio, 0, 1);
            // Whoever stood at the first position, too, doesn't walk to the second: a floor that turns has carried them there.
            var isStanding = ratio >= 0.99f || first.Velocity.LengthSquared() < Stopped;
            // The avatar stops at the second position, so it covers the remaining distance in the remaining time.
            var toTarget = second.Position - _root.Position;
            velocity = isStanding ? Vector2.Zero : new Vector2(toTarget.X, toTarget.Z) / (span * (1 - ratio));
        }
        return (
            Vector3.Lerp(first.Position, second.Position, ratio),
            Quaternion.Lerp(first.Rotation, second.Rotation, Math.Clamp(ratio, 0, 1)),
            velocity
        );
    }

    /// <summary>The height is left to the physics, unless it is far off.</summary>
    private void CorrectPosition(Vector3 target, bool isWarped)
    {
        var error = target - _root.Position;
        var vertical = MathF.Abs(error.Y);
        var along = error with { Y = 0 };

        // Along the ground, half a metre is an error, and two metres are too much to correct gradually.
        var drifts = vertical > 1 || along.LengthSquared() > 0.25f;
        var isLong = App.Time.Real - _driftsSince > MaxDriftSeconds;
        if (drifts)
            _driftsSince ??= App.Time.Real;
        else if (isLong)
            _driftsSince = null;
        if (isWarped || vertical > 5 || along.LengthSquared() > 4 || (drifts && isLong))
        {
            _root.Position = target;
            _driftsSince = null;
            _player.Rigidbody.Velocity = _player.Rigidbody.Velocity with { Y = 0 };
        }
        else if (_warpController == null || !_warpController.IsWarping)
            _root.Position += along * Smoothing;
    }

    /// <param name="Velocity">Along the world's X and Z.</param>
    public sealed record SyncData(
        int Timestamp,
        Vector3 Position,
        Quaternion Rotation,
        Vector2 Velocity,
        WorldRidableMotionState MotionState,
        int WarpComponentIndex,
        int RidableItemIndex,
        string RidableItemSyncHint,
        int PositionVersion
    ) : IWorldSyncQueueData;
}
