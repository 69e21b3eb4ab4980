namespace Tesmira.Worlds;

/// <summary>Who steps on it brings the live's stage here, and with it the gifts that viewers send.</summary>
public sealed class WorldMoveAvatarStagePanel : Component
{
    /// <summary>Where the stage goes; without it, to the panel itself.</summary>
    [Authored]
    private readonly SceneObject? _stageAnchor;

    /// <summary>Shown while the stage is here.</summary>
    [Authored]
    private readonly SceneObject? _stageObject;

    [Authored]
    private readonly bool _onlyOwner;

    [Inject]
    private readonly WorldAvatarStageManager _avatarStageManager;

    protected override void OnCreate()
    {
        if (_stageObject != null)
            _stageObject.Active = false;
    }

    protected override void OnContact(in Contact contact)
    {
        if (WorldPlayer.Entering(contact) is not { } player || (_onlyOwner && !player.Is(ActiveTarget.Owner)))
            return;
        var anchor = _stageAnchor != null ? _stageAnchor : Owner;
        _avatarStageManager.SetAvatarStage(anchor.Position, anchor.Angles, _stageObject);
        Owner.Pulse();
    }
}
