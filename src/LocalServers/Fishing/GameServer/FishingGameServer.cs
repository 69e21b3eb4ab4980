/*
 * Hands each accepted socket to its own PlayerConnection, and beside them runs the clock that
 * advances the matches. Both work on the same MatchRooms, whose rooms take a lock for each use.
 */
using System.Net.Sockets;

namespace Tesmira.LocalServers;

/// <summary>The server that all fishing matches are played on.</summary>
internal sealed class FishingGameServer(MatchRooms rooms, Matchmaker matchmaker, Maintenances maintenances, FaultInjection faults) : SocketServer
{
    private static readonly TimeSpan TickTime = TimeSpan.FromMilliseconds(100);

    protected override Task ServeAsync(Socket socket, CancellationToken stopping) =>
        new PlayerConnection(socket, rooms, matchmaker, maintenances, faults).ServeAsync(stopping);

    protected override async Task WorkAsync(CancellationToken stopping)
    {
        // Ticks don't overlap, and those missed during a slow one are merged, not queued.
        using var timer = new PeriodicTimer(TickTime);
        while (await timer.WaitForNextTickAsync(stopping))
            rooms.Tick(Report);
    }
}
