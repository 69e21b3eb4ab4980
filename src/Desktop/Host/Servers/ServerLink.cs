using System.Diagnostics;
using System.Net;
using System.Net.Http.Headers;
using System.Net.Http.Json;
using System.Text.Json;
using Google.Protobuf;

namespace Tesmira.Desktop;

/// <summary>Who is signed in to the local servers, and their address.</summary>
/// <param name="SetAside">Damaged files that the servers found when they started.</param>
internal sealed record ServerSession(
    string Address,
    string SessionId,
    string SessionToken,
    string PumloId,
    string Xuid,
    string DeviceKey,
    string[] SetAside,
    AvatarImageHashKeys HashKeys
);

/// <summary>
/// The local servers of one data folder. Finds those that another program started, else starts them; they exit by themselves when
/// the last program disconnects.
/// </summary>
internal sealed class ServerLink : IDisposable
{
    private static readonly TimeSpan StartTimeout = TimeSpan.FromSeconds(20);

    /// <summary>If started servers exit at once, others are already starting there. This is how long those have to answer.</summary>
    private static readonly TimeSpan OtherServersTimeout = TimeSpan.FromSeconds(1);

    /// <summary>Long enough for a busy machine: giving up disconnects, and servers exit when their only program disconnects.</summary>
    private static readonly TimeSpan ConnectTimeout = TimeSpan.FromSeconds(10);
    private readonly string _dataFolder;
    private readonly System.Net.Http.HttpClient _http;
    private HttpResponseMessage? _alive;
    private string _user = "";

    private ServerLink(string dataFolder, string address, string key)
    {
        _dataFolder = dataFolder;
        // No timeout, since the response of "host/alive" never ends. All other calls have an IdleTimeout.
        _http = new System.Net.Http.HttpClient { BaseAddress = new Uri(address), Timeout = Timeout.InfiniteTimeSpan };
        _http.DefaultRequestHeaders.Authorization = new AuthenticationHeaderValue("Bearer", key);
    }

    /// <summary>Where the servers of this folder write their log.</summary>
    public static string LogOf(string dataFolder) => Path.Combine(dataFolder, "servers", "log.txt");

    /// <summary>Connects to the servers. Starts them if nobody answers and <paramref name="mayStart"/> allows it.</summary>
    public static async Task<ServerLink> OpenAsync(string dataFolder, bool mayStart, CancellationToken cancel)
    {
        Process? started = null;
        var startedAt = TimeSpan.Zero;
        var clock = Stopwatch.StartNew();
        while (true)
        {
            if (await TryConnectAsync(dataFolder, cancel) is { } link)
                return link;
            if (started is { HasExited: true, ExitCode: not 0 })
                throw new IOException($"{LogOf(dataFolder)}: {File.ReadLines(LogOf(dataFolder)).LastOrDefault()}");
            if (mayStart && (started is null || (started.HasExited && clock.Elapsed - startedAt > OtherServersTimeout)))
            {
                started = Start(dataFolder);
                startedAt = clock.Elapsed;
            }
            if (clock.Elapsed > StartTimeout)
                throw new TimeoutException("The local servers do not answer.");
            await Task.Delay(50, cancel).ConfigureAwait(false);
        }
    }

    public async Task<ServerSession> SignInAsync(HostOptions options, int? coins, CancellationToken cancel)
    {
        _user = Uri.EscapeDataString(options.User);
        var query = $"debug={options.IsDebug}&choosesAvatar={options.RequiresSignUp}{(coins is null ? "" : $"&coin={coins}")}";
        var reply = await SendAsync(HttpMethod.Post, $"host/session/{_user}?{query}", null, cancel);
        var session = await ReadAsync<ServerSession>(reply, cancel);
        return session with { Address = _http.BaseAddress!.ToString() };
    }

    /// <summary>Sends a GET request to one of the routes below "host".</summary>
    public async Task<T> GetAsync<T>(string path, CancellationToken cancel) =>
        await ReadAsync<T>(await SendAsync(HttpMethod.Get, "host/" + path, null, cancel), cancel);

    /// <summary>Sends a POST request to one of the routes below "host".</summary>
    public async Task PostAsync(string path, object body, CancellationToken cancel) =>
        await ReadAsync(await SendAsync(HttpMethod.Post, "host/" + path, JsonContent.Create(body), cancel), cancel);

    /// <summary>Sends a POST request to one of the routes below "host", and reads the response.</summary>
    public async Task<T> PostAsync<T>(string path, object body, CancellationToken cancel) =>
        await ReadAsync<T>(await SendAsync(HttpMethod.Post, "host/" + path, JsonContent.Create(body), cancel), cancel);

    /// <summary>Parses a response. If it is invalid, throws an <see cref="HttpRequestException"/>, as if no response had come.</summary>
    public static T Read<T>(Func<T> read)
    {
        try
        {
            return read();
        }
        catch (Exception error) when (error is JsonException or InvalidProtocolBufferException)
        {
            throw new HttpRequestException($"The answer cannot be read: {error.Message}", error);
        }
    }

