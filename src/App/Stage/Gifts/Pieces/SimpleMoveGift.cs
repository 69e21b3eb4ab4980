/*
 * Moves and turns its owner a little in each fixed step, by speeds authored per spawn slot. SetUp
 * picks the slot's entry and remembers the starting pose; OnFixed adds to the pose until the
 * entry's time has passed. A looping entry then returns to that start, another one stays where it
 * ended.
 */
namespace Tesmira.Features;

/// <summary>Lets a gift drift and spin, in a way of its own for each spawn slot.</summary>
public sealed class SimpleMoveGift : GiftBehaviour
{
    [Authored]
    private readonly List<SimpleMoveGiftObject> _moves = [];

    private SimpleMoveGiftObject? _move;
    private (Vector3 Position, Quaternion Rotation) _start;
    private float _lifetime;

    protected override bool SetUp()
    {
        // Null for viewers and for a slot without an entry; OnFixed then leaves the pose alone.
        _move = Gift.IsViewer ? null : _moves.ElementAtOrDefault(Gift.SpawnPositionStatus);
        _start = (Owner.LocalPosition, Owner.LocalRotation);
        return true;
    }

    protected override void OnFixed()
    {
        if (_move is null || _lifetime > _move.Time)
            return;
        Owner.LocalPosition += Gift.ToStage(_move.ShiftMoveValue) * App.Time.Delta;
        Owner.LocalRotation *= Rotations.FromAngles(GiftController.InverseAvatarStageVector(_move.ShiftRotValue) * App.Time.Delta);
        _lifetime += App.Time.Delta;
        // Without this reset the check above would stop a loop, too.
        if (_move.IsLoop && _lifetime > _move.Time)
        {
            Owner.LocalPosition = _start.Position;
            Owner.LocalRotation = _start.Rotation;
            _lifetime = 0;
        }
    }

    /// <summary>Metres and degrees a second, as seen from the camera.</summary>
    public sealed class SimpleMoveGiftObject
    {
        [Authored]
        public Vector3 ShiftMoveValue { get; set; }

        [Authored]
        public Vector3 ShiftRotValue { get; set; }

        [Authored]
        public int Time { get; set; }

        [Authored]
        public bool IsLoop { get; set; }
    }
}
