namespace Tesmira.Features;

/// <summary>Updates an avatar's source every frame with its owner's data from the motion stream.</summary>
public sealed class RemoteAvatarSource : Component
{
    [Authored]
    private readonly AvatarController _controller;

    [Inject]
    private readonly IScreenController _screenController;

    [Inject]
    private readonly ElasticMotionSyncService _elasticMotionSyncService;

    [Inject]
    private readonly SarnetAvatarSource.Factory _sarnetAvatarSourceFactory;

    private SarnetAvatarSource? _avatarSource;

    public SarnetAvatarSource AvatarSource => _avatarSource ??= _sarnetAvatarSourceFactory.Create();

    protected override void OnUpdate()
    {
        // In UI mode no avatar is on screen.
        if (string.IsNullOrEmpty(_controller.PumloId) || _screenController.IsUIMode)
            return;
        if (_elasticMotionSyncService.GetCurrentAvatarMotionTrackConsumer(_controller.PumloId) is { } consumer)
            AvatarSource.Update(consumer);
    }

    protected override void OnDestroy() => _avatarSource?.Dispose();
}
