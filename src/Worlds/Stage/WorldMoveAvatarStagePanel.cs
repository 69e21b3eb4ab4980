namespace Tesmira.Worlds;

/// <summary>A player who steps on it moves the live's stage here, and with it the viewers' gifts. Later members find it here too.</summary>
public sealed class WorldMoveAvatarStagePanel : WorldSyncMonoBehaviour
{
    /// <summary>Where the stage goes; null for the panel itself.</summary>
    [Authored]
    private readonly SceneObject? _stageAnchor;

    /// <summary>Shown while the stage is here.</summary>
    [Authored]
    private readonly SceneObject? _stageObject;

    [Authored]
    private readonly bool _onlyOwner;

    [Inject]
    private readonly WorldAvatarStageManager _avatarStageManager;

    private bool _wasHere;

    public override bool UsePersistentMessage => true;
    public override bool IsDirty => IsHere != _wasHere;

    protected override string SyncTypeTag => "wmasp";

    private SceneObject Anchor => _stageAnchor != null ? _stageAnchor : Owner;
    private bool IsHere => _avatarStageManager.Anchor == Anchor;

    public override void OnInitialized(byte[]? latestData) => SetData(latestData ?? []);

    public override byte[] GetData() => IsHere ? [1] : [];

    public override void SetData(byte[] data)
    {
        if (data.Length > 0 && !IsHere)
            _avatarStageManager.SetAvatarStage(Anchor, _stageObject);
    }

    public override void ClearIsDirty() => _wasHere = IsHere;

    protected override void OnCreate()
    {
        if (_stageObject != null)
            _stageObject.Active = false;
        base.OnCreate();
    }

    protected override void OnContact(in Contact contact)
    {
        if (WorldPlayer.Entering(contact) is not { } player || (_onlyOwner && !player.Is(ActiveTarget.Owner)))
            return;
        _avatarStageManager.SetAvatarStage(Anchor, _stageObject);
        Owner.Pulse();
    }
}
