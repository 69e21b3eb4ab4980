/*
 * Tests the websocket service against real servers on this machine: what it sends and receives,
 * when it reconnects, and which servers it talks to. Most tests connect it to a TinyServer whose
 * handler is EchoAsync, run frames until the connection is open, and then look at the events and
 * at the requests that the server kept. The certificate test needs TLS, so it brings its own
 * listener and plays the host that answers the service's questions.
 */
using System.Net;
using System.Net.Security;
using System.Net.Sockets;
using System.Net.WebSockets;
using System.Security.Cryptography;
using System.Security.Cryptography.X509Certificates;
using System.Text;

namespace Tesmira.Core;

public class WebSocketServiceTests
{
    /// <summary>
    /// The gateway's address decides which servers count as our own. SignedIn has to stay the first
    /// argument, because it also assigns the configuration that the second one passes on.
    /// </summary>
    private static WebSocketService Service(string gateway = "http://127.0.0.1/") =>
        new(
            GatewayTests.SignedIn(gateway, out var configuration),
            configuration,
            new WebSocketServiceListService(),
            new TestHost(),
            new NativeEventInputBroadcaster(new SceneObject("Host").Add<RawNativeMessageReceiver>().Broadcaster)
        );

    private static string AddressOf(TinyServer server) => server.Address.Replace("http:", "ws:");

    /// <summary>Sends back what comes, until the word "end": that closes with the code of this connection.</summary>
    private static async Task EchoAsync(HttpListenerContext context, int code)
    {
        using var socket = (await context.AcceptWebSocketAsync(null)).WebSocket;
        var buffer = new byte[100_000];
        while (true)
        {
            var length = 0;
            ValueWebSocketReceiveResult part;
            do
            {
                // A long message may come in several parts; each is written behind the previous
                // one until EndOfMessage.
                part = await socket.ReceiveAsync(buffer.AsMemory(length), default);
                length += part.Count;
            } while (!part.EndOfMessage);
            if (part.MessageType == WebSocketMessageType.Close || Encoding.UTF8.GetString(buffer, 0, length) == "end")
            {
                await socket.CloseAsync((WebSocketCloseStatus)code, null, default);
                return;
            }
            await socket.SendAsync(buffer.AsMemory(0, length), part.MessageType, true, default);
        }
    }

    [Theory]
    [InlineData(true, "Bearer secret-token")]
    [InlineData(false, null)]
    public void Texts_of_any_length_arrive_in_order_and_only_our_own_servers_get_the_session(bool isOurs, string? session)
    {
        using var app = TestApp.Start();
        using var server = new TinyServer(context => EchoAsync(context, 1000).Forget());
        var service = isOurs ? Service(server.Address) : Service();
        var received = new List<string>();
        service.OnReceive.Subscribe(received.Add);
        // Were this kept and sent after connecting, it would come back first and spoil the
        // comparison of the texts.
        service.SendMessage("lost, because nothing is open"u8.ToArray());
        service.Connect(AddressOf(server), WebSocketService.DataType.String, WebSocketService.CustomHeaderType.SarnetMotion);
        app.Finish(App.Frame.Until(() => service.Connected.CurrentValue));

        // Characters of several bytes, a text of 50,000 characters, and a short one after it,
        // which would show remains of the long one.
        string[] texts = ["おはよう", new('x', 50_000), "last"];
        foreach (var text in texts)
            service.SendMessage(text);
        app.Finish(App.Frame.Until(() => received.Count == 3));

        Assert.Equal(texts, received);
        var headers = server.Requests[0].Request.Headers;
        // Authorization is the one header here that depends on whose server it is; the other two
        // are expected in both cases.
        Assert.Equal(("anna", session, "motion"), (headers["X-NOBRIN-pumloID"], headers["Authorization"], headers["X-NOBRIN-SARNET-CHANNEL"]));
        service.Close();
        Assert.False(service.Connected.CurrentValue);
    }

    /// <summary>
    /// Code 1000 is no failure and 4001 is one, yet both lead to a new connection. 4003 is a
    /// failure after which the service stays closed.
    /// </summary>
    [Theory]
    [InlineData(1000, false, true)]
    [InlineData(4001, true, true)]
    [InlineData(4003, true, false)]
    public void The_close_code_decides_whether_a_connection_is_reopened(int code, bool failure, bool comesBack)
    {
        using var app = TestApp.Start();
        using var server = new TinyServer(context => EchoAsync(context, code).Forget());
        var service = Service();
        var closed = new List<bool>();
        service.OnClose.Subscribe(closed.Add);
        service.Connect(AddressOf(server), WebSocketService.DataType.Binary, WebSocketService.CustomHeaderType.Default);
        app.Finish(App.Frame.Until(() => service.Connected.CurrentValue));

        service.SendMessage("end"u8.ToArray());
        app.Finish(App.Frame.Until(() => closed.Count == 1));
        Assert.Equal([failure], closed);
        // Has to be false already, or the wait below would be satisfied by the old connection.
        Assert.False(service.Connected.CurrentValue);

        if (comesBack)
            app.Finish(App.Frame.Until(() => service.Connected.CurrentValue));
        else
            app.Seconds(3);
        // The server records a request for each connection attempt that reaches it, so 2 means the
        // first connection and one reopening.
        Assert.Equal(comesBack ? 2 : 1, server.Requests.Count);
        service.Close();
    }

