using System.Collections.Concurrent;
using System.Net.WebSockets;
using Google.Protobuf;
using Nobrin.Tesmira.Sarnet;

namespace Tesmira.LocalServers;

/// <summary>Passes on motion, frame by frame and unchanged: the owner's to all viewers, and each guest's to the others on stage.</summary>
internal sealed class StreamRoutes(Lives lives, Guests guests, Presence presence) : IFeature
{
    /// <summary>Two seconds of motion: programs send ten frames a second.</summary>
    private const int MaxQueuedFrames = 20;

    /// <summary>In bytes. The owner forwards the guests' tracks, and those of a full stage must fit into one frame.</summary>
    private const int MaxCollabFrameBytes = 64 << 10;

    // The open connections, each with the id of its live.
    private readonly ConcurrentDictionary<LiveSocket, int> _watchers = [];
    private readonly ConcurrentDictionary<LiveSocket, int> _members = [];

    public void Map(Routes routes)
    {
        routes.SignedIn.MapGet("stream/{mediaId:int}/publish", PublishAsync);
        routes.SignedIn.MapGet("stream/{mediaId:int}/view", ViewAsync);
        routes.SignedIn.MapGet("collab/{mediaId:int}", ShareStageAsync);
        guests.Left += (mediaId, user) =>
        {
            foreach (var (member, live) in _members)
                if (live == mediaId && member.User.Id == user)
                    member.HangUp();
        };
    }

    /// <summary>Whether a frame is a packet that holds nobody's motion but its sender's.</summary>
    internal static bool IsOwnMotion(byte[] frame, string sender)
    {
        if (frame.Length > MaxCollabFrameBytes)
            return false;
        try
        {
            if (!Packet.Parser.ParseFrom(frame).DataMap.TryGetValue("motion", out var bytes))
                return true;
            var motion = MotionData.Parser.ParseFrom(bytes);
            return motion.AvatarMotionTrackMap.Keys.Concat(motion.CameraTrack?.CameraMap.Keys ?? []).All(user => user == sender);
        }
        catch (InvalidProtocolBufferException)
        {
            return false;
        }
    }

    private static void Forward(byte[] frame, LiveSocket from, ConcurrentDictionary<LiveSocket, int> to, int mediaId)
    {
        foreach (var (socket, live) in to)
            if (live == mediaId && socket != from)
                socket.Send(frame);
    }

    private Task PublishAsync(int mediaId, HttpContext context)
    {
        var owner = MakeSocket(mediaId, context);
        if (lives.Find(mediaId)?.Owner != owner.User.Id)
            throw new RefusedException(ErrorCode.NoLive, "Only who gives the live can do this.");
        return presence.TrackAsync(mediaId, owner.User.Id, owner.ServeAsync(frame => Forward(frame, owner, _watchers, mediaId)));
    }

    private async Task ViewAsync(int mediaId, HttpContext context)
    {
        var watcher = MakeSocket(mediaId, context);
        lives.AddViewer(mediaId, watcher.User.Id);
        _watchers[watcher] = mediaId;
        try
        {
            await presence.TrackAsync(mediaId, watcher.User.Id, watcher.ServeAsync());
        }
        finally
        {
            _watchers.TryRemove(watcher, out _);
        }
    }

    private async Task ShareStageAsync(int mediaId, HttpContext context)
    {
        var member = MakeSocket(mediaId, context);
        var user = member.User.Id;
        // Registered before the check, so that a guest who is removed in between is disconnected too. A socket that is never opened sends nothing.
        _members[member] = mediaId;
        try
        {
            if (lives.Find(mediaId)?.Owner != user && guests.StateOf(mediaId, user) != GuestState.Joined)
                throw new RefusedException(ErrorCode.NoLive, "Only those on stage can do this.");
            await presence.TrackAsync(mediaId, user, member.ServeAsync(Receive));
        }
        finally
        {
            _members.TryRemove(member, out _);
        }

        void Receive(byte[] frame)
        {
            if (IsOwnMotion(frame, user))
                Forward(frame, member, _members, mediaId);
        }
    }

    private LiveSocket MakeSocket(int mediaId, HttpContext context) =>
        new(context, WebSocketMessageType.Binary, MaxQueuedFrames, lives.EndOf(mediaId));
}
