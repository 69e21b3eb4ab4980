using System.Text.Json;
using System.Text.Json.Serialization;

namespace Tesmira.Features;

/// <summary>The envelope of everything on a game's websocket: a system message between device and relay, or a game message for the others.</summary>
public sealed record MultiGameMessage(int Version, string Type, SystemMessage? System = null, GameMessage? Game = null)
{
    public const int PacketVersion = 1;

    /// <summary>The sender of a game message, set by the relay. Trust this id rather than one in the payload.</summary>
    [JsonIgnore(Condition = JsonIgnoreCondition.WhenWritingNull)]
    public string? Sender { get; init; }
}

public static class MultiGameMessageType
{
    public const string SystemConnection = "systemConnection";
    public const string SystemConnectionResult = "systemConnectionResult";
    public const string SystemMatchRequest = "systemMatchRequest";
    public const string SystemMatchEnd = "systemMatchEnd";
    public const string SystemMatchUpdate = "systemMatchUpdate";
    public const string SystemMatchMemberUpdateRequest = "systemMatchMemberUpdateRequest";
    public const string GamePhase = "gamePhase";
    public const string GameCommand = "gameCommand";
    public const string GameSnack = "gameSnack";
}

public enum GameMessageType
{
    /// <summary>The game's state, from its owner.</summary>
    Phase,

    /// <summary>A request to the owner to change the state.</summary>
    Command,

    /// <summary>A short-lived action that isn't stored.</summary>
    Snack,
}

public sealed record GameMessage(JsonElement? Phase = null, JsonElement? Command = null, JsonElement? Snack = null);

public sealed record SystemMessage(
    SystemConnection? Connection = null,
    SystemConnectionResult? ConnectionResult = null,
    SystemMatchRequest? MatchRequest = null,
    SystemMatchMemberUpdateRequest? MatchMemberUpdateRequest = null,
    SystemMatchEnd? MatchEnd = null,
    Match? MatchUpdate = null
);

public sealed record SystemConnection(string Auth);

/// <param name="Code">0 when the connection is accepted.</param>
/// <param name="Role">Not empty when a match is already running.</param>
public sealed record SystemConnectionResult(int Code, string Role);

public sealed record SystemMatchRequest(string Owner, IReadOnlyList<string> Members);

public sealed record SystemMatchMemberUpdateRequest(string Id, IReadOnlyList<string> Members);

public sealed record SystemMatchEnd(string Id);

public sealed record Match(string Id, string Status, MatchMember? Owner, IReadOnlyList<MatchMember>? Members);

public sealed record MatchMember(string PumloId, bool IsConnected);

public static class SystemMatchUpdateStatus
{
    public const string Match = "match";
    public const string MatchEnd = "matchEnd";
}
