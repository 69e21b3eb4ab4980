namespace Tesmira.Worlds;

/// <summary>Something that plays by itself on every device. Its owner sends its time regularly, and the others correct clear deviations.</summary>
public abstract class WorldPlaybackSync : WorldSyncMonoBehaviour
{
    protected const float SyncThreshold = 0.3f;

    private const float ResendInterval = 3;

    private float _elapsed;

    public override bool IsDirty => _elapsed >= ResendInterval;

    public override void SyncUpdate() => _elapsed += App.Time.Delta;

    public override void ClearIsDirty() => _elapsed = 0;

    protected void SendSoon() => _elapsed = ResendInterval;
}

/// <summary>
/// An animation or timeline. It stops while its object is inactive, for example in an area where this user isn't. But it goes on for the others,
/// so its time is counted meanwhile: the owner still sends the right one, and it is correct when the object is active again.
/// </summary>
public abstract class WorldMovementSync : WorldPlaybackSync
{
    private Movement _last;
    private bool _wasInactive;

    /// <summary>The movement as it is for users whose object is active.</summary>
    protected Movement Now => Owner.ActiveInScene && !_wasInactive ? Shown : _last;

    /// <summary>The movement as this device shows it.</summary>
    protected abstract Movement Shown { get; set; }

    /// <summary>The seconds in one unit of <see cref="Movement.Time"/>.</summary>
    protected abstract float Unit { get; }

    public override void SyncUpdate()
    {
        base.SyncUpdate();
        if (!Owner.ActiveInScene)
            _last = Advance(_last, App.Time.Delta / Unit);
        else if (_wasInactive)
            Shown = _last;
        else
            _last = Shown;
        _wasInactive = !Owner.ActiveInScene;
    }

    protected virtual Movement Advance(Movement movement, double time) => movement with { Time = movement.Time + time };

    protected void Follow(Movement received)
    {
        _last = received;
        if (Owner.ActiveInScene && (received with { Time = Shown.Time } != Shown || Math.Abs(received.Time - Shown.Time) * Unit > SyncThreshold))
            Shown = received;
    }

    /// <param name="State">The animator's state, where there are several.</param>
    protected readonly record struct Movement(double Time, bool IsPlaying = true, NameHash State = default);
}

/// <summary>Synchronises the first layer of the animator on the same object.</summary>
public sealed class WorldSimpleAnimatorSync : WorldMovementSync
{
    /// <summary>How a receiver waits for its first data.</summary>
    [Authored]
    private readonly InitMode _initMode;

    private Animator _animator = null!;
    private NameHash _sentState;
    private bool _isWaiting;

    public enum InitMode
    {
        None,
        Inactive,
        StopAnim,
    }

    public override bool IsDirty => base.IsDirty || Now.State != _sentState;

    protected override string SyncTypeTag => "wsas";

    protected override Movement Shown
    {
        get => new(_animator.State().NormalizedTime, State: _animator.State().Path);
        set => _animator.Play(value.State, 0, (float)value.Time);
    }

    protected override float Unit => _animator.State().Length;

    public override void OnInitialized(byte[]? latestData)
    {
        _animator = Owner.Require<Animator>();
        SetWaiting(!IsSender && _initMode != InitMode.None);
    }

    public override byte[] GetData() =>
        new Protobuf.WorldSimpleAnimatorSyncData { FullPathHash = Now.State.Value, NormalizedTime = (float)Now.Time }.ToByteArray();

    public override void SetData(byte[] data)
    {
        var sent = Protobuf.WorldSimpleAnimatorSyncData.Parser.ParseFrom(data);
        var received = new Movement(WorldWire.Checked(sent.NormalizedTime), State: new(sent.FullPathHash));
        if (_isWaiting)
        {
            SetWaiting(false);
            Shown = received;
        }
        Follow(received);
    }

    public override void ClearIsDirty()
    {
        base.ClearIsDirty();
        _sentState = Now.State;
    }

    private void SetWaiting(bool isWaiting)
    {
        if (_isWaiting == isWaiting)
            return;
        _isWaiting = isWaiting;
        if (_initMode == InitMode.StopAnim)
            _animator.Speed = isWaiting ? 0 : 1;
        else
            Owner.Active = !isWaiting;
    }
}

/// <summary>Synchronises the first clip of the clip player on the same object.</summary>
public sealed class WorldSimpleAnimationSync : WorldMovementSync
{
    private ClipPlayer _player = null!;

    protected override string SyncTypeTag => "wsani";

    protected override Movement Shown
    {
        get => new(_player.NormalizedTime);
        set => _player.NormalizedTime = value.Time;
    }

    protected override float Unit => _player.Clips[0].Length;

    public override void OnInitialized(byte[]? latestData) => _player = Owner.Require<ClipPlayer>();

    public override byte[] GetData() => BitConverter.GetBytes((float)Now.Time);

    public override void SetData(byte[] data)
    {
        if (data.Length == sizeof(float))
            Follow(new(WorldWire.Checked(BitConverter.ToSingle(data))));
    }
}

/// <summary>Synchronises the timeline player on the same object.</summary>
public sealed class WorldSimpleTimeLineSync : WorldMovementSync
{
    private TimelinePlayer _player = null!;

    protected override string SyncTypeTag => "wstls";

    protected override Movement Shown
    {
        get => new(_player.Time, _player.IsPlaying);
        set
        {
            _player.Time = value.Time;
            if (value.IsPlaying)
                _player.Play();
            else if (_player.IsPlaying)
                _player.Stop();
        }
    }

    protected override float Unit => 1;

    public override void OnInitialized(byte[]? latestData)
    {
        _player = Owner.Require<TimelinePlayer>();
        if (!IsSender && _player.PlayOnEnable)
            _player.Stop();
        // Loops start by the clock, alike on all devices: the owner may send its time much later, and a ride would jump with its riders.
        if (_player.Timeline!.Loop)
            _player.Time = (ObservableSystem.DefaultTimeProvider.GetUtcNow() - DateTimeOffset.UnixEpoch).TotalSeconds % _player.Timeline.Length;
    }

    public override byte[] GetData() => [(byte)(Now.IsPlaying ? 1 : 0), .. BitConverter.GetBytes(Now.Time)];

    public override void SetData(byte[] data)
    {
        if (data.Length == 1 + sizeof(double))
            Follow(new(WorldWire.Checked((float)BitConverter.ToDouble(data, 1)), data[0] == 1));
    }

    protected override Movement Advance(Movement movement, double time)
    {
        if (!movement.IsPlaying)
            return movement;
        var length = _player.Timeline!.Length;
        var end = movement.Time + time;
        if (end < length)
            return new(end);
        return _player.Timeline.Loop ? new(end % length) : new(length, IsPlaying: false);
    }
}
