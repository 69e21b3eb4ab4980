/*
 * Checks MediaPlayer and WebView against real programs, with a clip and pages made by the tests
 * themselves. The constructor starts an app and a small local web server, which answers on pool
 * threads and notes each requested path in a queue. The helper Until joins both sides: it runs
 * frames and sleeps in turn until a condition holds, because the outside programs go by real time
 * while the app moves only with its frames.
 */
using System.Collections.Concurrent;
using System.Diagnostics;
using System.Net;
using System.Net.Sockets;
using System.Text;

/// <summary>With the machine's own libmpv and Chromium, which go by the wall clock. Skipped where they are absent.</summary>
public sealed class PlayerAndPageTests : IDisposable
{
    private readonly string _folder = Directory.CreateTempSubdirectory("media-").FullName;
    /// <summary>
    /// Port 0 lets the system pick a free port, so Site is right only after Start.
    /// </summary>
    private readonly TcpListener _server = new(IPAddress.Loopback, 0);
    private readonly ConcurrentQueue<string> _asked = new();
    private readonly TestApp _app;

    public PlayerAndPageTests()
    {
        _app = TestApp.Start(new() { DataFolder = _folder });
        _server.Start();
        // On the pool, because awaits begun on the main thread would resume only when frames run.
        Task.Run(ServeAsync);
    }

    private string Site => $"http://{_server.LocalEndpoint}";

    public void Dispose()
    {
        _app.Dispose();
        _server.Dispose();
        try
        {
            Directory.Delete(_folder, recursive: true);
        }
        catch (IOException)
        {
            // A browser that is just dying may still write to its profile.
        }
    }

    [Fact]
    public void Seeking_shows_the_frame_at_that_time_and_an_address_cannot_open_a_local_file()
    {
        Assert.SkipUnless(MediaPlayer.IsInstalled, "Needs libmpv.");
        var file = Path.Combine(_folder, "clip.mp4");
        var player = new SceneObject("Screen").Add<MediaPlayer>();
        // Two seconds of red, then two of blue, so one pixel tells which half of the clip is
        // shown.
        using (var ffmpeg = new Ffmpeg("-f", "lavfi", "-i", "color=red:s=64x36:d=2[a];color=blue:s=64x36:d=2[b];[a][b]concat", file))
            Wait(ffmpeg.RunAsync(_ => { }));

        player.OpenFile(file);
        Until(() => player.IsReady && player.Texture != null);
        Assert.Equal((true, 4f), (player.Texture!.Pixels[0] > 200, player.SeekableRange.End));
        player.Seek(2);
        Until(() => !player.IsSeeking && player.Texture!.Pixels[2] > 200);

        // The same path that OpenFile accepts has to fail here. The last address does answer, but
        // with a page instead of a video.
        foreach (var address in (string[])[file, new Uri(file).AbsoluteUri, "av://lavfi:color=red", Site + "/no-video"])
        {
            player.Open(address, play: true);
            Until(() => player.Error is not null || player.IsReady);
            Assert.False(player.IsReady, address);
        }
    }

    [Fact]
    public void A_forbidden_address_is_never_requested_and_a_crashed_browser_starts_again()
    {
        Assert.SkipUnless(WebView.IsInstalled, "Needs Chromium.");
        var view = Open();
        var refused = new List<string>();
        var isLost = false;
        view.Refused.Subscribe(refused.Add);
        view.Lost.Subscribe(_ => isLost = true);

        // MayOpen would let this address pass, as it lacks the word, so the view itself must turn
        // it away. It is not listed in refused, which holds just the redirect target.
        view.Load("file:///etc/passwd");
        view.Load(Site + "/redirect");
        Until(() => refused.Count > 0);
        Assert.Equal((Site + "/forbidden", Site + "/page"), (refused.Single(), view.Url));
        // Covers the frame inside the page as well as the redirect target, since both paths
        // contain the word.
        Assert.DoesNotContain(_asked, path => path.Contains("forbidden"));

        Process.GetProcessById(WebBrowser.Shared.Value.ProcessId!.Value).Kill(entireProcessTree: true);
        Until(() => isLost);
        Open();
    }

    /// <summary>A red page, with a frame in it that is forbidden too.</summary>
    private WebView Open()
    {
        var canvas = new SceneObject("Board");
        canvas.Add<Canvas>().Place = CanvasPlace.World;
        canvas.Rect.SetSize(new(200, 300));
        var image = canvas.Add<TextureImage>();
        var view = canvas.Add<WebView>();
        var isLoaded = false;
        view.Visible = true;
        view.MayOpen = url => !url.Contains("forbidden");
        view.Progress.Subscribe(progress => isLoaded = progress == WebProgress.Finished);
        Until(() => view.IsInitialized);
        view.Load(Site + "/page");
        // Finished alone is not enough: the picture must have its full size, 200 by 300 pixels of
        // 4 bytes, and its first pixel must be red.
        Until(() => isLoaded && image.Texture != null && ((ImageTexture)image.Texture).Pixels is [> 200, < 50, ..] and { Length: 200 * 300 * 4 });
        return view;
    }

    private void Wait(Task task) => Until(() => task.IsCompletedSuccessfully);

    private void Until(Func<bool> holds)
    {
        var waited = Stopwatch.StartNew();
        while (!holds())
        {
            Assert.True(waited.Elapsed < TimeSpan.FromMinutes(3), "It never came to that.");
            _app.Frames();
            Thread.Sleep(10);
        }
    }

    private async Task ServeAsync()
    {
        // Answers are not awaited, so one slow connection cannot hold up the next.
        while (true)
            _ = AnswerAsync(await _server.AcceptTcpClientAsync());
    }

    private async Task AnswerAsync(TcpClient client)
    {
        using var reader = new StreamReader(client.GetStream());
        // "GET /page HTTP/1.1" gives "/page".
        var path = (await reader.ReadLineAsync())!.Split(' ')[1];
        while (await reader.ReadLineAsync() is not (null or "")) { }
        _asked.Enqueue(path);
        // The status text carries a header line along. No length is sent, so closing the
        // connection marks the end of the body.
        var status = path == "/redirect" ? "302 Found\r\nLocation: /forbidden" : "200 OK\r\nContent-Type: text/html";
        await client
            .GetStream()
            .WriteAsync(
                Encoding.ASCII.GetBytes($"HTTP/1.1 {status}\r\nConnection: close\r\n\r\n<body bgcolor=red><iframe width=50 src=/forbidden-frame>")
            );
    }
}
