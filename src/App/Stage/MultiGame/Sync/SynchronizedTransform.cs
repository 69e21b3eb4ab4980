/*
 * Keeps one object in step across devices. The device of the user in PumloId samples the object at
 * a fixed frame interval and sends rounded targets; the others play these back as linear tweens.
 * Nothing starts until SetId has been called, and its ids both name the shared value and decide
 * which role a device takes. On a copy, Follow queues the targets, and MoveToNext and MoveTo then
 * call each other until the queue is empty.
 */
namespace Tesmira.Features;

public sealed record TransformValue(string FromPumloId, Vector3 Position, Vector3 EulerAngle);

/// <summary>One user moves this object; its copies on the other devices follow smoothly.</summary>
public class SynchronizedTransform : SynchronizedViewBase
{
    /// <summary>
    /// Compared with squared distances, so a change must exceed 0.1 in length to be sent.
    /// </summary>
    private const float MinSquaredMove = 0.01f;
    private const int DefaultFrameRate = 30;

    [Authored]
    private readonly bool _isSyncRotation = true;

    [Authored]
    private readonly int _validDigit = 5;

    [Authored]
    private readonly int _intervalFrame = 15;

    /// <summary>With this many targets waiting, a copy skips ahead.</summary>
    [Authored]
    private readonly int _queueMaxCount = 3;

    private readonly Queue<TransformValue> _targets = [];
    private TransformValue? _target;
    private Tween? _movement;
    /// <summary>
    /// Stays put between sends, so slow movement adds up until it passes the threshold.
    /// </summary>
    private (Vector3 Position, Vector3 Angles) _sent;
    private string _synchronizedId = "";

    [Authored]
    public bool IsSyncPosition { get; set; } = true;
    public string PumloId { get; private set; } = "";
    public string UniqueId { get; private set; } = "";

    /// <summary>How long a copy takes for one step, in seconds: as long as the controlling device takes to send the next.</summary>
    public float SyncDuration => (float)_intervalFrame / (App.Screen.TargetFrameRate >= 1 ? App.Screen.TargetFrameRate : DefaultFrameRate);

    /// <summary>
    /// With 2 digits, 1.234 becomes 123.4, then 123, then 1.23.
    /// </summary>
    public static Vector3 GetRoundedVector3(int digit, Vector3 target) => Vector3.Round(target * MathF.Pow(10, digit)) / MathF.Pow(10, digit);

    public void SetId(string pumloId, string uniqueId)
    {
        PumloId = pumloId;
        UniqueId = uniqueId;
        _synchronizedId = $"sync_transform_value_{pumloId}_{uniqueId}";
    }

    public string GetSynchronizedId() => _synchronizedId;

    public void SetPositionForce(Vector3 position)
    {
        // A waiting target or a running tween would pull the object away from the forced position.
        _targets.Clear();
        _movement?.Kill();
        // Makes the next check detect a movement, and send it.
        Owner.Position = position;
        _sent.Position = position + Vector3.UnitY;
    }

    protected override void OnStart() => SynchronizeAsync().Forget();

    private async Task SynchronizeAsync()
    {
        // The ids are read once after this wait, so a later SetId does not move the subscription
        // to another value.
        await App.Frame.Until(() => _synchronizedId != "", Lifetime);
        var value = new SynchronizedValue<TransformValue?>(_synchronizedId);
        if (SynchronizedValue.Instance.GetSelfPumloId() == PumloId)
            Observable.IntervalFrame(_intervalFrame).Where(_ => HasMoved()).Subscribe(_ => value.SetValue(Take())).AddTo(this);
        else
            value.GetReactivePropertySpecifiedByPumloId(PumloId).WhereNotNull().Subscribe(Follow).AddTo(this);
    }

    private bool HasMoved() =>
        (IsSyncPosition && Vector3.DistanceSquared(_sent.Position, Owner.Position) > MinSquaredMove)
        || (_isSyncRotation && Vector3.DistanceSquared(_sent.Angles, Owner.Angles) > MinSquaredMove);

    /// <summary>
    /// A part that is switched off is sent as zero, so the copies need the same switches or they
    /// would move to zero.
    /// </summary>
    private TransformValue Take()
    {
        _sent = (Owner.Position, Owner.Angles);
        return new(
            PumloId,
            IsSyncPosition ? GetRoundedVector3(_validDigit, _sent.Position) : default,
            _isSyncRotation ? GetRoundedVector3(_validDigit, _sent.Angles) : default
        );
    }

    private void Follow(TransformValue target)
    {
        _targets.Enqueue(target);
        // Without a current target the copy is idle and starts at once. With a maximum of 3, two
        // targets can wait behind a running step; a third cuts it short, and the oldest waiting
        // one begins.
        if (_target is null || _targets.Count >= _queueMaxCount)
            MoveToNext();
        else if (_movement is not { IsPlaying: true })
            MoveTo(_target);
    }

    private void MoveToNext()
    {
        _movement?.Kill();
        // On an empty queue this sets _target to null, which tells Follow that the copy is idle.
        if (_targets.TryDequeue(out _target))
            MoveTo(_target);
    }

    private void MoveTo(TransformValue target)
    {
        var movement = new Sequence();
        if (IsSyncPosition)
            movement.Join(Tween.To(() => Owner.Position, at => Owner.Position = at, target.Position, SyncDuration).With(Ease.Linear));
        if (_isSyncRotation)
            movement.Join(
                Tween.To(() => Owner.Rotation, turn => Owner.Rotation = turn, Rotations.FromAngles(target.EulerAngle), SyncDuration).With(Ease.Linear)
            );
        _movement = movement.BoundTo(this).Then(MoveToNext);
    }
}
