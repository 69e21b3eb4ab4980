using System.Net;
using System.Net.Sockets;
using System.Text;

namespace Tesmira.Core;

/// <summary>A real server on this machine that answers every request in one way and keeps what it was asked.</summary>
internal sealed class TinyServer : IDisposable
{
    private readonly HttpListener _listener;

    public TinyServer(Action<HttpListenerContext> handler)
    {
        (_listener, Address) = Listen();
        _ = Task.Run(async () =>
        {
            while (_listener.IsListening)
            {
                var context = await _listener.GetContextAsync();
                using var reader = new StreamReader(context.Request.InputStream);
                Requests.Add((context.Request, await reader.ReadToEndAsync()));
                handler(context);
            }
        });
    }

    /// <summary>A listener cannot ask for any free port. One that was free may be taken by somebody else before it listens; then it tries another.</summary>
    private static (HttpListener Listener, string Address) Listen()
    {
        while (true)
        {
            using var probe = new TcpListener(IPAddress.Loopback, 0);
            probe.Start();
            var address = $"http://127.0.0.1:{((IPEndPoint)probe.LocalEndpoint).Port}/";
            probe.Stop();
            var listener = new HttpListener();
            listener.Prefixes.Add(address);
            try
            {
                listener.Start();
                return (listener, address);
            }
            catch (HttpListenerException)
            {
                listener.Close();
            }
        }
    }

    public string Address { get; }

    public List<(HttpListenerRequest Request, string Body)> Requests { get; } = [];

    public static void Answer(HttpListenerContext context, int status, string body, string type = "application/json") =>
        Answer(context, status, Encoding.UTF8.GetBytes(body), type);

    public static void Answer(HttpListenerContext context, int status, byte[] body, string type)
    {
        context.Response.StatusCode = status;
        context.Response.ContentType = type;
        context.Response.Close(body, willBlock: true);
    }

    public void Dispose()
    {
        try
        {
            _listener.Close();
        }
        catch (ObjectDisposedException)
        {
            // The listener stumbles over a websocket that the other side is closing at this moment.
        }
    }
}
