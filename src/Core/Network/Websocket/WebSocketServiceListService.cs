namespace Tesmira.Core;

/// <summary>Every socket service that was ever made, for those who measure or show the traffic.</summary>
public sealed class WebSocketServiceListService
{
    private readonly List<WebSocketService> _webSocketServices = [];

    public void Register(WebSocketService webSocketService) => _webSocketServices.Add(webSocketService);

    public IReadOnlyList<WebSocketService> GetAllWebSocketServices() => _webSocketServices;
}
