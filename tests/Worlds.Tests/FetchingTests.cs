/*
 * Exercises file downloads and the polling of a settings file. The constructor starts the app and
 * a TCP listener on the loopback address, and the download tests queue one scripted reply with
 * Answer for each request they expect. Each test has its own folder, app and port, because xUnit
 * creates the class anew for every test. The polling test makes no network request: Files hands it
 * prepared texts instead.
 */
using System.Net;
using System.Net.Sockets;
using System.Text;

namespace Tesmira.Worlds;

public sealed class FetchingTests : IDisposable
{
    private readonly string _folder = Directory.CreateTempSubdirectory("worlds-tests-").FullName;
    /// <summary>
    /// Port 0 lets the system choose a free port, so Url is usable only after Start in the
    /// constructor.
    /// </summary>
    private readonly TcpListener _server = new(IPAddress.Loopback, 0);
    private readonly TestApp _app;

    public FetchingTests()
    {
        _app = TestApp.Start(new() { DataFolder = _folder });
        _server.Start();
    }

    private string Url => $"http://{_server.LocalEndpoint}/file";

    public void Dispose()
    {
        _app.Dispose();
        _server.Dispose();
        // The folder goes last, after the app that was given it as its DataFolder.
        Directory.Delete(_folder, recursive: true);
    }

    [Fact]
    public void A_local_file_is_not_downloaded()
    {
        var secret = Path.Combine(_folder, "secret");
        File.WriteAllText(secret, "secret");
        // File.Exists is also false for null, so the test accepts both no path and a path without
        // a file.
        Assert.False(File.Exists(_app.Finish(new WorldFileDownloader("files").LoadAsync(new Uri(secret).AbsoluteUri, default))));
    }

    [Fact]
    public void An_interrupted_download_keeps_the_old_file()
    {
        var downloader = new WorldFileDownloader("files") { EnableCompareSize = true };
        // A length above the size of the body makes the server hang up too early: "bet" with 6
        // promises three bytes that never come, and "good" must still be read.
        string Load(string body, int length)
        {
            Answer(body, length);
            return File.ReadAllText(_app.Finish(downloader.LoadAsync(Url, default), withinSeconds: 600));
        }

        Assert.Equal("good", Load("good", 4));
        Assert.Equal("good", Load("bet", 6));
        // The broken attempt must leave no partial file beside the good one.
        Assert.Single(Directory.GetFiles(downloader.DirectoryPath!));
        Assert.Equal("better", Load("better", 6));
    }

    [Fact]
    public void A_networks_sign_in_page_is_not_taken_for_a_film()
    {
        var downloader = new WorldFileDownloader("films");
        // The reply is complete, with all 6 bytes, so nothing but its content type tells it from a
        // film.
        Answer("<html>", 6, "text/html; charset=utf-8");
        Assert.False(File.Exists(_app.Finish(downloader.LoadAsync(Url, "mp4", default))));
    }

    [Fact]
    public void Polling_goes_on_after_a_faulty_file()
    {
        var applied = new List<int>();
        using var end = new CancellationTokenSource();
        // The second text fails to parse and the third makes the callback divide by zero. The 35 s
        // at an interval of 10 s cover all four texts, so 100 / 1 and 100 / 4 remain.
        var http = new Files("""{"share":1}""", "{ not json", """{"share":0}""", """{"share":4}""");
        new WorldSettingsPoller(http).PollAsync<Settings>(Url, 10, file => applied.Add(100 / file.Share), end.Token).Forget();
        _app.Seconds(35);
        end.Cancel();
        Assert.Equal([100, 25], applied);
    }

    private void Answer(string body, int length, string type = "text/plain") =>
        new Thread(() =>
        {
            using var client = _server.AcceptTcpClient();
            using var reader = new StreamReader(client.GetStream());
            // Reads the request up to the blank line that ends its headers, since closing a socket
            // with unread input can reset the connection and lose the reply. A null means that the
            // client hung up.
            while (reader.ReadLine() is not (null or "")) { }
            client
                .GetStream()
                .Write(
                    Encoding.ASCII.GetBytes($"HTTP/1.1 200 OK\r\nConnection: close\r\nContent-Type: {type}\r\nContent-Length: {length}\r\n\r\n{body}")
                );
        }).Start();

    private sealed record Settings(int Share, float PollingSeconds = 0) : IWorldSettingsFile;

    /// <summary>
    /// Gives out one text per request, in order, and has the real client parse it, so that bad JSON
    /// fails as it would in use.
    /// </summary>
    private sealed class Files(params string[] texts) : IHttpClient
    {
        private readonly Core.HttpClient _reader = new();
        private readonly Queue<string> _texts = new(texts);

        public Task<APIResponse<T>> RequestAsync<T>(
            HttpRequest request,
            Func<HttpResponse, T> read,
            IProgress<float>? progress,
            CancellationToken cancellationToken
        ) => Task.FromResult(EvaluateResponseJson<T>(_texts.Dequeue(), _ => true));

        public APIResponse<T> EvaluateResponseJson<T>(string json, Func<T, bool> validator) => _reader.EvaluateResponseJson(json, validator);

        APIResponse<T> IHttpClient.EvaluateResponseProtobuf<T>(byte[]? bytes) => throw new NotSupportedException();

        public void SetErrorFactory(Func<string, PumloError> errorFactory) { }
    }
}
