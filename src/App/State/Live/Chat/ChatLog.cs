namespace Tesmira.Features;

/// <summary>The latest messages of one chat. Handles repeated and hidden messages, and banned users.</summary>
/// <param name="isMediaOwnerOrModerator">Whether the user may see what moderators did.</param>
public sealed class ChatLog(Func<bool> isMediaOwnerOrModerator)
{
    /// <summary>How many lines stay when there are more than <see cref="MaxLineSizeBuffer"/>.</summary>
    private const int MaxLineSize = 100;
    private const int MaxLineSizeBuffer = 200;

    /// <summary>How long a comment whose response was lost may take to come back from the servers.</summary>
    private const float ReturnSeconds = 2;
    private readonly List<ChatReceiveData> _messages = [];
    private readonly HashSet<string> _bannedPumloIds = [];

    /// <summary>The creation time of the newest message that was trimmed.</summary>
    private string? _trimmedUntil;
    private readonly Subject<ChatReceiveData> _added = new();
    private readonly Subject<ChatReceiveData> _removed = new();
    private readonly Subject<ChatReceiveData> _replaced = new();

    /// <summary>In the order of their arrival; also those that are not shown.</summary>
    public IReadOnlyList<ChatReceiveData> Messages => _messages;

    /// <summary>A message that is to be shown below all others.</summary>
    public Observable<ChatReceiveData> Added => _added;

    /// <summary>A shown message that was trimmed, because newer ones have filled the log.</summary>
    public Observable<ChatReceiveData> Removed => _removed;

    /// <summary>A message whose text has changed.</summary>
    public Observable<ChatReceiveData> Replaced => _replaced;

    public bool IsBanned(string pumloId) => _bannedPumloIds.Contains(pumloId);

    /// <summary>A new moderator sees the message about it, even if the live's status doesn't say so yet.</summary>
    public bool IsDisplayed(ChatReceiveData data) =>
        data.ContentType is >= ChatContentType.ModeratorAdded and <= ChatContentType.ModerateLog
            ? isMediaOwnerOrModerator() || data is { ContentType: ChatContentType.ModeratorAdded, IsSelf: true }
            : data.ContentType < ChatContentType.Close;

    public void Clear()
    {
        _messages.Clear();
        _bannedPumloIds.Clear();
        _trimmedUntil = null;
    }

    public void Receive(ChatReceiveData data)
    {
        var index = data.IsResent ? _messages.FindIndex(earlier => earlier.CommentId == data.CommentId) : -1;
        if (index < 0 && !WasTrimmed(data))
            Add(data);
        else if (index >= 0 && _messages[index].Content != data.Content)
            Replace(index, data);
    }

    /// <summary>
    /// Posts a comment of this user. If only the response is lost, the comment comes back as everybody's do, and counts as posted: the user must not
    /// be told to write it again.
    /// </summary>
    public async Task<APIResponse> PostAsync(string comment, Func<Task<APIResponse>> post, CancellationToken cancellationToken)
    {
        var hasReturned = false;
        using var returning = Added.Where(data => data.IsSelf && data.Content == comment.Trim()).Subscribe(_ => hasReturned = true);
        var response = await post();
        var isLost = !response.Ok && !response.Error.IsServerError;
        return isLost && await App.Frame.Until(() => hasReturned, ReturnSeconds, cancellationToken) ? APIResponse.Success : response;
    }

    /// <summary>Whether the comment was trimmed here. New connections resend the latest ones, even if gifts and greetings pushed them out.</summary>
    private bool WasTrimmed(ChatReceiveData data) => data.IsResent && string.CompareOrdinal(data.CreatedAt, _trimmedUntil) <= 0;

    private void Add(ChatReceiveData data)
    {
        _messages.Add(data);
        Trim();
        var target = data.CommentOperation;
        switch (data.ContentType)
        {
            case ChatContentType.CommentUnbanned:
                _bannedPumloIds.Remove(target.TargetPumloId);
                break;
            case ChatContentType.CommentBanned:
                _bannedPumloIds.Add(target.TargetPumloId);
                Hide(comment => comment.PumloId == target.TargetPumloId, data);
                break;
            case ChatContentType.Hide:
                Hide(comment => comment.CommentId == target.TargetCommentId, data);
                break;
            case var _ when IsDisplayed(data):
                _added.OnNext(data);
                break;
        }
    }

    private void Trim()
    {
        var lines = _messages.Count > MaxLineSizeBuffer ? CountLines() : 0;
        if (lines <= MaxLineSizeBuffer)
            return;
        while (lines > MaxLineSize)
        {
            var oldest = _messages[0];
            _messages.RemoveAt(0);
            if (string.CompareOrdinal(oldest.CreatedAt, _trimmedUntil) > 0)
                _trimmedUntil = oldest.CreatedAt;
            if (!IsDisplayed(oldest))
                continue;
            if (_messages.Find(IsDisplayed)?.Continues(oldest) != true)
                lines--;
            _removed.OnNext(oldest);
        }
    }

    /// <summary>Consecutive gifts of one person count as one line, or many small gifts would push out the comments.</summary>
    private int CountLines()
    {
        var lines = 0;
        ChatReceiveData? previous = null;
        foreach (var message in _messages.Where(IsDisplayed))
        {
            if (previous is null || !message.Continues(previous))
                lines++;
            previous = message;
        }
        return lines;
    }

    /// <summary>Replaces the matching viewers' comments with the text of the message that hides them.</summary>
    private void Hide(Func<ChatReceiveData, bool> matches, ChatReceiveData hidingMessage)
    {
        if (!hidingMessage.TryGetMessageCommentDeleted(isMediaOwnerOrModerator(), out var message))
            return;
        for (var i = 0; i < _messages.Count; i++)
            if (_messages[i].ContentType == ChatContentType.Viewer && matches(_messages[i]))
                Replace(i, _messages[i] with { Content = message, Hidden = true });
    }

    private void Replace(int index, ChatReceiveData data)
    {
        _messages[index] = data;
        _replaced.OnNext(data);
    }
}
