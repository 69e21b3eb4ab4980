using System.Text.Json.Serialization;

namespace Tesmira.Features;

/// <summary>One message of the comment server.</summary>
public sealed record ChatReceiveData
{
    [JsonPropertyName("comment_id")]
    public string CommentId { get; init; } = "";

    [JsonPropertyName("media_id")]
    public int MediaId { get; init; }

    [JsonPropertyName("pumlo_id")]
    public string PumloId { get; init; } = "";

    [JsonPropertyName("nickname")]
    public string Nickname { get; init; } = "";

    [JsonPropertyName("icon_url")]
    public string IconUrl { get; init; } = "";

    [JsonPropertyName("content_type")]
    public ChatContentType ContentType { get; init; }

    [JsonPropertyName("content")]
    public string Content { get; init; } = "";

    /// <summary>An earlier message again, for those who may have missed it.</summary>
    [JsonPropertyName("is_resent")]
    public bool IsResent { get; init; }

    /// <summary>Somebody took the comment away; its content says so.</summary>
    [JsonPropertyName("hidden")]
    public bool Hidden { get; init; }

    /// <summary>What a message that changes others is about.</summary>
    [JsonPropertyName("comment_operation")]
    public CommentOperation? CommentOperation { get; init; }

    /// <summary>Whether it stands in the list. The others only say what becomes of it.</summary>
    public bool IsDisplayed => ContentType < ChatContentType.Close;
}

/// <summary>Whom or what a message changes, and what stands in its place from then on.</summary>
public sealed record CommentOperation
{
    [JsonPropertyName("target_pumlo_id")]
    public string TargetPumloId { get; init; } = "";

    [JsonPropertyName("target_comment_id")]
    public string TargetCommentId { get; init; } = "";

    /// <summary>For the live's owner; others read the message's content.</summary>
    [JsonPropertyName("operator_message")]
    public string OperatorMessage { get; init; } = "";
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

    /// <summary>A comment was taken away.</summary>
    Hide = 101,

    /// <summary>Somebody may no longer write, and all their comments are taken away.</summary>
    CommentBanned = 102,
    CommentUnbanned = 103,
}