    /// <summary>Calls the gateway as this user.</summary>
    public async Task<byte[]> CallAsync(ServerSession user, string path, object body, CancellationToken cancel)
    {
        HttpContent content = body is IMessage message ? new ByteArrayContent(message.ToByteArray()) : JsonContent.Create(body);
        using var request = new HttpRequestMessage(HttpMethod.Post, "gateway/api/" + path) { Content = content };
        request.Headers.Authorization = new AuthenticationHeaderValue("Bearer", user.SessionToken);
        using var reply = await SendAsync(request, cancel);
        return await ReadAsync(reply, cancel);
    }

    /// <summary>Gives the servers a command such as "coins 500" or "delay 2000", for the user who signed in.</summary>
    public async Task SendCommandAsync(string command)
    {
        var reply = await SendAsync(HttpMethod.Post, $"host/behave?user={_user}", new StringContent(command), CancellationToken.None);
        if (!reply.IsSuccessStatusCode)
            throw new FormatException(await reply.Content.ReadAsStringAsync());
    }

    /// <summary>The servers' log of requests and their results.</summary>
    public string ReadLog() => File.ReadAllText(LogOf(_dataFolder));

    /// <summary>Completes when the servers have stopped.</summary>
    public async Task WaitForEndAsync(CancellationToken cancel)
    {
        try
        {
            // This response doesn't end as long as the servers run.
            using var stream = await _alive!.Content.ReadAsStreamAsync(cancel);
            while (await stream.ReadAsync(new byte[16], cancel) > 0) { }
        }
        catch (Exception error) when (error is IOException or HttpRequestException)
        {
            App.Log.Info($"The local servers of {_dataFolder} have gone.");
        }
    }

    public void Dispose()
    {
        _alive?.Dispose();
        _http.Dispose();
    }

    /// <summary>If the servers refuse, the exception's message is meant for the user.</summary>
    private static async Task<byte[]> ReadAsync(HttpResponseMessage reply, CancellationToken cancel)
    {
        var body = await reply.Content.ReadAsByteArrayAsync(cancel);
        if (reply.StatusCode == HttpStatusCode.BadRequest && reply.Content.Headers.ContentType?.MediaType == "application/json")
        {
            var reason = Read(() => JsonSerializer.Deserialize<ServerErrorResponse>(body, JsonSerializerOptions.Web));
            throw new HttpRequestException(reason?.Payload?.Message ?? "", null, reply.StatusCode);
        }
        reply.EnsureSuccessStatusCode();
        return body;
    }

    private static async Task<T> ReadAsync<T>(HttpResponseMessage reply, CancellationToken cancel)
    {
        var body = await ReadAsync(reply, cancel);
        return Read(() => JsonSerializer.Deserialize<T>(body, JsonSerializerOptions.Web)!);
    }

    private async Task<HttpResponseMessage> SendAsync(HttpMethod method, string path, HttpContent? content, CancellationToken cancel)
    {
        using var request = new HttpRequestMessage(method, path) { Content = content };
        return await SendAsync(request, cancel);
    }

    /// <summary>Completes when the whole response has arrived.</summary>
    private Task<HttpResponseMessage> SendAsync(HttpRequestMessage request, CancellationToken cancel) =>
        IdleTimeout.WatchAsync(idleTimeout => _http.SendAsync(request, idleTimeout.Token), cancel);

    private static async Task<ServerLink?> TryConnectAsync(string dataFolder, CancellationToken cancel)
    {
        ServerLink? link = null;
        using var timeout = CancellationTokenSource.CreateLinkedTokenSource(cancel);
        timeout.CancelAfter(ConnectTimeout);
        try
        {
            // Read without an await, so that missing servers start before the window opens, not with its first frame. They must not start
            // meanwhile on another thread: a new process inherits pipes whose end the window's libraries wait for.
            if (File.ReadAllLines(Path.Combine(dataFolder, "servers", "address")) is not [var address, var key, ..])
                return null;
            link = new ServerLink(dataFolder, address, key);
            link._alive = await link._http.GetAsync("host/alive", HttpCompletionOption.ResponseHeadersRead, timeout.Token);
            link._alive.EnsureSuccessStatusCode();
            return link;
        }
        catch (Exception error)
            when (error is IOException or HttpRequestException or FormatException or NotSupportedException
                || (error is OperationCanceledException && !cancel.IsCancellationRequested)
            )
        {
            // No servers run, or killed ones left an address at which somebody else may listen by now, or the file is damaged.
            link?.Dispose();
            return null;
        }
    }

    private static Process Start(string dataFolder)
    {
        var program = Path.Combine(AppContext.BaseDirectory, "servers", "Tesmira.LocalServers");
        Directory.CreateDirectory(Path.Combine(dataFolder, "servers"));
        var start = new ProcessStartInfo(OperatingSystem.IsWindows() ? program + ".exe" : program)
        {
            ArgumentList = { "--data", dataFolder, "--content", AppSetup.ContentFolder, "--log", LogOf(dataFolder) },
            UseShellExecute = false,
        };
        return Process.Start(start) ?? throw new InvalidOperationException("The local servers could not be started.");
    }
}
