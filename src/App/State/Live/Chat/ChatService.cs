using System.Globalization;

namespace Tesmira.Features;

/// <summary>Where the chat is on the screen.</summary>
public enum ChatUIType
{
    BottomMode,
    TopMode,
    WorldMode,

    /// <summary>Above the stick: the room's camera shows faces in the upper half.</summary>
    RoomMode,

    /// <summary>In the same place, but in a wide window, too, only the latest: the arrows that turn the room are above.</summary>
    DecoratingMode,

    /// <summary>While the closet is open: as before beside its sheet in a wide window, and else right above it, only the latest.</summary>
    DressingMode,

    /// <summary>Over the reveal of the user's own draw: only the latest, below the capsule or right above the prizes.</summary>
    RevealMode,
}

/// <summary>The chat of the live that is on air here: it follows what everybody says, has it read aloud, and sends the user's comments.</summary>
public sealed class ChatService(
    ChatRepository chatRepository,
    LiveService liveService,
    AppDataHolder appDataHolder,
    INativeInterfaceOutput nativeInterfaceOutput,
    Preference preference,
    CommentCommandService commentCommandService,
    MediaRepository mediaRepository,
    ErrorHandler errorHandler
) : IDisposable
{
    private readonly CompositeDisposable _subscriptions = [];
    private DateTimeOffset _lastSpoken;

    public int MediaId { get; set; }

    /// <inheritdoc cref="ChatLog.Messages"/>
    public IReadOnlyList<ChatReceiveData> ReceiveDataCollection => Log.Messages;

    /// <inheritdoc cref="ChatLog.Added"/>
    public Observable<ChatReceiveData> OnAddData => Log.Added;

    /// <inheritdoc cref="ChatLog.Removed"/>
    public Observable<ChatReceiveData> OnRemoveData => Log.Removed;

    /// <inheritdoc cref="ChatLog.Replaced"/>
    public Observable<ChatReceiveData> OnReplaceData => Log.Replaced;

    public bool IsMediaOwner => liveService.MediaOwnerPumloId.Value == appDataHolder.PumloId;
    public bool IsMediaOwnerOrModerator => IsMediaOwner || liveService.IsModerator.Value;

    private ChatLog Log => field ??= new ChatLog(() => IsMediaOwnerOrModerator);

    /// <summary>Forgets the last live's chat and follows that of this one.</summary>
    public void StartChat(int mediaId, string url)
    {
        Log.Clear();
        _subscriptions.Clear();
        MediaId = mediaId;
        _lastSpoken = DateTimeOffset.UtcNow;
        chatRepository.OnReceiveData.Subscribe(Log.Receive).AddTo(_subscriptions);
        if (liveService.IsClientRendering.Value)
            Log.Added.Subscribe(Speak).AddTo(_subscriptions);
        chatRepository.Connect(url);
    }

    /// <summary>The last messages stay until the next start.</summary>
    public void CloseChat() => chatRepository.Close();

    /// <summary>Whether the person may no longer write.</summary>
    public bool IsBannedPumloId(string pumloId) => Log.IsBanned(pumloId);

    /// <summary>Posts a comment, which everybody, including the user, receives from the server. Blank texts and commands are not sent.</summary>
    /// <returns>False if it failed; the user has been told why.</returns>
    public async Task<bool> SendChatMessageAsync(string message, CancellationToken cancellationToken)
    {
        if (string.IsNullOrWhiteSpace(message) || commentCommandService.EvaluateCommand(message, isViewer: false))
            return true;
        var response = await Log.PostAsync(message, () => mediaRepository.LiveCommentAsync(message, MediaId, cancellationToken), cancellationToken);
        return errorHandler.Accepts(response);
    }

    public void Dispose()
    {
        _subscriptions.Dispose();
        CloseChat();
    }

    /// <summary>Reads a comment aloud, unless it is sent again and is older than the start of the chat or than the last one that was read.</summary>
    private void Speak(ChatReceiveData data)
    {
        if (!DateTimeOffset.TryParse(data.CreatedAt, CultureInfo.InvariantCulture, out var time) || (data.IsResent && time < _lastSpoken))
            return;
        _lastSpoken = time;
        if (preference.GetBool(PreferenceKey.LiveSettingTextToSpeech) && data.GetCommentForSpeech() is { Length: > 0 } text)
            nativeInterfaceOutput.SendEvent(NativeEventOutput.MakeCommentSpeechEvent(text));
    }
}
