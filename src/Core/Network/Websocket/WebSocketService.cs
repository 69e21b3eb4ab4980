using System.Net.WebSockets;
using System.Text;

namespace Tesmira.Core;

/// <summary>A websocket for text or bytes. Connections to our own servers carry the user's session. Lives on the main thread.</summary>
public sealed class WebSocketService
{
    /// <summary>The standard's code for a connection that never opened. It is not sent, only reported on this side.</summary>
    public const int FailedToHandshake = 1015;

    /// <summary>The standard's code for a connection that ended without a close frame. It is not sent, only reported on this side.</summary>
    public const int AbnormalSocketClose = 1006;

    /// <summary>Codes from 4000 to 4999 are the servers' own.</summary>
    public const int CloseForNoPumloId = 4001;
    public const int CloseForNoRoom = 4003;

    private readonly AppDataHolder _appDataHolder;
    private readonly IConfiguration _configuration;
    private readonly WebSocketAutoReconnect _webSocketAutoReconnect;
    private readonly Subject<Unit> _onOpen = new();
    private readonly Subject<string> _onReceive = new();
    private readonly Subject<ReadOnlyMemory<byte>> _onReceiveRaw = new();
    private readonly Subject<bool> _onClose = new();
    private readonly Subject<string> _onLog = new();
    private readonly ReactiveProperty<bool> _connected = new(false);
    private DataType _dataType;
    private Task _lastSend = Task.CompletedTask;

    public WebSocketService(
        AppDataHolder appDataHolder,
        IConfiguration configuration,
        WebSocketServiceListService list,
        INativeInterfaceOutput nativeInterfaceOutput,
        NativeEventInputBroadcaster nativeEventInputBroadcaster
    )
    {
        _appDataHolder = appDataHolder;
        _configuration = configuration;
        _webSocketAutoReconnect = new WebSocketAutoReconnect(new HostCertificateCheck(nativeInterfaceOutput, nativeEventInputBroadcaster));
        _webSocketAutoReconnect.OnOpen.Subscribe(_ => HandleOpen());
        _webSocketAutoReconnect.OnMessage.Subscribe(Receive);
        _webSocketAutoReconnect.OnClose.Subscribe(close => HandleClose(close.Code, close.Reason));
        _webSocketAutoReconnect.OnError.Subscribe(error => Log($"OnError : {error} : {error.Message}"));
        _webSocketAutoReconnect.OnLog.Subscribe(Log);
        list.Register(this);
    }

    /// <summary>How messages are published, whatever the type of their frames.</summary>
    public enum DataType
    {
        String,
        Binary,
    }

    /// <summary>What the server must know about the connection besides the session.</summary>
    public enum CustomHeaderType
    {
        Default,
        Collab,
        SarnetMotion,
        SarnetAudio,
    }

    public Observable<Unit> OnOpen => _onOpen;
    public Observable<string> OnReceive => _onReceive;

    /// <summary>The bytes are valid only during the call.</summary>
    public Observable<ReadOnlyMemory<byte>> OnReceiveRaw => _onReceiveRaw;

    /// <summary>Each time the socket was closed or could not be opened; true when that is a failure.</summary>
    public Observable<bool> OnClose => _onClose;
    public Observable<Exception> OnError => _webSocketAutoReconnect.OnError;

    /// <summary>What happens to the connection, for developers.</summary>
    public Observable<string> OnLog => _onLog;
    public ReadOnlyReactiveProperty<bool> Connected => _connected;

    /// <summary>Null without a socket.</summary>
    public WebSocketState? State => _webSocketAutoReconnect.WebSocket?.State;
    public bool CanSendMessage => _webSocketAutoReconnect.WebSocket is { State: WebSocketState.Open };

    /// <summary>Whether earlier messages are still being sent.</summary>
    public bool IsSending => !_lastSend.IsCompleted;

    /// <summary>Empty while the service is closed.</summary>
    public string Url => _webSocketAutoReconnect.Url;
    public long BytesSent { get; private set; }
    public long BytesReceived { get; private set; }

    private Uri Gateway => new(_configuration.AppGatewayServerUrl);

