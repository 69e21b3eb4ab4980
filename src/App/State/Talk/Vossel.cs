using System.Text.Json.Serialization;

namespace Tesmira.Features;

/// <summary>A talk and its members. A class and not a record, so that every status counts as a change, even if nothing differs.</summary>
public sealed class Vossel
{
    public string? VosselId { get; init; }
    public string? ThumbnailUrl { get; init; }
    public VosselServer Wss { get; init; }
    public VosselStreamer Host { get; init; }
    public VosselStreamer[]? Guests { get; init; }

    /// <summary>The host first, then the guests as the server lists them.</summary>
    [JsonIgnore]
    public IEnumerable<string> MemberIds =>
        (Guests ?? []).Prepend(Host).Select(static member => member.PumloId ?? "").Where(static id => id != "").Distinct();
}

public readonly record struct VosselServer(string? EndpointUrl);

public readonly record struct VosselStreamer(string? PumloId);

public sealed record VosselResponse(Vossel? Payload);

public readonly record struct VosselStreamerInfo(string? IconUrl, string? Nickname);

/// <summary>What a member has switched off. All is on until the host says otherwise.</summary>
public readonly record struct VosselChatterState(bool IsMicMuted, bool IsVideoMuted, bool IsMiniplayer)
{
    public bool ShouldHideAvatar => IsVideoMuted || IsMiniplayer;
}

/// <summary>A member's state as the host reports it.</summary>
public readonly record struct NativeVosselChatterState(string PumloId, bool IsMicMuted, bool IsVideoMuted, bool IsMiniplayer);

/// <summary>A member's loudness as the host reports it, from 0 to 100.</summary>
public readonly record struct NativeVosselChatterLoudness(string PumloId, int Percentage);
