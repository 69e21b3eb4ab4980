/*
 * Lets a user steer their own avatar and camera by comment. The constructor registers the object
 * with the command service, and Dispose ends that. Evaluate chooses an action by the words, then
 * runs it on the avatar's root object.
 */
namespace Tesmira.Worlds;

/// <summary>"/world camera fix", "/world camera reset" and "/world respawn", for the avatar of the user who writes it.</summary>
public sealed class WorldCommentCommand : ICommentCommand, IDisposable
{
    private readonly WorldCameraManager _cameraManager;
    private readonly WorldAvatarManager _avatarManager;
    private readonly WorldSpawnManager _spawnManager;
    private readonly IDisposable _registration;

    public WorldCommentCommand(
        CommentCommandService commands,
        WorldCameraManager cameraManager,
        WorldAvatarManager avatarManager,
        WorldSpawnManager spawnManager
    )
    {
        _cameraManager = cameraManager;
        _avatarManager = avatarManager;
        _spawnManager = spawnManager;
        // Comes last, so that the managers are set before the service can call Evaluate.
        _registration = commands.Register(this);
    }

    public IReadOnlyList<string> AcceptCommandNames => ["/world"];

    public bool Evaluate(string[] args, bool isViewer)
    {
        // The patterns fix the number of words and their case: "/world camera" and "/world
        // Respawn" both give null. The first word isn't compared here.
        Action<SceneObject>? command = args switch
        {
            [_, "camera", "fix"] => avatar => _cameraManager.SetLookAtPositionOrigin(avatar.Up, avatar.Position),
            [_, "camera", "reset"] => ResetCamera,
            [_, "respawn"] => _ => _spawnManager.RequestInitialSpawn(),
            _ => null,
        };
        // Without an avatar, a known command does nothing, respawn included, yet still counts as
        // recognised.
        if (command is not null && _avatarManager.FindMyAvatar() is { } mine)
            command(mine.Root);
        return command is not null;
    }

    public void Dispose() => _registration.Dispose();

    private void ResetCamera(SceneObject avatar)
    {
        _cameraManager.ResetParameter();
        _cameraManager.UpdateCameraAngleYByAvatar(avatar);
    }
}
