namespace Tesmira.Features;

/// <summary>The talk of the live that the user gives or watches: what everybody said, and what became of it.</summary>
public sealed class ChatService : IDisposable
{
    /// <summary>How many messages stay when there are more than <see cref="MaxLineSizeBuffer"/>.</summary>
    private const int MaxLineSize = 100;
    private const int MaxLineSizeBuffer = 200;
    private readonly ChatRepository _chatRepository;
    private readonly LiveService _liveService;
    private readonly AppDataHolder _appDataHolder;
    private readonly MediaRepository _mediaRepository;
    private readonly ErrorHandler _errorHandler;
    private readonly IDisposable _receiving;
    private readonly Subject<ChatReceiveData> _onAddData = new();
    private readonly Subject<ChatReceiveData> _onRemoveData = new();
    private readonly Subject<ChatReceiveData> _onReplaceData = new();
    private readonly List<ChatReceiveData> _received = [];
    private readonly HashSet<string> _bannedPumloIds = [];
    private int _displayed;

    public ChatService(
        ChatRepository chatRepository,
        LiveService liveService,
        AppDataHolder appDataHolder,
        MediaRepository mediaRepository,
        ErrorHandler errorHandler
    )
    {
        (_chatRepository, _liveService, _appDataHolder) = (chatRepository, liveService, appDataHolder);
        (_mediaRepository, _errorHandler) = (mediaRepository, errorHandler);
        _receiving = chatRepository.OnReceiveData.Subscribe(Receive);
    }

    public int MediaId { get; private set; }

    /// <summary>A message that is to be shown below all others.</summary>
    public Observable<ChatReceiveData> OnAddData => _onAddData;

    /// <summary>A shown message that is too old.</summary>
    public Observable<ChatReceiveData> OnRemoveData => _onRemoveData;

    /// <summary>A shown message that reads differently now.</summary>
    public Observable<ChatReceiveData> OnReplaceData => _onReplaceData;

    /// <summary>Who gives the live decides what stands there.</summary>
    public bool IsMediaOwner => _liveService.MediaOwnerPumloId.Value == _appDataHolder.PumloId;

    /// <summary>Forgets the last live's talk and follows that of this one.</summary>
    public void StartChat(int mediaId, string url)
    {
        MediaId = mediaId;
        _received.Clear();
        _bannedPumloIds.Clear();
        _displayed = 0;
        _chatRepository.Connect(url);
    }

    public void CloseChat() => _chatRepository.Close();

    /// <summary>Whether the person may no longer write.</summary>
    public bool IsBannedPumloId(string pumloId) => _bannedPumloIds.Contains(pumloId);

    /// <summary>Says something to everybody, who get it from the server like the user. Blank texts are not sent.</summary>
    /// <returns>Whether it was said. If not, the user knows why.</returns>
    public async Task<bool> SendChatMessageAsync(string message, CancellationToken cancellationToken)
    {
        if (string.IsNullOrWhiteSpace(message))
            return true;
        var response = await _mediaRepository.LiveCommentAsync(message, MediaId, cancellationToken);
        if (!response.Ok)
            _errorHandler.ThrowError(response);
        return response.Ok;
    }

    public void Dispose()
    {
        _receiving.Dispose();
        CloseChat();
    }

    private void Receive(ChatReceiveData data)
    {
        var known = data.IsResent ? _received.FindIndex(earlier => earlier.CommentId == data.CommentId) : -1;
        if (known < 0)
            Add(data);
        else if (_received[known].Content != data.Content)
            Replace(known, data);
    }

    private void Add(ChatReceiveData data)
    {
        _received.Add(data);
        if (data.IsDisplayed && ++_displayed > MaxLineSizeBuffer)
            Trim();
        var target = data.CommentOperation ?? new CommentOperation();
        switch (data.ContentType)
        {
            case ChatContentType.CommentUnbanned:
                _bannedPumloIds.Remove(target.TargetPumloId);
                break;
            case ChatContentType.CommentBanned:
                _bannedPumloIds.Add(target.TargetPumloId);
                Hide(comment => comment.PumloId == target.TargetPumloId, IsMediaOwner ? target.OperatorMessage : data.Content);
                break;
            case ChatContentType.Hide:
                Hide(comment => comment.CommentId == target.TargetCommentId, IsMediaOwner ? target.OperatorMessage : data.Content);
                break;
            case < ChatContentType.Close:
                _onAddData.OnNext(data);
                break;
        }
    }

    private void Trim()
    {
        var count = 0;
        for (; _displayed > MaxLineSize; count++)
            if (_received[count].IsDisplayed)
            {
                _displayed--;
                _onRemoveData.OnNext(_received[count]);
            }
        _received.RemoveRange(0, count);
    }

    /// <summary>Puts other words in the place of the viewers' comments that are meant.</summary>
    private void Hide(Func<ChatReceiveData, bool> isMeant, string message)
    {
        for (var i = 0; i < _received.Count; i++)
            if (_received[i].ContentType == ChatContentType.Viewer && isMeant(_received[i]))
                Replace(i, _received[i] with { Content = message, Hidden = true });
    }

    private void Replace(int index, ChatReceiveData data)
    {
        _received[index] = data;
        _onReplaceData.OnNext(data);
    }
}
