using System.Text.Json;
using System.Text.Json.Nodes;

namespace Tesmira.Fishing;

/// <summary>The servers that a developer can choose between.</summary>
public enum VodoApiServerType
{
    Dev1,
    Dev2,
    Dev3,
    Dev4,
    Dev5,
    Local,
    Prod,
}

/// <summary>
/// The session's channel to its game server: a stream for each key, the heartbeat, and a check for silence. The streams outlive connections, and
/// deliver on the main thread.
/// </summary>
public sealed class VodoDedicatedGameService(Preference preference) : IDisposable
{
    public const string ServerTypeKey = "vodo_development_api_server";

    /// <summary>
    /// The server answers each heartbeat, so that a link falls silent only when it is lost. Frames that hung don't count in full: no heartbeat
    /// was sent meanwhile, and answers may still wait to be read.
    /// </summary>
    private const float MaxSilentSeconds = 5;
    private const float HeartbeatSeconds = 2;
    private const float MatchResultTimeoutSeconds = 5;

    /// <summary>These concern one connection, not the game that viewers see.</summary>
    private static readonly string[] ProxyIgnoredKeys = ["signal", "snap_shot"];

    private readonly Dictionary<string, Subject<JsonNode?>> _streams = [];
    private readonly CompositeDisposable _connected = [];
    private (string HostName, int Port) _server = ("", 0);
    private DedicatedGameServerService? _link;
    private Subject<bool> _errors = new();
    private Action<string>? _sendToViewers;
    private IDisposable? _ownerSubscription;
    private double _lastMessageTime;
    private double _lastHeartbeatTime = double.NegativeInfinity;

    /// <summary>True if connecting failed, false if the link broke later. Each connect creates a new stream: subscribe after starting one.</summary>
    public Observable<bool> OnError => _errors;

    public static VodoApiServerType GetDefaultApiServerType() => VodoApiServerType.Dev2;

    public void SetDGSConnectParam(string hostName, int port) => _server = (hostName, port);

    public async Task<bool> ConnectToGameServer(string authToken, string pumloId)
    {
        _errors.Dispose(callOnCompleted: false);
        _errors = new();
        Disconnect();
        var serverType = (VodoApiServerType)preference.GetInt(ServerTypeKey, (int)GetDefaultApiServerType());
        var link = new DedicatedGameServerService();
        _link = link;
        try
        {
            await link.Connect(_server.HostName, _server.Port, new HandShakeSchema(authToken, pumloId, serverType.ToString().ToLowerInvariant()));
        }
        catch (Exception error)
        {
            // A refusal can come at once, before the caller has subscribed to the errors.
            await App.Frame.Next();
            if (_link == link)
                Fail(whileConnecting: true, $"connection failed: {error.Message}");
            return false;
        }
        // The server has just answered the handshake.
        _lastMessageTime = App.Time.UnscaledNow;
        App.Frame.Each(Stage.Update).Subscribe(_ => CheckHealth()).AddTo(_connected);
        link.OnReceivedError.Subscribe(error => Fail(whileConnecting: false, $"disconnected because of error {error.Message}")).AddTo(_connected);
        link.OnNewData.Subscribe(Receive).AddTo(_connected);
        return true;
    }

    /// <summary>The payloads of a key from now on; null for one that is no object or array.</summary>
    public Observable<JsonNode?> DgsObservable(string key) => _streams.TryGetValue(key, out var stream) ? stream : _streams[key] = new();

    /// <summary>The payloads of a key, read as records.</summary>
    public Observable<T> Messages<T>(string key)
        where T : class => DgsObservable(key).Where(value => value is JsonObject).Select(value => value.Deserialize<T>(GameJson.Format)!);

    /// <summary>Does nothing while there is no link.</summary>
    public void SendKeyValueParam(DGSKeyValueParam message) => _link?.SendData(message);

    /// <inheritdoc cref="SendKeyValueParam(DGSKeyValueParam)"/>
    public void SendKeyValueParam(string key, object? value) => SendKeyValueParam(new DGSKeyValueParam(key, value));

    public void SendEventPopParam(GameEvent gameEvent)
    {
        gameEvent.IsAcknowledged = true;
        SendKeyValueParam("event_pop", new { gameEvent.EventId });
    }

    /// <summary>The server sends the swimming fish whose ids are not in this list, and viewers get them too.</summary>
    public void RequestMissingFish(IReadOnlyCollection<int> known) => SendKeyValueParam("fish_check_list", new { FishShadowIdList = known });

    /// <summary>Ends the match and waits for the server's answer.</summary>
    /// <exception cref="TimeoutException">No answer came within five seconds.</exception>
    public async Task SendMatchResult()
    {
        if (_link is null)
            return;
        var answered = false;
        using var subscription = DgsObservable("match_result_response").Subscribe(_ => answered = true);
        SendKeyValueParam("match_result", null);
        if (!await App.Frame.Until(() => answered, MatchResultTimeoutSeconds))
            throw new TimeoutException("The game server did not answer the end of the match.");
    }

    /// <summary>On the owner's device: passes on, as JSON text, each message that viewers need.</summary>
    public void EnableProxyServer(Action<string> sendToViewers) => _sendToViewers = sendToViewers;

    /// <summary>On a viewer's device: receives the owner's messages as if the server had sent them.</summary>
    public void EnableProxyClient(Observable<string?> fromOwner) => _ownerSubscription ??= fromOwner.Subscribe(text => Receive(ParseObject(text)));

    public void Disconnect()
    {
        var link = _link;
        _link = null;
        _connected.Clear();
        link?.Destroy();
    }

    public void Dispose()
    {
        Disconnect();
        _ownerSubscription?.Dispose();
        _errors.Dispose(callOnCompleted: false);
    }

    private void Receive(JsonObject? message)
    {
        if (message?["key"]?.ToString() is not { } key)
            return;
        _lastMessageTime = App.Time.UnscaledNow;
        var value = message["value"];
        if (_streams.TryGetValue(key, out var stream))
        {
            if (key == "error" && !message.ContainsKey("value"))
                return;
            // The value of an error may be a string that holds its JSON object.
            stream.OnNext(
                value is JsonObject or JsonArray ? value
                : key == "error" ? ParseObject(value?.ToString())
                : null
            );
        }
        if (!ProxyIgnoredKeys.Contains(key))
            _sendToViewers?.Invoke(message.ToJsonString());
    }

    private void CheckHealth()
    {
        var now = App.Time.UnscaledNow;
        if (now - _lastMessageTime > MaxSilentSeconds)
            Fail(whileConnecting: false, "disconnected because of silence");
        else if (now - _lastHeartbeatTime >= HeartbeatSeconds)
        {
            _lastHeartbeatTime = now;
            SendKeyValueParam("heart_beat", "");
        }
    }

    private void Fail(bool whileConnecting, string reason)
    {
        App.Log.Warning("Game server: " + reason);
        Disconnect();
        _errors.OnNext(whileConnecting);
    }

    private static JsonObject? ParseObject(string? text)
    {
        try
        {
            return text is null ? null : JsonNode.Parse(text) as JsonObject;
        }
        catch (JsonException)
        {
            return null;
        }
    }
}
