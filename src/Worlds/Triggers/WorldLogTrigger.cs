/*
 * Sends one event each time the main player's presence in the area flips. The base class decides
 * when that happens; the code here gathers the ids, the viewer count and the role, and picks the
 * enter or the exit event.
 */
namespace Tesmira.Worlds;

/// <summary>Tells the host's analytics when the main player enters and leaves.</summary>
public sealed class WorldLogTrigger : WorldMainPlayerArea
{
    [Authored]
    private readonly string _id = "";

    [Inject]
    private readonly INativeInterfaceOutput _nativeInterfaceOutput;

    [Inject]
    private readonly IWorldLiveService _liveService;

    [Inject]
    private readonly WorldGameContextHolder _contextHolder;

    protected override void OnPresenceChanged(bool isPresent, WorldPlayer mainPlayer)
    {
        // Everything is read when the event occurs, so the enter and exit events of one visit can
        // differ in viewers and role. The role is null while there is no own member.
        var gameId = _contextHolder.GameContext.LiveGame.GameId;
        var mediaId = _liveService.MediaId;
        var viewers = _liveService.ViewCount.CurrentValue;
        var role = MatchManager.Me?.Role;
        _nativeInterfaceOutput.SendEvent(
            isPresent
                ? NativeEventWorldEventLog.MakeWorldEventEnter(gameId, mediaId, _id, viewers, role)
                : NativeEventWorldEventLog.MakeWorldEventExit(gameId, mediaId, _id, viewers, role)
        );
    }
}
