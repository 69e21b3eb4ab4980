namespace Tesmira.Features;

/// <summary>
/// Sends the owner's whiteboard to the viewers, and stores it for a live that is resumed. An open board is sent under one id
/// and a closed one under another, which older versions of the program don't know.
/// </summary>
public sealed class LiveWhiteBoardService(SarnetMotionSyncService stream, Preference preference) : IDisposable
{
    private const SarnetAdditionalDataId OpenBoardId = SarnetAdditionalDataId.LiveWhiteBoard;
    private const SarnetAdditionalDataId ClosedBoardId = SarnetAdditionalDataId.LiveWhiteBoard2;

    private readonly ReactiveProperty<LiveWhiteBoardMessage?> _restored = new();
    private readonly Subject<LiveWhiteBoardMessage?> _received = new();
    private readonly SerialDisposable _viewing = new();
    private int _mediaId = -1;

    /// <summary>Whether this live has a board, open or closed.</summary>
    private bool _hasBoard;

    public bool IsSenderVisible { get; set; }
    public LiveWhiteBoardMessage LatestLiveWhiteBoardSenderMessageSender { get; private set; } = new();

    /// <summary>The board that this live had when the program last ran.</summary>
    public ReadOnlyReactiveProperty<LiveWhiteBoardMessage?> RestoredWhiteBoardValue => _restored;

    /// <summary>For viewers. Null means that the board is gone.</summary>
    public Observable<LiveWhiteBoardMessage?> OnLiveWhiteBoardMessage => _received;

    private AdditionalTrackBuilder Track => stream.MotionDataBuilder.AdditionalTrackBuilder;

    /// <param name="message">Null closes the board.</param>
    /// <param name="clearStoredMessage">Whether closing also deletes the stored board.</param>
    public void SendLiveWhiteBoard(LiveWhiteBoardMessage? message, bool clearStoredMessage)
    {
        if (stream.IsViewer)
            return;
        if (message is null)
        {
            LatestLiveWhiteBoardSenderMessageSender = LatestLiveWhiteBoardSenderMessageSender with { HideMessage = true };
            Track.RemoveAdditionalData(OpenBoardId);
            if (clearStoredMessage)
                DeleteStored();
            else if (_hasBoard)
                Track.SetAdditionalData(ClosedBoardId, LatestLiveWhiteBoardSenderMessageSender.ToJson());
            _hasBoard &= !clearStoredMessage;
            return;
        }
        Track.RemoveAdditionalData(ClosedBoardId);
        LatestLiveWhiteBoardSenderMessageSender = message with { Pos = new Vector2((int)message.Pos.X, (int)message.Pos.Y) };
        Track.SetAdditionalData(message.HideMessage ? ClosedBoardId : OpenBoardId, LatestLiveWhiteBoardSenderMessageSender.ToJson());
        _hasBoard = true;
        preference.SetBool(PreferenceKey.WhiteBoardIsShow, IsSenderVisible);
        preference.SetInt(PreferenceKey.WhiteBoardMediaId, _mediaId);
        preference.SetString(PreferenceKey.WhiteBoardPayload, LatestLiveWhiteBoardSenderMessageSender.ToJson());
    }

    public void CloseBoard(bool clearStoredMessage)
    {
        SendLiveWhiteBoard(null, clearStoredMessage);
        if (clearStoredMessage)
            LatestLiveWhiteBoardSenderMessageSender = LatestLiveWhiteBoardSenderMessageSender with { Mes = "" };
        preference.SetBool(PreferenceKey.WhiteBoardIsShow, IsSenderVisible);
    }

    /// <summary>Offers the stored board if it is this live's, and forgets it otherwise.</summary>
    public void StartRestoreWhiteBoard(int mediaId)
    {
        _mediaId = mediaId;
        if (stream.IsViewer)
            return;
        if (
            preference.GetInt(PreferenceKey.WhiteBoardMediaId) == mediaId
            && LiveWhiteBoardMessage.FromJson(preference.GetString(PreferenceKey.WhiteBoardPayload)) is { } stored
        )
        {
            IsSenderVisible = preference.GetBool(PreferenceKey.WhiteBoardIsShow);
            // Set here too, so that the board is also sent if it stays closed.
            LatestLiveWhiteBoardSenderMessageSender = stored;
            _hasBoard = true;
            _restored.Value = stored;
        }
        else
        {
            // The board may be left over from a live that the servers ended, and this live's viewers must not receive it.
            LatestLiveWhiteBoardSenderMessageSender = new();
            _hasBoard = false;
            Track.RemoveAdditionalData(OpenBoardId);
            Track.RemoveAdditionalData(ClosedBoardId);
            DeleteStored();
        }
    }

    public void StartSyncLiveWhiteBoard()
    {
        if (stream.IsViewer)
            _viewing.Disposable = stream.ReceivedAdditionalData.Subscribe(_ => Receive());
    }

    public void StopSyncLiveWhiteBoard() => _viewing.Disposable = null;

    public void Dispose() => _viewing.Dispose();

    private void Receive()
    {
        var track = stream.MotionDataConsumer.AdditionalTrackConsumer;
        var json = track.GetAdditionalData(ClosedBoardId) ?? track.GetAdditionalData(OpenBoardId);
        if (json is null)
            _received.OnNext(null);
        else if (json != "" && LiveWhiteBoardMessage.FromJson(json) is { } board)
            _received.OnNext(board);
    }

    private void DeleteStored()
    {
        foreach (var key in (string[])[PreferenceKey.WhiteBoardIsShow, PreferenceKey.WhiteBoardMediaId, PreferenceKey.WhiteBoardPayload])
            preference.DeleteKey(key);
        _restored.Value = null;
    }
}
