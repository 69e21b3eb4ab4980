namespace Tesmira.Worlds;

/// <summary>Sends and receives one member's jumps, each with a timestamp from their sync clock.</summary>
public sealed class WorldAvatarCommandManager(WorldMessageManagerBase messageManager, int jumpMessageType, int memberId)
{
    private readonly WorldMessageMemberPipe<int> _jumpPipe = messageManager.CreateIntPipe(WorldMessageSendType.All, jumpMessageType).Bind(memberId);

    public Observable<int> OnJump => _jumpPipe.OnReceiveMessage();

    public void Jump(int timestamp) => _jumpPipe.SendMessage(timestamp);
}
