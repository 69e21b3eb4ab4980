using System.Text.Json;

namespace Tesmira.Features;

/// <summary>The transport of a game's messages.</summary>
public interface IMultiGameRepository
{
    Observable<Unit> OnCompleteConnect { get; }

    /// <summary>After <see cref="Close"/>; true for an abnormal close.</summary>
    Observable<bool> OnCompleteClose { get; }

    Observable<MultiGameMessage> ReceiveMessage { get; }

    /// <summary>Whether a message sent now would leave the device.</summary>
    bool CanSend { get; }

    void Connect(string url);

    /// <summary>Sends any object whose JSON is that of a <see cref="MultiGameMessage"/>. Without a connection it is lost.</summary>
    void SendMessage(object message);

    void Close();
}

/// <summary>
/// JSON over a websocket that reconnects by itself. A frame that can't be read is dropped. While there is no connection, the
/// live shows that it is loading.
/// </summary>
public sealed class MultiGameRepository(WebSocketService socket, LoadingManager loadingManager) : IMultiGameRepository
{
    private readonly SerialDisposable _loadingHold = new();
    private readonly Subject<Unit> _connected = new();
    private readonly Subject<bool> _closed = new();

    public Observable<Unit> OnCompleteConnect => _connected;
    public Observable<bool> OnCompleteClose => _closed;
    public bool CanSend => socket.CanSendMessage;
    public Observable<MultiGameMessage> ReceiveMessage { get; } = socket.OnReceive.Select(Read).WhereNotNull().Share();

    public void Connect(string url)
    {
        // Only once: the socket opens again after every break, which needn't concern the game.
        socket.OnOpen.Take(1).Subscribe(_connected.OnNext);
        socket.Connect(url, WebSocketService.DataType.String, WebSocketService.CustomHeaderType.Default);
        _loadingHold.Disposable = socket.Connected.Select(static isConnected => !isConnected).HoldWhile(loadingManager.Hold);
    }

    public void SendMessage(object message)
    {
        try
        {
            socket.SendMessage(JsonSerializer.Serialize(message, MultiGameUtil.Format));
        }
        catch (Exception error) when (error is JsonException or NotSupportedException or ArgumentException)
        {
            App.Log.Warning($"A game message cannot be written: {error.Message}");
        }
    }

    public void Close()
    {
        _loadingHold.Disposable = null;
        socket.OnClose.Take(1).Subscribe(_closed.OnNext);
        socket.Close();
    }

    private static MultiGameMessage? Read(string frame)
    {
        try
        {
            return JsonSerializer.Deserialize<MultiGameMessage>(frame, MultiGameUtil.Format);
        }
        catch (JsonException)
        {
            return null;
        }
    }
}
