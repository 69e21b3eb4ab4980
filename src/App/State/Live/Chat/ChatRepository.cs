namespace Tesmira.Features;

/// <summary>The connection to the comment server of one live.</summary>
public sealed class ChatRepository(WebSocketService webSocketService)
{
    public Observable<Unit> OnOpen => webSocketService.OnOpen;

    /// <inheritdoc cref="WebSocketService.OnClose"/>
    public Observable<bool> OnClose => webSocketService.OnClose;

    /// <summary>Messages that can't be read are left out.</summary>
    public Observable<ChatReceiveData> OnReceiveData { get; } = webSocketService.OnReceive.Select(ChatReceiveData.Read).WhereNotNull().Share();

    /// <summary>Connects, and reconnects whenever the connection is lost.</summary>
    public void Connect(string url) => webSocketService.Connect(url, WebSocketService.DataType.String, WebSocketService.CustomHeaderType.Default);

    public void Close() => webSocketService.Close();
}
