using System.Collections.Concurrent;
using System.Net.WebSockets;

namespace Tesmira.LocalServers;

/// <summary>The websocket of a live's game. Each game of each live has a relay, until the live ends.</summary>
internal sealed class GameRelayRoutes(Lives lives, GameCatalogue games, Profiles profiles, TimeProvider clock) : IFeature
{
    private const int MaxQueuedFrames = 1000;
    private readonly ConcurrentDictionary<(int Live, int Game), GameRelay> _relays = [];

    public void Map(Routes routes)
    {
        routes.SignedIn.MapGet("play/{mediaId:int}/{gameId:int}", PlayAsync);
        profiles.BlockChanged += ApplyBlock;
    }

    /// <summary>Ends the match of the live's current game, so that the next start of that game finds no old match or phase.</summary>
    public void EndMatch(Live live) => _relays.GetValueOrDefault((live.Id, live.GameId))?.EndMatch();

    private void ApplyBlock(User owner, User other, bool isBlocked)
    {
        foreach (var live in lives.OnAir().Where(live => live.Owner == owner.Id))
            _relays.GetValueOrDefault((live.Id, live.GameId))?.SetBlocked(other.Id, isBlocked);
    }

    private async Task PlayAsync(int mediaId, int gameId, HttpContext context)
    {
        var end = lives.EndOf(mediaId);
        var socket = new LiveSocket(context, WebSocketMessageType.Text, MaxQueuedFrames, end);
        var live = lives.FindOnAir(mediaId, socket.User);
        var game = games.Find(gameId) ?? throw new RefusedException(ErrorCode.NotFound, "There is no such game.");

        var newRelay = new GameRelay(live.Owner, clock, game.IsWorld);
        var relay = _relays.GetOrAdd((mediaId, gameId), newRelay);
        if (relay == newRelay)
            end.Register(() => _relays.TryRemove((mediaId, gameId), out _));
        var peer = new GamePeer(socket.User.Id, socket.Send);
        relay.Join(peer);
        try
        {
            await socket.ServeAsync(frame => relay.Receive(peer, frame));
        }
        finally
        {
            relay.Leave(peer);
        }
    }
}
