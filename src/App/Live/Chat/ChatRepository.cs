using System.Text.Json;

namespace Tesmira.Features;

/// <summary>The connection to the comment server of one live.</summary>
public sealed class ChatRepository(WebSocketService webSocketService)
{
    /// <summary>What cannot be read is left out.</summary>
    public Observable<ChatReceiveData> OnReceiveData => webSocketService.OnReceive.Select(Read).Where(static data => data is not null)!;

    /// <summary>Connects, and connects again after every break.</summary>
    public void Connect(string url) => webSocketService.Connect(url, WebSocketService.DataType.String, WebSocketService.CustomHeaderType.Default);

    public void Close() => webSocketService.Close();

    private static ChatReceiveData? Read(string text)
    {
        try
        {
            return ServerJson.Read<ChatReceiveData>(text);
        }
        catch (JsonException)
        {
            return null;
        }
    }
}
