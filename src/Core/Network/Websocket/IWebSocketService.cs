namespace Tesmira.Core;

/// <summary>A connection that carries text both ways. Everything comes on the main thread.</summary>
public interface IWebSocketService
{
    /// <summary>Each time the socket has opened, also after a break.</summary>
    Observable<Unit> OnOpen { get; }
    Observable<string> OnReceive { get; }

    /// <summary>Each time the socket was closed or could not be opened; true when that is a failure.</summary>
    Observable<bool> OnClose { get; }

    /// <summary>Connects, and connects again after every break, until <see cref="Close"/>. A connection that is open already ends.</summary>
    void Connect(string url, WebSocketService.DataType dataType, WebSocketService.CustomHeaderType customHeaderType);
    void Close();
}
