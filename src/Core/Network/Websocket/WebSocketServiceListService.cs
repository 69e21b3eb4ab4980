namespace Tesmira.Core;

/// <summary>Every socket service that was ever created, for code that measures or shows the traffic.</summary>
public sealed class WebSocketServiceListService
{
    private readonly List<WebSocketService> _webSocketServices = [];

    public void Register(WebSocketService webSocketService) => _webSocketServices.Add(webSocketService);

    public IReadOnlyList<WebSocketService> GetAllWebSocketServices() => _webSocketServices;

    /// <summary>Bytes of all services since the start.</summary>
    public (long Sent, long Received) GetTotalTraffic() =>
        (_webSocketServices.Sum(static service => service.BytesSent), _webSocketServices.Sum(static service => service.BytesReceived));
}
