using System.Text.Json;
using PuppeteerSharp;
using SkiaSharp;

namespace Engine;

/// <summary>Called on the browser's threads.</summary>
internal interface IWebTabListener
{
    Task<bool> MayOpenAsync(string url, bool isMainFrame);

    void OnNavigated(string url, bool isReachable);

    void OnLoading(bool isLoading);

    /// <summary>The page or the whole browser has crashed.</summary>
    void OnLost();
}

/// <summary>One page of the browser, and the frames that it renders. Calls to a closed tab do nothing.</summary>
internal sealed class WebTab : IDisposable
{
    private const int JpegQuality = 85;

    /// <summary>Wait before a frame is acknowledged, since the page then draws the next. Without it, an animated page takes three cores.</summary>
    private static readonly TimeSpan FramePause = TimeSpan.FromMilliseconds(50);

    /// <summary>The last frame of a movement can be lost, so a screenshot is requested after this silence.</summary>
    private static readonly TimeSpan LastFrameDelay = TimeSpan.FromMilliseconds(250);

    private readonly CancellationTokenSource _closed = new();
    private readonly Lock _drawing = new();
    private readonly IPage _page;
    private readonly ICDPSession _channel;
    private string _lastFrame = "";
    private int _frameCount;

    private WebTab(IPage page, ICDPSession channel, string frameId, IWebTabListener listener)
    {
        _page = page;
        _channel = channel;
        FrameId = frameId;
        Listener = listener;
        channel.MessageReceived += (_, message) => HandleMessage(message.MessageID, message.MessageData);
        // A dialog blocks its page until it is answered, and here nobody can see it.
        page.Dialog += (_, dialogEvent) =>
            IgnoreFailure(dialogEvent.Dialog.DialogType == DialogType.BeforeUnload ? dialogEvent.Dialog.Accept() : dialogEvent.Dialog.Dismiss());
        page.Error += (_, _) => Lose();
    }

    public string FrameId { get; }
    public IWebTabListener Listener { get; }
    public StreamedTexture Picture { get; } = new();
    public CancellationToken Closed => _closed.Token;

    public static async Task<WebTab> OpenAsync(IBrowser browser, IWebTabListener listener)
    {
        var page = await browser.NewPageAsync();
        var channel = await page.CreateCDPSessionAsync();
        await channel.SendAsync("Page.enable");
        var tree = await channel.SendAsync("Page.getFrameTree");
        return new(page, channel, tree!.Value.GetProperty("frameTree").GetProperty("frame").Text("id"), listener);
    }

    /// <summary>Ignores the failure of a call: there are many while a page changes or crashes, and a crash is reported separately.</summary>
    public static void IgnoreFailure(Task call) => call.ContinueWith(static failed => failed.Exception, TaskScheduler.Default);

    public void Send(string method, object? arguments = null) => IgnoreFailure(SendAsync(method, arguments));

    public void SetRendering(bool isOn) =>
        Send(isOn ? "Page.startScreencast" : "Page.stopScreencast", new { format = "jpeg", quality = JpegQuality });

    /// <summary>Calls a JavaScript function, with the arguments as values and never as script text. Returns an empty text when it fails.</summary>
    public async Task<string> CallAsync(string function, params object[] arguments)
    {
        try
        {
            return (await _page.EvaluateFunctionAsync<JsonElement?>(function, arguments))?.ToString() ?? "";
        }
        catch (Exception)
        {
            return "";
        }
    }

    public void Lose()
    {
        if (!Closed.IsCancellationRequested)
            Listener.OnLost();
    }

    public void Dispose()
    {
        _closed.Cancel();
        IgnoreFailure(Task.Run(() => _page.CloseAsync()));
        Picture.Dispose();
    }

    private async Task<JsonElement?> SendAsync(string method, object? arguments) => await _channel.SendAsync(method, arguments).ConfigureAwait(false);

    private void HandleMessage(string name, JsonElement message)
    {
        switch (name)
        {
            case "Page.screencastFrame":
                var jpeg = message.Text("data");
                var sessionId = message.GetProperty("sessionId").GetInt32();
                IgnoreFailure(Task.Run(() => ShowAsync(jpeg, sessionId)));
                break;
            case "Page.frameStartedLoading" or "Page.frameStoppedLoading" when message.Text("frameId") == FrameId:
                Listener.OnLoading(name == "Page.frameStartedLoading");
                break;
            case "Page.frameNavigated" when message.GetProperty("frame") is var frame && frame.Text("id") == FrameId:
                var unreachable = frame.Text("unreachableUrl");
                Listener.OnNavigated(unreachable != "" ? unreachable : frame.Text("url") + frame.Text("urlFragment"), unreachable == "");
                break;
            case "Page.navigatedWithinDocument" when message.Text("frameId") == FrameId:
                Listener.OnNavigated(message.Text("url"), isReachable: true);
                break;
            // There are no further windows: a link to one opens here.
            case "Page.windowOpen" when message.GetProperty("userGesture").GetBoolean() && WebView.IsWebAddress(message.Text("url")):
                Send("Page.navigate", new { url = message.Text("url") });
                break;
        }
    }

    private async Task ShowAsync(string jpeg, int sessionId)
    {
        // The screenshot below makes the page send the same frame once more.
        var isNew = Interlocked.Exchange(ref _lastFrame, jpeg) != jpeg;
        var number = isNew ? Interlocked.Increment(ref _frameCount) : 0;
        if (isNew)
            Draw(jpeg, number);
        await Task.Delay(FramePause, Closed);
        Send("Page.screencastFrameAck", new { sessionId });
        await Task.Delay(LastFrameDelay, Closed);
        if (number == _frameCount && await SendAsync("Page.captureScreenshot", new { format = "jpeg", quality = JpegQuality }) is { } screenshot)
            Draw(screenshot.Text("data"), number);
    }

    private unsafe void Draw(string jpeg, int number)
    {
        using var data = SKData.CreateCopy(Convert.FromBase64String(jpeg));
        using var codec = SKCodec.Create(data);
        lock (_drawing)
        {
            if (codec is null || number != _frameCount)
                return;
            var info = new SKImageInfo(codec.Info.Width, codec.Info.Height, SKColorType.Rgba8888, SKAlphaType.Opaque);
            var pixels = Picture.Begin(info.Width, info.Height);
            fixed (byte* first = pixels)
                codec.GetPixels(info, (nint)first);
            PixelRows.FlipVertically(pixels, info.Width);
            Picture.Publish();
        }
    }
}
