using System.Net.WebSockets;
using System.Text;

namespace Tesmira.Core;

/// <summary>A connection to one of our servers for text or bytes, signed with the session. Lives on the main thread.</summary>
public sealed class WebSocketService
{
    public const int FailedToHandshake = 1015;
    public const int AbnormalSocketClose = 1006;
    public const int CloseForNoRoom = 4003;

    private readonly AppDataHolder _appDataHolder;
    private readonly IConfiguration _configuration;
    private readonly WebSocketAutoReconnect _webSocketAutoReconnect = new();
    private readonly Subject<string> _onReceive = new();
    private readonly Subject<ReadOnlyMemory<byte>> _onReceiveRaw = new();
    private readonly Subject<bool> _onClose = new();
    private readonly ReactiveProperty<bool> _connected = new(false);
    private DataType _dataType;
    private Task _lastSend = Task.CompletedTask;

    public WebSocketService(AppDataHolder appDataHolder, IConfiguration configuration)
    {
        _appDataHolder = appDataHolder;
        _configuration = configuration;
        _webSocketAutoReconnect.OnOpen.Subscribe(_ => _connected.Value = true);
        _webSocketAutoReconnect.OnMessage.Subscribe(Receive);
        _webSocketAutoReconnect.OnClose.Subscribe(HandleClose);
    }

    /// <summary>What the connection carries, whatever kind of frames it comes in.</summary>
    public enum DataType
    {
        String,
        Binary,
    }

    /// <summary>What the server must know about the connection beside the session.</summary>
    public enum CustomHeaderType
    {
        Default,
        SarnetMotion,
    }

    public Observable<string> OnReceive => _onReceive;

    /// <summary>The bytes are valid only during the call.</summary>
    public Observable<ReadOnlyMemory<byte>> OnReceiveRaw => _onReceiveRaw;

    /// <summary>Each time the socket was closed or could not be opened; true when that is a failure.</summary>
    public Observable<bool> OnClose => _onClose;
    public ReadOnlyReactiveProperty<bool> Connected => _connected;
    public bool CanSendMessage => _webSocketAutoReconnect.WebSocket is { State: WebSocketState.Open };

    /// <summary>Connects, and connects again after every break, until <see cref="Close"/>. A connection that is open already ends.</summary>
    public void Connect(string url, DataType dataType, CustomHeaderType customHeaderType)
    {
        Close();
        _dataType = dataType;
        if (WebAddress.TryReadSocket(url, out var address))
        {
            _webSocketAutoReconnect.Start(address, MakeHeaders(customHeaderType));
            return;
        }
        App.Log.Error($"'{url}' is no address of a safe websocket.");
        _onClose.OnNext(true);
    }

    public void Close()
    {
        _webSocketAutoReconnect.Stop();
        _connected.Value = false;
    }

    /// <summary>Sends bytes, which must not change afterwards; without an open connection they are lost.</summary>
    public void SendMessage(ReadOnlyMemory<byte> bytes)
    {
        if (CanSendMessage)
            _lastSend = SendAfterAsync(_lastSend, _webSocketAutoReconnect.WebSocket!, bytes);
    }

    private static async Task SendAfterAsync(Task before, ClientWebSocket socket, ReadOnlyMemory<byte> bytes)
    {
        await before;
        try
        {
            await socket.SendAsync(bytes, WebSocketMessageType.Binary, endOfMessage: true, CancellationToken.None);
        }
        catch (Exception error) when (error is WebSocketException or ObjectDisposedException or OperationCanceledException)
        {
            // The receiving side notices the break too, and connects again.
        }
    }

    private void Receive(ReadOnlyMemory<byte> message)
    {
        if (_dataType == DataType.Binary)
            _onReceiveRaw.OnNext(message);
        else
            _onReceive.OnNext(Encoding.UTF8.GetString(message.Span));
    }

    private void HandleClose(int code)
    {
        if (code == CloseForNoRoom)
            _webSocketAutoReconnect.Stop();
        _connected.Value = false;
        _onClose.OnNext(code is AbnormalSocketClose or FailedToHandshake or (>= 4000 and <= 4999));
    }

    private Dictionary<string, string> MakeHeaders(CustomHeaderType type)
    {
        var signedIn = _appDataHolder.IsPumloLogin;
        var headers = new Dictionary<string, string>
        {
            ["X-NOBRIN-GID"] = _appDataHolder.Xuid,
            ["X-NOBRIN-pumloID"] = signedIn ? _appDataHolder.PumloId : "noLogin",
            ["Accept-Language"] = Localizer.GetLanguageString(),
        };
        if (type == CustomHeaderType.SarnetMotion)
            headers["X-NOBRIN-SARNET-CHANNEL"] = "motion";
        if (signedIn)
            headers["Authorization"] = "Bearer " + _appDataHolder.SessionToken;
        if (_configuration.HttpHeaderDestination != "")
            headers["X-PUMLO-DESTINATION"] = _configuration.HttpHeaderDestination;
        return headers;
    }
}
