using System.Diagnostics.CodeAnalysis;
using System.Text.Json;

namespace Tesmira.Features;

/// <summary>One message from the comment server.</summary>
public sealed record ChatReceiveData
{
    private static readonly JsonSerializerOptions Format = new() { PropertyNamingPolicy = JsonNamingPolicy.SnakeCaseLower };

    public int MediaId { get; init; }
    public string CommentId { get; init; } = "";
    public string PumloId { get; init; } = "";
    public string Nickname { get; init; } = "";
    public string IconUrl { get; init; } = "";
    public string CreatedAt { get; init; } = "";
    public ChatContentType ContentType { get; init; }
    public string Content { get; init; } = "";

    /// <summary>Whether the user who receives the message has sent it.</summary>
    public bool IsSelf { get; init; }

    /// <summary>How the comment is decorated.</summary>
    public int Deco { get; init; }
    public bool IsBeginnerMissionInProgress { get; init; }
    public bool ShowModeratorIcon { get; init; }

    /// <summary>An earlier message again, for those who may have missed it.</summary>
    public bool IsResent { get; init; }

    /// <summary>The comment was removed; its content says so.</summary>
    public bool Hidden { get; init; }

    public ChatGiftDetail GiftDetail { get; init; } = new();

    /// <summary>The target of a message that changes other messages.</summary>
    public CommentOperation CommentOperation { get; init; } = new();

    public bool IsShownGift => ContentType is ChatContentType.Gift or ChatContentType.AvatarGift && GiftDetail.IsAvailable;

    /// <summary>Null for a frame that is no message.</summary>
    public static ChatReceiveData? Read(string json)
    {
        try
        {
            return ServerJson.Read<ChatReceiveData>(json, Format);
        }
        catch (JsonException)
        {
            return null;
        }
    }

    /// <summary>Whether this and the former message are gifts of the same person, which share a line. Each kind of costly gift has one of its own.</summary>
    public bool Continues(ChatReceiveData former) =>
        IsShownGift
        && former.IsShownGift
        && PumloId == former.PumloId
        && (GiftDetail.Id == former.GiftDetail.Id || !(GiftDetail.IsCostly || former.GiftDetail.IsCostly));

    /// <summary>The text that is read aloud; empty if there is nothing to read.</summary>
    public string GetCommentForSpeech() =>
        ContentType switch
        {
            ChatContentType.Viewer or ChatContentType.Like or ChatContentType.Follow or ChatContentType.Enter or ChatContentType.System => Content,
            ChatContentType.Gift or ChatContentType.Soft or ChatContentType.AvatarGift when GiftDetail.IsAvailable =>
                $"{Nickname} {GiftDetail.Comment}",
            _ => "",
        };

    /// <summary>The text that replaces the comments which this message hides.</summary>
    public bool TryGetMessageCommentDeleted(bool isMediaOwnerOrModerator, [NotNullWhen(true)] out string? message) =>
        TryGet(
            ContentType is ChatContentType.Hide or ChatContentType.CommentBanned,
            isMediaOwnerOrModerator ? CommentOperation.OperatorMessage : Content,
            out message
        );

    public bool TryGetMessageModeratorAddOrRemoved(bool isMediaOwnerOrModerator, [NotNullWhen(true)] out string? message) =>
        TryGet(
            isMediaOwnerOrModerator && ContentType is ChatContentType.ModeratorAdded or ChatContentType.ModeratorRemoved,
            CommentOperation.OperatorMessage,
            out message
        );

    public bool TryGetMessageModeratorLog(bool isMediaOwnerOrModerator, [NotNullWhen(true)] out string? message) =>
        TryGet(isMediaOwnerOrModerator && ContentType is ChatContentType.ModerateLog, CommentOperation.OperatorMessage, out message);

    private static bool TryGet(bool isAvailable, string text, [NotNullWhen(true)] out string? message)
    {
        message = isAvailable ? text : null;
        return message is not null;
    }
}

/// <summary>The user or comment that a message affects.</summary>
/// <param name="OperatorMessage">For the live's owner and its moderators; others read the message's content.</param>
public sealed record CommentOperation(string TargetPumloId = "", string TargetCommentId = "", string OperatorMessage = "");

/// <param name="Consumption">What the gift cost.</param>
public sealed record ChatGiftDetail(
    int Id = 0,
    string Name = "",
    int Consumption = 0,
    string Comment = "",
    string GiftIconUrl = "",
    int Amount = 0,
    bool ShowHighlight = false,
    int HighlightPriority = 0
)
{
    public bool IsAvailable => Id >= 1 && Comment != "";
    public bool IsCostly => HighlightPriority > 0;
}

/// <summary>A gift that is shown above the chat.</summary>
public sealed record GiftHighlight(string Nickname, string UserIconUrl, string GiftName, string GiftIconUrl, int Priority, int Amount);

/// <summary>What a message is about. Messages from <see cref="Close"/> on are not shown: they change other messages.</summary>
public enum ChatContentType
{
    /// <summary>A comment by the live's owner.</summary>
    Streamer = 0,

    /// <summary>A comment by a viewer.</summary>
    Viewer = 1,
    Like = 2,
    Gift = 3,
    Follow = 4,
    Share = 5,
    Soft = 6,
    Wearing = 7,
    Enter = 8,
    System = 9,
    AvatarGift = 10,
    ModeratorAdded = 11,
    ModeratorRemoved = 12,
    ModerateLog = 13,
    Close = 100,

    /// <summary>A comment was removed.</summary>
    Hide = 101,

    /// <summary>A user was banned from commenting, and all their comments are removed.</summary>
    CommentBanned = 102,
    CommentUnbanned = 103,
}
