using System.Text.Json.Serialization;

namespace Tesmira.Features;

/// <summary>One message of the comment server.</summary>
public sealed record ChatReceiveData
{
    [JsonPropertyName("comment_id")]
    public string CommentId { get; init; } = "";

    [JsonPropertyName("pumlo_id")]
    public string PumloId { get; init; } = "";

    [JsonPropertyName("nickname")]
    public string Nickname { get; init; } = "";

    [JsonPropertyName("icon_url")]
    public string IconUrl { get; init; } = "";

    [JsonPropertyName("created_at")]
    public string CreatedAt { get; init; } = "";

    [JsonPropertyName("content_type")]
    public ChatContentType ContentType { get; init; }

    [JsonPropertyName("content")]
    public string Content { get; init; } = "";

    /// <summary>An earlier message again, after the connection was lost.</summary>
    [JsonPropertyName("is_resent")]
    public bool IsResent { get; init; }
}

/// <summary>What a message is about.</summary>
public enum ChatContentType
{
    /// <summary>A comment of the live's owner.</summary>
    Streamer = 0,

    /// <summary>A comment of somebody who watches.</summary>
    Viewer = 1,
    Like = 2,
    Enter = 8,
    System = 9,
    Close = 100,
}
