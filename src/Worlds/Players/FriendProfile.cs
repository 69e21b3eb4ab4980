namespace Tesmira.Worlds;

/// <summary>Opens the profile of somebody in the world, as their name in the chat does.</summary>
public sealed class FriendProfile(
    ChatService chatService,
    WorldUsernameManager usernames,
    IScreenService screenService,
    INativeInterfaceOutput nativeInterfaceOutput
)
{
    public async Task OpenAsync(string pumloId, CancellationToken cancel)
    {
        var name = await usernames.GetUsernameAsync(pumloId, cancel);
        nativeInterfaceOutput.SendEvent(
            NativeEventOutput.MakeViewerProfileOpenEvent(
                pumloId,
                screenService.CurrentScreenName,
                chatService.MediaId,
                name,
                chatService.IsBannedPumloId(pumloId),
                commentId: ""
            )
        );
    }
}
