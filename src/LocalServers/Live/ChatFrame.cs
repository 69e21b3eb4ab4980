using System.Text.Json;
using System.Text.Json.Nodes;

namespace Tesmira.LocalServers;

/// <summary>The kinds of frame that the program shows or obeys.</summary>
internal enum ChatKind
{
    Streamer = 0,
    Viewer = 1,
    Like = 2,
    Gift = 3,
    Follow = 4,
    Enter = 8,
    System = 9,
    ModeratorAdded = 11,
    ModeratorRemoved = 12,
    ModerateLog = 13,
    Hide = 101,
    CommentBanned = 102,
    CommentUnbanned = 103,
}

/// <summary>Something that everybody in a live is told: a comment, or what happened to one.</summary>
internal sealed record ChatFrame(int MediaId, ChatKind Kind, User Sender, DateTimeOffset CreatedAt)
{
    /// <summary>The key of the text that replaces a removed comment.</summary>
    public const string HiddenNotice = "live_comment_hidden";

    /// <summary>Programs recognise a repeated frame by this.</summary>
    public string Id { get; init; } = Guid.CreateVersion7().ToString("N");

    public string Content { get; init; } = "";

    /// <summary>The key of a text that replaces the content, for everybody in their own language.</summary>
    public string? Notice { get; init; }

    public bool IsHiddenWithWriter { get; init; }

    /// <summary>The only user who gets it; empty for everybody.</summary>
    public string Recipient { get; init; } = "";

    public string TargetComment { get; init; } = "";

    public string TargetUser { get; init; } = "";

    public bool IsByModerator { get; init; }

    public SentGift? Gift { get; init; }

    /// <summary>The frame as JSON for this recipient, with notices in their language.</summary>
    public byte[] ToJsonFor(User recipient, Texts texts, bool isResent)
    {
        var content = Notice is null ? Content : texts.For(recipient, Notice, Sender.Name);
        var frame = new JsonObject
        {
            ["media_id"] = MediaId,
            ["pumlo_id"] = Sender.Id,
            ["nickname"] = Sender.Name,
            ["icon_url"] = Sender.IconUrl,
            ["created_at"] = CreatedAt.ToString("O"),
            ["content_type"] = (int)Kind,
            ["content"] = content,
            ["comment_id"] = Id,
            ["is_self"] = Sender.Id == recipient.Id,
            ["show_moderator_icon"] = IsByModerator,
            ["is_resent"] = isResent,
            ["hidden"] = Notice is not null && Kind == ChatKind.Viewer,
        };
        if (Gift is not null)
        {
            var name = texts.Choose(recipient, Gift.Kind.Name);
            var comment = texts.For(recipient, "gift_sent", name);
            frame["content"] = comment;
            frame["gift_detail"] = Gift.ToDetail(name, comment);
        }
        if (Kind >= ChatKind.ModeratorAdded)
            frame["comment_operation"] = new JsonObject
            {
                ["target_pumlo_id"] = TargetUser,
                ["target_comment_id"] = TargetComment,
                ["operator_message"] = content,
            };
        return JsonSerializer.SerializeToUtf8Bytes(frame);
    }
}
