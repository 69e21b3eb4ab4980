using Nobrin.Tesmira.Sarnet;

namespace Tesmira.Features;

/// <summary>
/// The socket on which the users who share a stage send each other their motion. A live's owner forwards the guests' motion to the viewers.
/// </summary>
public sealed class CollabSyncService(
    WebSocketService webSocketService,
    SarnetMotionSyncService stream,
    INativeInterfaceOutput nativeInterfaceOutput,
    AppDataHolder appDataHolder
) : SarnetSyncService(webSocketService, useCameraMap: true)
{
    private readonly ReactiveProperty<bool> _guestMode = new();
    private readonly ReactiveProperty<bool> _collabActive = new();
    private bool _shouldRelayToSarnetServer;

    /// <summary>Whether the user is a guest on somebody else's stage.</summary>
    public ReadOnlyReactiveProperty<bool> GuestMode => _guestMode;
    public ReadOnlyReactiveProperty<bool> CollabActive => _collabActive;
    public override int AudioPlayerBufferMilliseconds => stream.AudioPlayerBufferMilliseconds;

    /// <summary>Does nothing while a collab is running.</summary>
    public void StartSync(string url, bool guestMode, bool shouldRelayToSarnetServer)
    {
        if (_collabActive.Value)
            return;
        _guestMode.Value = guestMode;
        _shouldRelayToSarnetServer = shouldRelayToSarnetServer;
        _collabActive.Value = true;
        Connect(url, WebSocketService.CustomHeaderType.Collab, StartSendData());
        nativeInterfaceOutput.SendEvent(NativeEventOutput.MakeCollabHostActivateEvent(url));
    }

    public void Stop()
    {
        if (!_collabActive.Value)
            return;
        _collabActive.Value = false;
        _guestMode.Value = false;
        Disconnect();
        nativeInterfaceOutput.SendEvent(NativeEventOutput.MakeCollabHostDeactivateEvent());
    }

    protected override void Send(MotionData motionData)
    {
        // These two tracks are only sent in the motion stream.
        motionData.GiftTrack = null;
        motionData.AdditionalTrack = null;
        SendPacket(SarnetUtil.CreateSendData(motionData));
    }

    protected override void TreatMotionData(MotionData motionData)
    {
        if (!_shouldRelayToSarnetServer)
            return;
        var (guest, track) = motionData.AvatarMotionTrackMap.FirstOrDefault(entry => entry.Key != appDataHolder.PumloId);
        stream.MotionDataBuilder.GetOrCreateAvatarMotionTrackBuilder(guest)?.EnqueueAvatarMotionTrack(track);
    }
}
