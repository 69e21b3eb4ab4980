using System.Text.Json.Nodes;
using Google.Protobuf;
using Nobrin.Tesmira.MultiGame.World.Protobuf;

namespace Tesmira.LocalServers;

/// <summary>Knows a world's members from its owner's phases, so that nobody sends messages as another member or joins as another user.</summary>
internal sealed class WorldSenderCheck(string owner)
{
    private const int MatchType = 1;
    private const int JoinRequestType = 1;
    private const int LeaveType = 5;
    private const int ToOwner = 1;
    private const int OwnerMemberId = 1;
    private const int AnonymousId = -1;

    private WorldMatch _match = new();

    public void UpdateMembers(JsonNode? phase)
    {
        if (Read(WorldPhase.Parser, phase)?.DataMap.GetValueOrDefault(MatchType) is { } entry)
            _match = Parse(WorldMatch.Parser, entry.Data.Span) ?? _match;
    }

    /// <summary>Payloads that aren't strings don't belong to the world's protocol, and are accepted.</summary>
    public bool IsSenderTrue(string user, JsonObject game) =>
        game.All(payload =>
            payload.Value?.GetValueKind() != System.Text.Json.JsonValueKind.String || IsFrom(user, Read(WorldMessage.Parser, payload.Value))
        );

    /// <summary>The message with which a member leaves the world; null for anybody else.</summary>
    public string? LeaveOf(string user) =>
        _match.Members.FirstOrDefault(member => member.PumloId == user) is { } member
            ? new WorldMessage
            {
                SenderId = member.MemberId,
                SendType = ToOwner,
                MessageType = LeaveType,
            }
                .ToByteString()
                .ToBase64()
            : null;

    private static T? Read<T>(MessageParser<T> parser, JsonNode? text)
        where T : class, IMessage<T>
    {
        var base64 = text is JsonValue value && value.TryGetValue<string>(out var found) ? found : "";
        var bytes = new byte[base64.Length];
        return Convert.TryFromBase64String(base64, bytes, out var length) ? Parse(parser, bytes.AsSpan(0, length)) : null;
    }

    private static T? Parse<T>(MessageParser<T> parser, ReadOnlySpan<byte> bytes)
        where T : class, IMessage<T>
    {
        try
        {
            return parser.ParseFrom(bytes);
        }
        catch (InvalidProtocolBufferException)
        {
            return null;
        }
    }

    private bool IsFrom(string user, WorldMessage? message) =>
        message switch
        {
            null => false,
            { MessageType: JoinRequestType } => message.SenderId == 0 && Parse(JoinWorldMatchRequest.Parser, message.Message.Span)?.PumloId == user,
            { SenderId: AnonymousId } => true,
            // The owner may send messages before the first phase.
            { SenderId: OwnerMemberId } => user == owner,
            _ => _match.Members.Any(member => member.MemberId == message.SenderId && member.PumloId == user),
        };
}