    /// <summary>Connects, and connects again after every break, until <see cref="Close"/>. Closes an open connection first.</summary>
    public void Connect(string url, DataType dataType, CustomHeaderType customHeaderType)
    {
        Close();
        _dataType = dataType;
        if (!WebAddress.TryReadSocket(url, out var address))
        {
            App.Log.Error($"'{url}' is no address of a safe websocket.");
            _onClose.OnNext(true);
            return;
        }
        // Servers that were away may return on another port, and with a new session.
        var followsGateway = IsSameServer(address, Gateway);
        _webSocketAutoReconnect.Start(() =>
        {
            var now = followsGateway ? new UriBuilder(address) { Port = Gateway.Port }.Uri : address;
            return (now, SetupHeaders(now, customHeaderType));
        });
    }

    public void Close()
    {
        _webSocketAutoReconnect.Stop();
        _connected.Value = false;
    }

    /// <summary>Without an open connection the text is lost.</summary>
    public void SendMessage(string json) => Send(Encoding.UTF8.GetBytes(json), WebSocketMessageType.Text);

    /// <summary>Sends bytes, which must not change afterwards; without an open connection they are lost.</summary>
    public void SendMessage(ReadOnlyMemory<byte> bytes) => Send(bytes, WebSocketMessageType.Binary);

    private static bool IsSameServer(Uri one, Uri other) => one.IdnHost == other.IdnHost && one.Port == other.Port;

    private void Send(ReadOnlyMemory<byte> bytes, WebSocketMessageType type)
    {
        if (CanSendMessage)
            _lastSend = SendAfterAsync(_lastSend, _webSocketAutoReconnect.WebSocket!, bytes, type);
    }

    private async Task SendAfterAsync(Task previous, ClientWebSocket socket, ReadOnlyMemory<byte> bytes, WebSocketMessageType type)
    {
        await previous;
        try
        {
            await socket.SendAsync(bytes, type, endOfMessage: true, CancellationToken.None);
            BytesSent += bytes.Length;
        }
        catch (Exception error) when (error is WebSocketException or ObjectDisposedException or OperationCanceledException)
        {
            // The receiving side notices the break too, and connects again.
            Log("Send-Exception:" + error);
        }
    }

    private void HandleOpen()
    {
        Log("OnOpen");
        _onOpen.OnNext(Unit.Default);
        _connected.Value = CanSendMessage;
    }

    private void Receive(ReadOnlyMemory<byte> message)
    {
        BytesReceived += message.Length;
        if (_dataType == DataType.Binary)
            _onReceiveRaw.OnNext(message);
        else
            _onReceive.OnNext(Encoding.UTF8.GetString(message.Span));
    }

    private void HandleClose(int code, string reason)
    {
        Log("OnClose");
        // The room is gone, so connecting again would lead nowhere.
        if (code == CloseForNoRoom)
            _webSocketAutoReconnect.Stop();
        var cause = code switch
        {
            AbnormalSocketClose => nameof(AbnormalSocketClose),
            CloseForNoPumloId => nameof(CloseForNoPumloId),
            CloseForNoRoom => nameof(CloseForNoRoom),
            >= 4000 and <= 4999 => "Server Error",
            _ => null,
        };
        if (cause is not null)
            Log($"WebSocket Closed For {cause}({code})");
        _onClose.OnNext(cause is not null || code == FailedToHandshake);
        Log($"WebSocket OnClose / [{code}] {reason}");
        _connected.Value = false;
    }

    private void Log(string message) => _onLog.OnNext(message);

    private Dictionary<string, string> SetupHeaders(Uri address, CustomHeaderType type)
    {
        var headers = new Dictionary<string, string> { ["X-NOBRIN-GID"] = _appDataHolder.Xuid };
        if (type == CustomHeaderType.Collab)
            headers["X-NOBRIN-CLIENT-IDENTIFIER"] = "broadcaster";
        if (type is CustomHeaderType.SarnetMotion or CustomHeaderType.SarnetAudio)
            headers["X-NOBRIN-SARNET-CHANNEL"] = type == CustomHeaderType.SarnetMotion ? "motion" : "audio";
        headers["X-NOBRIN-pumloID"] = _appDataHolder.IsPumloLogin ? _appDataHolder.PumloId : "noLogin";
        // The URL comes from a server's response, so only the configured servers get the session.
        if (_appDataHolder.IsPumloLogin && (IsSameServer(address, Gateway) || IsSameServer(address, new Uri(_configuration.FendleServerUrl))))
            headers["Authorization"] = "Bearer " + _appDataHolder.SessionToken;
        if (_configuration.HttpHeaderDestination != "")
            headers["X-PUMLO-DESTINATION"] = _configuration.HttpHeaderDestination;
        headers["Accept-Language"] = Localizer.GetLanguageString();
        return headers;
    }
}
