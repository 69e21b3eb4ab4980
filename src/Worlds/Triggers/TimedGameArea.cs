namespace Tesmira.Worlds;

/// <summary>Around a game against time: as long as it runs, whoever is here has their hands full.</summary>
public sealed class TimedGameArea : Component, IKeepsUserBusy
{
    [Inject]
    private readonly WorldAvatarManager _avatars;

    [Authored]
    private readonly WorldBoolVariable _isRunning;

    [Authored]
    private readonly float _radius;

    public bool IsUserBusy =>
        _isRunning.Value && _avatars.FindMyAvatar() is { } mine && Vector3.Distance(mine.Root.Position, Owner.Position) < _radius;
}
