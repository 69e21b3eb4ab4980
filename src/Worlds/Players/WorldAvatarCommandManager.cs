namespace Tesmira.Worlds;

/// <summary>One member's jumps, each with the time of their sync clock.</summary>
public sealed class WorldAvatarCommandManager(WorldMessageManagerBase messageManager, int jumpMessageType, int memberId)
{
    private readonly WorldMessageMemberPipe<int> _jumpPipe = messageManager.CreateIntPipe(WorldMessageSendType.All, jumpMessageType).Bind(memberId);

    public Observable<int> OnJump => _jumpPipe.OnReceiveMessage();

    public void Jump(int timestamp) => _jumpPipe.SendMessage(timestamp);
}
