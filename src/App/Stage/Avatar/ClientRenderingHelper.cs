/*
 * Each change of the media owner empties the avatar's place and, on a viewer's device, loads the
 * new owner's avatar with the remote source attached.
 */
namespace Tesmira.Features;

/// <summary>Puts the one who is on air on the stage of those who watch.</summary>
public sealed class ClientRenderingHelper : Component
{
    [Authored]
    private readonly AvatarModerator _moderator;

    [Authored]
    private readonly RemoteAvatarSource _source;

    [Inject]
    private readonly LiveService _liveService;

    [Inject]
    private readonly SarnetMotionSyncService _sarnetMotionSyncService;

    protected override void OnStart() => _liveService.MediaOwnerPumloId.Subscribe(UpdateViewer).AddTo(this);

    private void UpdateViewer(string? mediaOwnerPumloId)
    {
        _moderator.Release();
        _source.AvatarSource.ResetParameter();
        if (mediaOwnerPumloId is null || !_sarnetMotionSyncService.IsViewer)
            return;
        // Attached before the load, because StartMoving takes rotation and face from the source
        // while the character is built.
        _moderator.SetSource(_source.AvatarSource);
        _moderator.ReloadAvatarDirect(mediaOwnerPumloId);
    }
}
