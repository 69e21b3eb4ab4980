using System.Security.Cryptography;
using System.Text;
using System.Text.Json.Serialization;

namespace Tesmira.LocalServers;

/// <summary>A broadcast. It is on air from <paramref name="BeginTime"/> until <paramref name="CloseTime"/>; both are null before.</summary>
/// <param name="GameId">0 while none is played.</param>
public sealed record Live(
    int Id,
    string Owner,
    string OwnerName,
    string Title,
    DateTimeOffset? BeginTime,
    DateTimeOffset? CloseTime,
    int WatchCount,
    int Likes,
    bool IsOnAir,
    int GameId,
    LiveRules Rules
)
{
    /// <summary>The key with which the owner's streaming software may send video.</summary>
    [JsonIgnore]
    internal string StreamKey { get; init; } = "";

    /// <summary>Empty when guests need no password.</summary>
    [JsonIgnore]
    internal string PasswordHash { get; init; } = "";

    /// <summary>The number of the track that everybody in the live hears; 0 for none.</summary>
    [JsonIgnore]
    internal int Music { get; init; }

    /// <summary>How long it has been playing.</summary>
    [JsonIgnore]
    internal TimeSpan MusicTime { get; init; }

    /// <summary>The hash includes the live's secret key, so that equal passwords have different hashes.</summary>
    internal static string Hash(string password, string streamKey) =>
        password == "" ? "" : Convert.ToHexString(HMACSHA256.HashData(Encoding.UTF8.GetBytes(streamKey), Encoding.UTF8.GetBytes(password)));

    internal bool IsOver => CloseTime is not null && !IsOnAir;

    /// <summary>The key with which this viewer's player may load the video.</summary>
    internal string VideoKeyOf(string viewer) => Hash("viewer " + viewer, StreamKey);

    internal bool AcceptsPassword(string password) => PasswordHash == "" || PasswordHash == Hash(password, StreamKey);
}

/// <summary>What the owner has chosen for a live.</summary>
/// <param name="GuestsLimit">0 for a live without guests.</param>
/// <param name="IsRandomCollab">Guests come on stage without the owner being asked.</param>
/// <param name="IsClientRendering">Viewers receive motion, not video.</param>
/// <param name="IsTest">Nobody but its owner sees it.</param>
public sealed record LiveRules(
    int GuestsLimit = 0,
    bool IsRandomCollab = false,
    bool IsCustomRtmp = false,
    bool IsClientRendering = true,
    int TopicId = 0,
    bool IsTest = false,
    bool IsAgeRestricted = false
);

/// <summary>A request about a live.</summary>
[CamelCase]
internal sealed record LiveRequest(int MediaId);

/// <summary>A request about somebody in a live.</summary>
[CamelCase]
internal sealed record LiveUserRequest(int MediaId, string PumloId);
