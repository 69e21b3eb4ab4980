namespace Tesmira.Worlds;

/// <summary>Something that plays by itself on every device. Its owner tells its time now and then, and the others correct what is clearly off.</summary>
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

/// <summary>The first layer of the animator beside it.</summary>
public sealed class WorldSimpleAnimatorSync : WorldPlaybackSync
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

    public override bool IsDirty => base.IsDirty || _animator.State().Path != _sentState;

    protected override string SyncTypeTag => "wsas";

    public override void OnInitialized(byte[]? latestData)
    {
        _animator = Owner.Require<Animator>();
        SetWaiting(!IsSender && _initMode != InitMode.None);
    }

    public override byte[] GetData() =>
        new Protobuf.WorldSimpleAnimatorSyncData
        {
            FullPathHash = _animator.State().Path.Value,
            NormalizedTime = _animator.State().NormalizedTime,
        }.ToByteArray();

    public override void SetData(byte[] data)
    {
        var sent = Protobuf.WorldSimpleAnimatorSyncData.Parser.ParseFrom(data);
        var own = _animator.State();
        var time = WorldWire.Checked(sent.NormalizedTime);
        if (!_isWaiting && sent.FullPathHash == own.Path.Value && MathF.Abs(own.Length * (time - own.NormalizedTime)) <= SyncThreshold)
            return;
        SetWaiting(false);
        _animator.Play(new NameHash(sent.FullPathHash), 0, time);
    }

    public override void ClearIsDirty()
    {
        base.ClearIsDirty();
        _sentState = _animator.State().Path;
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

/// <summary>The first clip of the clip player beside it.</summary>
public sealed class WorldSimpleAnimationSync : WorldPlaybackSync
{
    private ClipPlayer Player => Owner.Require<ClipPlayer>();

    protected override string SyncTypeTag => "wsani";

    public override byte[] GetData() => BitConverter.GetBytes((float)Player.NormalizedTime);

    public override void SetData(byte[] data)
    {
        if (
            data.Length == sizeof(float)
            && WorldWire.Checked(BitConverter.ToSingle(data)) is var time
            && Math.Abs(time - Player.NormalizedTime) * Player.Clips[0].Length >= SyncThreshold
        )
            Player.NormalizedTime = time;
    }
}

/// <summary>The timeline player beside it.</summary>
public sealed class WorldSimpleTimeLineSync : WorldPlaybackSync
{
    private TimelinePlayer Player => Owner.Require<TimelinePlayer>();

    protected override string SyncTypeTag => "wstls";

    public override void OnInitialized(byte[]? latestData)
    {
        if (!IsSender && Player.PlayOnEnable)
            Player.Stop();
    }

    public override byte[] GetData() => [(byte)(Player.IsPlaying ? 1 : 0), .. BitConverter.GetBytes(Player.Time)];

    public override void SetData(byte[] data)
    {
        if (data.Length != 1 + sizeof(double))
            return;
        var player = Player;
        var isPlaying = data[0] == 1;
        var time = WorldWire.Checked((float)BitConverter.ToDouble(data, 1));
        if (Math.Abs(time - player.Time) > SyncThreshold)
            player.Time = time;
        if (isPlaying && !player.IsPlaying)
            player.Play();
        else if (!isPlaying && player.IsPlaying)
        {
            player.Apply();
            player.Stop();
        }
    }
}
