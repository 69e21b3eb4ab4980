using System.Buffers.Binary;
using System.Net.WebSockets;

namespace Tesmira.LocalServers;

/// <summary>
/// Relays the voices of a live or a talk, and stores none. A frame is one Opus packet; listeners receive it after the speaker's number, in four
/// little-endian bytes.
/// </summary>
internal sealed class VoiceRoutes(Lives lives, Guests guests, Talks talks, Relay relay) : IFeature
{
    /// <summary>In bytes. Opus makes no larger frames.</summary>
    private const int MaxPacketBytes = 1275;

    /// <summary>Room for some frames of everybody on a full stage.</summary>
    private const int MaxQueuedFrames = 200;

    public void Map(Routes routes)
    {
        routes.SignedIn.MapGet("voice/live/{mediaId:int}", ServeLiveAsync);
        routes.SignedIn.MapGet(
            "voice/talk/{id}",
            (string id, HttpContext context) =>
                talks.TrackAsync(id, Gateway.CurrentUser(context), left => ServeAsync($"talk/{id}", context, () => true, left))
        );
    }

    /// <summary>Everybody may listen; only those on stage are heard.</summary>
    private Task ServeLiveAsync(int mediaId, HttpContext context)
    {
        var user = Gateway.CurrentUser(context).Id;
        if (lives.Find(mediaId) is not { } live || lives.IsHidden(live, user))
            throw new RefusedException(ErrorCode.NoLive, "There is no such live.");
        return ServeAsync(
            $"live/{mediaId}",
            context,
            () => live.Owner == user || guests.StateOf(mediaId, user) == GuestState.Joined,
            lives.EndOf(mediaId)
        );
    }

    private Task ServeAsync(string room, HttpContext context, Func<bool> maySpeak, CancellationToken end)
    {
        var socket = new LiveSocket(context, WebSocketMessageType.Binary, MaxQueuedFrames, end);
        var speaker = new byte[sizeof(int)];
        BinaryPrimitives.WriteInt32LittleEndian(speaker, socket.User.Number);
        return relay.ServeAsync(
            $"voice/{room}",
            socket,
            packet => packet.Length is > 0 and <= MaxPacketBytes && maySpeak() ? [.. speaker, .. packet] : null
        );
    }
}