    [Fact]
    public void A_failed_connection_is_retried_until_the_service_is_closed()
    {
        using var app = TestApp.Start();
        // Keeps the port from others, and does not listen.
        using var nobody = new Socket(AddressFamily.InterNetwork, SocketType.Stream, ProtocolType.Tcp);
        // Bound but not listening, the port refuses connections, so each attempt fails and raises
        // OnClose.
        nobody.Bind(new IPEndPoint(IPAddress.Loopback, 0));
        var service = Service();
        var closed = 0;
        service.OnClose.Subscribe(_ => closed++);
        service.Connect($"ws://{nobody.LocalEndPoint}/", WebSocketService.DataType.String, WebSocketService.CustomHeaderType.Default);
        app.Finish(App.Frame.Until(() => closed == 3));

        service.Close();
        // Long enough for another retry to show. The count also proves that Close itself raises no
        // OnClose.
        app.Seconds(3);
        Assert.Equal(3, closed);
    }

    /// <summary>
    /// An accepted certificate is asked about once, although the service connects twice. A refused
    /// one is asked about again at the second attempt.
    /// </summary>
    [Theory]
    [InlineData(true, 1)]
    [InlineData(false, 2)]
    public void Nothing_is_sent_to_a_server_whose_certificate_the_host_has_not_accepted(bool isAccepted, int questions)
    {
        using var app = TestApp.Start();
        using var certificate = new CertificateRequest(
            "CN=localhost",
            ECDsa.Create(ECCurve.NamedCurves.nistP256),
            HashAlgorithmName.SHA256
        ).CreateSelfSigned(DateTimeOffset.Now, DateTimeOffset.Now.AddDays(1));
        using var listener = new TcpListener(IPAddress.Loopback, 0);
        listener.Start();
        var host = new TestHost();
        var input = new NativeEventInputBroadcaster(new SceneObject("Host").Add<RawNativeMessageReceiver>().Broadcaster);
        var service = new WebSocketService(GatewayTests.SignedIn("http://127.0.0.1/", out var configuration), configuration, new(), host, input);
        // Serves two connections, one after the other. The first ends with a 404 or a refused
        // certificate, and both make the service try again.
        var requests = Task.Run(async () => new[] { await ServeAsync(), await ServeAsync() });
        service.Connect($"wss://{listener.LocalEndpoint}/", WebSocketService.DataType.String, WebSocketService.CustomHeaderType.Default);

        for (var i = 0; i < questions; i++)
        {
            app.Finish(App.Frame.Until(() => host.Events.Count > i));
            var asked = (Dictionary<string, object?>)((Dictionary<string, object?>)host.Events[i])["param"]!;
            Assert.Equal((Convert.ToBase64String(certificate.RawData), "127.0.0.1"), (asked["certificateChain"], asked["hostName"]));
            // The opposite verdict under a foreign request id comes first; if the service took it
            // for its own, the results below would be reversed.
            Answer("of another socket", !isAccepted);
            Answer(asked["requestId"], isAccepted);
        }
        Assert.Equal([isAccepted, isAccepted], app.Finish(requests));
        Assert.Equal(questions, host.Events.Count);
        service.Close();

        void Answer(object? requestId, bool success) =>
            input.ReceiveEventInput(
                new()
                {
                    EventName = NativeEventInput.Name.Security,
                    EventAction = NativeEventInput.Action.ResponseX509Verify,
                    Param = new Dictionary<string, object?> { ["requestId"] = requestId, ["success"] = success },
                }
            );

        async Task<bool> ServeAsync()
        {
            using var client = await listener.AcceptTcpClientAsync();
            using var secure = new SslStream(client.GetStream());
            try
            {
                await secure.AuthenticateAsServerAsync(certificate);
                // True when bytes of a request got through the encryption. After a refusal the
                // handshake or the read fails, or the read returns 0.
                var isAsked = await secure.ReadAsync(new byte[4096]) > 0;
                await secure.WriteAsync("HTTP/1.1 404 No\r\nConnection: close\r\nContent-Length: 0\r\n\r\n"u8.ToArray());
                return isAsked;
            }
            catch (Exception error) when (error is IOException or System.Security.Authentication.AuthenticationException)
            {
                return false;
            }
        }
    }

    [Theory]
    [InlineData("ws://example.com/comments/1")]
    [InlineData("http://127.0.0.1/")]
    [InlineData("")]
    public void Invalid_addresses_and_unencrypted_ones_of_other_machines_are_refused(string url)
    {
        using var app = TestApp.Start();
        var service = Service();
        var closed = new List<bool>();
        service.OnClose.Subscribe(closed.Add);
        service.Connect(url, WebSocketService.DataType.String, WebSocketService.CustomHeaderType.Default);
        // No frame has run since Connect, so the refusal is reported before Connect returns.
        Assert.Equal([true], closed);
        app.ExpectError(url);
    }
}
