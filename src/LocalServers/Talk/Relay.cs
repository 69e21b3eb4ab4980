using System.Collections.Concurrent;

namespace Tesmira.LocalServers;

/// <summary>Passes frames on among the sockets of a room, never back to the user who sent them.</summary>
internal sealed class Relay
{
    private readonly ConcurrentDictionary<LiveSocket, string> _rooms = [];

    /// <param name="transform">Returns what the others receive for a frame, or null to drop it.</param>
    public async Task ServeAsync(string room, LiveSocket socket, Func<byte[], byte[]?> transform)
    {
        _rooms[socket] = room;
        try
        {
            await socket.ServeAsync(Receive);
        }
        finally
        {
            _rooms.TryRemove(socket, out _);
        }

        void Receive(byte[] frame)
        {
            if (transform(frame) is not { } passed)
                return;
            foreach (var (other, otherRoom) in _rooms)
                if (otherRoom == room && other.User.Id != socket.User.Id)
                    other.Send(passed);
        }
    }
}
