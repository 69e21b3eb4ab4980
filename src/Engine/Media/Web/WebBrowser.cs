using System.Collections.Concurrent;
using System.Text.Json;
using PuppeteerSharp;

namespace Engine;

/// <summary>
/// The app's headless Chromium. It starts with the first page, and again after a crash. It is controlled through a pipe, so it ends with the
/// program however that ends.
/// </summary>
internal sealed class WebBrowser(string profileFolder) : IDisposable
{
    public static readonly AppLocal<WebBrowser> Shared = new(static () => new(Path.Combine(AppHost.Current.DataFolder, "cache", "browser")));

    private const int LaunchMilliseconds = 120_000;

    private static readonly string[] Programs = ["chromium-headless-shell", "chrome-headless-shell", "chromium", "chromium-browser"];

    private readonly ConcurrentDictionary<string, WebTab> _tabsByFrame = new();
    private Task<IBrowser>? _launch;

    /// <summary>The browser's path; null on a machine without one.</summary>
    public static string? ProgramPath =>
        (
            from program in Programs
            from folder in (Environment.GetEnvironmentVariable("PATH") ?? "").Split(Path.PathSeparator)
            select Path.Combine(folder, OperatingSystem.IsWindows() ? program + ".exe" : program)
        ).FirstOrDefault(File.Exists);

    public string Language { get; set; } = "en";

    /// <summary>Of the browser's process; null while none runs.</summary>
    public int? ProcessId => _launch is { IsCompletedSuccessfully: true, Result: { IsConnected: true } browser } ? browser.Process.Id : null;

    public async Task<WebTab> OpenTabAsync(IWebTabListener listener)
    {
        if (_launch is null || (_launch.IsCompleted && ProcessId is null))
        {
            Dispose();
            _launch = Task.Run(LaunchAsync);
        }
        var browser = await _launch;
        var tab = await Task.Run(() => WebTab.OpenAsync(browser, listener));
        _tabsByFrame[tab.FrameId] = tab;
        tab.Closed.Register(() => _tabsByFrame.TryRemove(tab.FrameId, out _));
        return tab;
    }

    public void Dispose() =>
        _launch?.ContinueWith(
            static launch => launch.Result.Process.Kill(entireProcessTree: true),
            CancellationToken.None,
            TaskContinuationOptions.OnlyOnRanToCompletion | TaskContinuationOptions.ExecuteSynchronously,
            TaskScheduler.Default
        );

    private async Task<IBrowser> LaunchAsync()
    {
        var program = ProgramPath ?? throw new IOException("Web pages need Chromium (Debian: chromium-headless-shell).");
        // Chromium refuses to run as root with its sandbox.
        string[] sandbox = OperatingSystem.IsLinux() && Environment.IsPrivilegedProcess ? ["--no-sandbox"] : [];
        var browser = await Puppeteer.LaunchAsync(
            new LaunchOptions
            {
                ExecutablePath = program,
                UserDataDir = profileFolder,
                HeadlessMode = program.Contains("headless-shell") ? HeadlessMode.Shell : HeadlessMode.True,
                Pipe = true,
                WaitForInitialPage = false,
                Timeout = LaunchMilliseconds,
                // Puppeteer mutes every page by default. Off screen that is right.
                IgnoredDefaultArgs = AppHost.Current.Options.Offscreen ? [] : ["--mute-audio"],
                Args =
                [
                    $"--accept-lang={Language}",
                    "--disable-gpu",
                    "--disable-quic",
                    "--disable-component-update",
                    "--disable-smooth-scrolling",
                    "--block-new-web-contents",
                    .. sandbox,
                ],
            }
        );
        browser.Disconnected += (_, _) =>
        {
            foreach (var tab in _tabsByFrame.Values)
                tab.Lose();
        };
        // Listens on the browser's own channel, because that of a page does not report frames inside it that come from other sites.
        var channel = await browser.Target.CreateCDPSessionAsync();
        channel.MessageReceived += (_, message) =>
        {
            if (message.MessageID == "Fetch.requestPaused")
                WebTab.IgnoreFailure(AllowOrBlockAsync(channel, message.MessageData));
        };
        await channel.SendAsync("Browser.setDownloadBehavior", new { behavior = "deny" });
        await channel.SendAsync("Fetch.enable", new { patterns = new[] { new { resourceType = "Document" } } });
        return browser;
    }

    /// <summary>Every document, also each step of a redirect, waits here before its request leaves.</summary>
    private async Task AllowOrBlockAsync(ICDPSession channel, JsonElement paused)
    {
        var requestId = paused.Text("requestId");
        var request = paused.GetProperty("request");
        var url = request.Text("url") + request.Text("urlFragment");
        // An unknown frame is one inside a page, but nothing says which page. So it is allowed if any open page allows it.
        var isAllowed = _tabsByFrame.TryGetValue(paused.Text("frameId"), out var tab)
            ? await tab.Listener.MayOpenAsync(url, isMainFrame: true)
            : (await Task.WhenAll(_tabsByFrame.Values.Select(other => other.Listener.MayOpenAsync(url, isMainFrame: false)))).Contains(true);
        // "Aborted" keeps the current page.
        if (isAllowed)
            await channel.SendAsync("Fetch.continueRequest", new { requestId });
        else
            await channel.SendAsync("Fetch.failRequest", new { requestId, errorReason = "Aborted" });
    }
}

internal static class BrowserMessages
{
    /// <summary>Empty when the message lacks it.</summary>
    public static string Text(this JsonElement message, string name) => message.TryGetProperty(name, out var value) ? value.ToString() : "";
}
