namespace Tesmira.Worlds;

/// <summary>Which media screen plays: the owner's choice is shared, that of a guest or visitor stays on their device. A world has one.</summary>
public sealed class WorldScreenStatus : WorldSyncMonoBehaviour
{
    private readonly Dunmere.ScreenManagerStatus _localStatus = new();
    private readonly Dunmere.ScreenManagerStatus _ownerStatus = new();

    [Inject]
    private readonly WorldScreenManager _manager;

    private bool _isDirty;

    public override bool IsDirty => _isDirty;
    protected override string SyncTypeTag => SyncInstanceTag;

    private Dunmere.ScreenManagerStatus Status => _manager.IsCollabUser || _manager.IsVisitor ? _localStatus : _ownerStatus;

    public int GetActiveScreenId() => Status.ActiveScreenId;

    public int GetLatestMainScreenId() => Status.LatestMainScreenId;

    public void SetStatus(int screenId, bool isMainScreen)
    {
        if (_manager.IsNormalViewer)
            return;
        var status = Status;
        var latestMainScreenId = isMainScreen ? screenId : status.LatestMainScreenId;
        _isDirty |= _manager.IsOwner && (screenId != status.ActiveScreenId || latestMainScreenId != status.LatestMainScreenId);
        status.ActiveScreenId = screenId;
        status.LatestMainScreenId = latestMainScreenId;
    }

    public override byte[] GetData() => _ownerStatus.ToByteArray();

    public override void SetData(byte[] data)
    {
        var before = _ownerStatus.ActiveScreenId;
        // Merging keeps the old values: an owner who has rejoined sends none until they choose a screen again.
        _ownerStatus.MergeFrom(data);
        if (_ownerStatus.ActiveScreenId != before && _manager.IsNormalViewer)
            _manager.SwitchPlay(_ownerStatus.ActiveScreenId, true);
    }

    public override void ClearIsDirty() => _isDirty = false;

    protected override void OnCreate()
    {
        base.OnCreate();
        _manager.Register(this);
    }
}

/// <summary>The zone of a media screen: it plays while the user's avatar is inside.</summary>
public sealed class WorldScreenTrigger : WorldTriggerItemBase
{
    [Authored]
    private readonly WorldScreenPlayer _targetScreen;

    [Inject]
    private readonly WorldScreenManager _manager;

    protected override void OnTriggerEntered(WorldPlayer player)
    {
        if (player.IsMyAvatar)
            _manager.OnMyAvatarEnterScreenTrigger(_targetScreen);
    }

    protected override void OnTriggerExited(WorldPlayer player)
    {
        if (player.IsMyAvatar)
            _manager.OnMyAvatarExitScreenTrigger(_targetScreen);
    }
}
