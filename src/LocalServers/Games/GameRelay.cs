using System.Text.Json;
using System.Text.Json.Nodes;

namespace Tesmira.LocalServers;

/// <summary>A device that is connected to a game. A user may have several.</summary>
/// <param name="send">Sends a frame of JSON to the device. All devices get the same array, so it must not be changed.</param>
internal sealed class GamePeer(string user, Action<byte[]> send)
{
    public string User => user;

    /// <summary>Whom the live's owner has blocked only watches.</summary>
    public bool IsBlocked { get; set; }

    public void Send(byte[] frame) => send(frame);
}

/// <summary>
/// The rules of one game in one live, without sockets: it keeps the match and the last phase, and passes game messages on with their
/// true sender. Only the live's owner makes, changes or ends the match, and sends phases.
/// </summary>
internal sealed class GameRelay(string owner, TimeProvider clock, bool isWorld = false)
{
    private readonly Lock _lock = new();
    private readonly List<GamePeer> _peers = [];
    private readonly WorldSenderCheck? _world = isWorld ? new(owner) : null;
    private Match? _match;
    private byte[]? _lastPhase;

    public void Join(GamePeer peer)
    {
        lock (_lock)
        {
            _peers.Add(peer);
            var role =
                _match is null ? ""
                : peer.User == owner ? "owner"
                : _match.Members.Contains(peer.User) ? "member"
                : "viewer";
            peer.Send(Frame("systemConnectionResult", new { connectionResult = new { code = 0, role } }));
            if (role is "viewer")
                peer.Send(Update("match"));
            else if (role is not "")
                Broadcast(Update("match"));
            if (_lastPhase is not null)
                peer.Send(_lastPhase);
        }
    }

    public void Leave(GamePeer peer)
    {
        lock (_lock)
            if (_peers.Remove(peer) && _match is not null && (peer.User == owner || _match.Members.Contains(peer.User)))
                Broadcast(Update("match"));
    }

    /// <summary>A blocked member of a world leaves it at once.</summary>
    public void SetBlocked(string user, bool isBlocked)
    {
        lock (_lock)
        {
            foreach (var peer in _peers.Where(peer => peer.User == user))
                peer.IsBlocked = isBlocked;
            if (isBlocked && _world?.LeaveOf(user) is { } command)
                Broadcast(GameFrame(version: 1, "gameCommand", new JsonObject { ["command"] = command }, user));
        }
    }

    /// <summary>Unknown and malformed frames change nothing.</summary>
    public void Receive(GamePeer from, ReadOnlySpan<byte> frame)
    {
        try
        {
            if (JsonNode.Parse(frame) is JsonObject message)
                lock (_lock)
                    Handle(from, message);
        }
        catch (Exception error) when (error is JsonException or InvalidOperationException or ArgumentException)
        {
            // No JSON, a value of the wrong kind, or a duplicate key.
        }
    }

    public void EndMatch()
    {
        lock (_lock)
        {
            if (_match is not null)
                Broadcast(Update("matchEnd"));
            _match = null;
            _lastPhase = null;
        }
    }

    private static byte[] Frame(string type, object system) =>
        JsonSerializer.SerializeToUtf8Bytes(
            new
            {
                version = 1,
                type,
                system,
            }
        );

    private static byte[] GameFrame(JsonNode version, JsonNode type, JsonNode game, string sender) =>
        JsonSerializer.SerializeToUtf8Bytes(
            new JsonObject
            {
                ["version"] = version,
                ["type"] = type,
                ["game"] = game,
                ["sender"] = sender,
            }
        );

    private static JsonNode? Child(JsonNode? parent, string key) => parent?[key];

    private void Handle(GamePeer from, JsonObject message)
    {
        var isOwner = from.User == owner;
        var system = message["system"];
        switch ((string?)message["type"])
        {
            case "systemMatchRequest" when _match is not null:
                from.Send(Update("match"));
                break;
            case "systemMatchRequest" when isOwner && Child(system, "matchRequest") is { } request:
                _match = new Match(Guid.NewGuid().ToString("N"), MembersOf(request), clock.GetUtcNow());
                Broadcast(Update("match"));
                break;
            case "systemMatchMemberUpdateRequest" when isOwner && Child(system, "matchMemberUpdateRequest") is { } change && IsCurrent(change):
                _match = _match! with { Members = MembersOf(change) };
                Broadcast(Update("match"));
                break;
            case "systemMatchEnd" when isOwner && Child(system, "matchEnd") is { } end && IsCurrent(end):
                EndMatch();
                break;
            case "gamePhase" when isOwner && Child(message["game"], "phase") is not null:
                var phase = Forward(from, message);
                _world?.UpdateMembers(message["game"]!["phase"]);
                _lastPhase = _match is null ? null : phase;
                break;
            case "gameCommand" or "gameSnack" when from.IsBlocked:
                break;
            case "gameCommand" or "gameSnack" when message["game"] is JsonObject game && _world?.IsSenderTrue(from.User, game) != false:
                Forward(from, message);
                break;
        }
    }

    private bool IsCurrent(JsonNode request) => _match is not null && (string?)request["id"] == _match.Id;

    private string[] MembersOf(JsonNode request) =>
        [.. (request["members"]?.AsArray() ?? []).Select(member => (string?)member).OfType<string>().Distinct()];

    private byte[] Forward(GamePeer from, JsonObject message)
    {
        // Rebuilt, so that a device can pose neither as another user nor as the relay.
        var frame = GameFrame(message["version"]?.DeepClone() ?? 0, message["type"]!.DeepClone(), message["game"]!.DeepClone(), from.User);
        Broadcast(frame, except: from);
        return frame;
    }

    private void Broadcast(byte[] frame, GamePeer? except = null)
    {
        foreach (var peer in _peers)
            if (peer != except)
                peer.Send(frame);
    }

    private byte[] Update(string status)
    {
        var matchUpdate = new
        {
            id = _match!.Id,
            status,
            owner = Member(owner),
            members = _match.Members.Select(Member),
            startedAt = _match.StartedAt,
            updatedAt = clock.GetUtcNow(),
        };
        return Frame("systemMatchUpdate", new { matchUpdate });
    }

    private object Member(string pumloId) => new { pumloId, isConnected = _peers.Exists(peer => peer.User == pumloId) };

    private sealed record Match(string Id, string[] Members, DateTimeOffset StartedAt);
}
