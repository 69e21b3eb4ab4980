namespace Tesmira.Worlds;

/// <summary>Moves the live's stage, on which its gifts fall, through the world.</summary>
public sealed class WorldAvatarStageManager
{
    private AvatarStageController? _controller;
    private SceneObject? _stageObject;

    /// <summary>The point to which a panel has moved the stage.</summary>
    public SceneObject? Anchor { get; private set; }

    public void Setup(AvatarStageController? avatarStageController) => _controller = avatarStageController;

    /// <param name="stageObject">Shown while the stage is at the anchor.</param>
    public void SetAvatarStage(SceneObject anchor, SceneObject? stageObject)
    {
        Anchor = anchor;
        if (_controller != null)
            _controller.SetTransform(anchor.Position, anchor.Angles);
        if (_stageObject != null)
            _stageObject.Active = false;
        _stageObject = stageObject;
        if (_stageObject != null)
            _stageObject.Active = true;
    }
}
