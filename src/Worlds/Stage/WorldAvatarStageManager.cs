namespace Tesmira.Worlds;

/// <summary>Moves the live's stage, on which its gifts fall, through the world.</summary>
public sealed class WorldAvatarStageManager
{
    private AvatarStageController? _controller;
    private SceneObject? _stageObject;

    public void Setup(AvatarStageController? avatarStageController) => _controller = avatarStageController;

    /// <param name="stageObject">Shown while the stage is there.</param>
    public void SetAvatarStage(Vector3 position, Vector3 angles, SceneObject? stageObject)
    {
        if (_controller != null)
            _controller.SetTransform(position, angles);
        if (_stageObject != null)
            _stageObject.Active = false;
        _stageObject = stageObject;
        if (_stageObject != null)
            _stageObject.Active = true;
    }
}
