using System.Globalization;

namespace Engine;

/// <summary>
/// A web page on the same object's <see cref="TextureImage"/>, which takes taps, drags and the wheel, but no keys. It opens http, https and
/// <see cref="BlankPage"/> only. Points and scroll deltas are fractions of the page's window, from its upper left.
/// </summary>
public sealed class WebView : Component, IWebTabListener
{
    public const string BlankPage = "about:blank";

    /// <summary>The part of the page's window that a notch of the wheel scrolls.</summary>
    private const float WheelNotch = 0.15f;
    private const int LongestSide = 4096;

    private readonly Subject<string> _urlChanged = new();
    private readonly Subject<string> _refused = new();
    private readonly Subject<WebProgress> _progress = new();
    private readonly Subject<WebScroll> _scrolled = new();
    private readonly Subject<Unit> _lost = new();
    private Frame _frame = null!;
    private TextureImage _image = null!;
    private WebTab? _tab;
    private WebScroll _pendingScroll;
    private (int Width, int Height) _size;
    private bool _isReachable = true;

    /// <summary>Whether this machine has a browser.</summary>
    public static bool IsInstalled => WebBrowser.ProgramPath is not null;

    /// <summary>Pixels for each unit of the canvas.</summary>
    [Authored]
    public float Resolution { get; set; } = 1;

    /// <summary>Asked before every navigation and every redirect, including those of frames inside the page.</summary>
    public Func<string, bool> MayOpen { get; set; } = static _ => true;

    public bool IsInitialized => _tab is not null;
    public string Url { get; private set; } = BlankPage;
    public bool Visible { get; set; }
    public bool UserScrolls { get; set; } = true;

    public Observable<string> UrlChanged => _urlChanged;

    /// <summary>Emits an address that the page wanted to open but may not. The page has stayed as it was.</summary>
    public Observable<string> Refused => _refused;

    public Observable<WebProgress> Progress => _progress;

    /// <summary>Emits when the user scrolls, not when code does.</summary>
    public Observable<WebScroll> Scrolled => _scrolled;

    /// <summary>Emits when the browser did not start or has crashed. This view stays empty.</summary>
    public Observable<Unit> Lost => _lost;

    public static bool IsWebAddress(string url) => Uri.TryCreate(url, UriKind.Absolute, out var uri) && uri.Scheme is "http" or "https";

    /// <summary>The language in which pages are requested, such as "ja". It takes effect at the browser's next start.</summary>
    public static void SetLanguage(string language) => WebBrowser.Shared.Value.Language = language;

    public void Load(string url)
    {
        if (url != BlankPage && !IsWebAddress(url))
            return;
        Resize();
        _tab?.Send("Page.navigate", new { url = url == BlankPage ? url : new Uri(url).AbsoluteUri });
    }

    public void StopLoading() => _tab?.Send("Page.stopLoading");

    /// <summary>Like the page's own scrollBy, in its pixels.</summary>
    public void ScrollBy(int x, int y) => _ = _tab?.CallAsync("(left, top) => scrollBy({ left, top, behavior: 'instant' })", x, y);

    /// <summary>Scrolls as the wheel does. All calls of one frame are added up.</summary>
    public void Scroll(WebScroll scroll) => _pendingScroll = scroll with { Delta = _pendingScroll.Delta + scroll.Delta };

    public void Click(Vector2 point)
    {
        foreach (var type in (string[])["mousePressed", "mouseReleased"])
            _tab?.Send(
                "Input.dispatchMouseEvent",
                new
                {
                    type,
                    x = point.X * _size.Width,
                    y = point.Y * _size.Height,
                    button = "left",
                    clickCount = 1,
                }
            );
    }

    /// <summary>In the page's pixels; zero when it cannot be read.</summary>
    public async Task<Vector2> ReadScrollAsync() =>
        _tab is not null && (await _tab.CallAsync("() => `${window.scrollX} ${window.scrollY}`")).Split(' ') is [var x, var y]
            ? new(Number(x), Number(y))
            : default;

    /// <summary>The status of the server's response; 0 when it cannot be read. An error response is shown like any other page.</summary>
    public async Task<int> ReadStatusAsync() =>
        _tab is not null && int.TryParse(await _tab.CallAsync("() => performance.getEntriesByType('navigation')[0]?.responseStatus"), out var status)
            ? status
            : 0;

    Task<bool> IWebTabListener.MayOpenAsync(string url, bool isMainFrame)
    {
        var answer = new TaskCompletionSource<bool>(TaskCreationOptions.RunContinuationsAsynchronously);
        _frame.Post(() =>
        {
            var isAllowed = _tab is not null && IsWebAddress(url) && MayOpen(url);
            answer.SetResult(isAllowed);
            if (!isAllowed && isMainFrame && _tab is not null)
                _refused.OnNext(url);
        });
        return answer.Task;
    }

    void IWebTabListener.OnNavigated(string url, bool isReachable) =>
        Post(() =>
        {
            Url = url;
            _isReachable = isReachable;
            _urlChanged.OnNext(url);
        });

    void IWebTabListener.OnLoading(bool isLoading) =>
        Post(() =>
            _progress.OnNext(
                isLoading ? WebProgress.Started
                : _isReachable ? WebProgress.Finished
                : WebProgress.Failed
            )
        );

    void IWebTabListener.OnLost() => Post(() => Lose("The browser has crashed."));

    protected override void OnCreate()
    {
        _frame = App.Frame;
        _image = Owner.Require<TextureImage>();
        Owner.On(PointerAction.Click).Subscribe(tap => Click(PointOf(tap.Position))).AddTo(this);
        Owner
            .On(PointerAction.BeginDrag)
            .Merge(Owner.On(PointerAction.Drag))
            .Subscribe(drag => ScrollByUser(PointOf(drag.Position - drag.Delta) - PointOf(drag.Position), drag.PressPosition))
            .AddTo(this);
        Owner
            .On(PointerAction.Scroll)
            .Subscribe(wheel => ScrollByUser(wheel.Delta * new Vector2(WheelNotch, -WheelNotch), wheel.Position))
            .AddTo(this);
        OpenAsync().Forget();
    }

    protected override void OnEnable() => _tab?.SetRendering(true);

    protected override void OnDisable() => _tab?.SetRendering(false);

    protected override void OnLate()
    {
        _image.Texture = Visible ? _tab?.Picture.Texture : null;
        if (_pendingScroll.Delta != default)
            SendWheel(_pendingScroll.Point * new Vector2(_size.Width, _size.Height), _pendingScroll.Delta * new Vector2(_size.Width, _size.Height));
        _pendingScroll = default;
    }

    protected override void OnDestroy() => Close();

    private static float Number(string text) =>
        float.TryParse(text, CultureInfo.InvariantCulture, out var number) && float.IsFinite(number) ? number : 0;

    private void SendWheel(Vector2 point, Vector2 delta) =>
        _tab?.Send(
            "Input.dispatchMouseEvent",
            new
            {
                type = "mouseWheel",
                x = point.X,
                y = point.Y,
                deltaX = delta.X,
                deltaY = delta.Y,
            }
        );

    private async Task OpenAsync()
    {
        try
        {
            // A frame later, so that the code that created the view can subscribe first.
            await App.Frame.Next(Lifetime);
            _tab = await WebBrowser.Shared.Value.OpenTabAsync(this);
            if (this == null)
                Close();
            _tab?.SetRendering(Running);
        }
        catch (Exception error) when (this != null)
        {
            Lose(error.Message);
        }
        catch (Exception)
        {
            // This view was destroyed while the browser started.
        }
    }

    private void Post(Action action) =>
        _frame.Post(() =>
        {
            if (_tab is not null)
                action();
        });

    private void Resize()
    {
        var pixels = Vector2.Clamp(Owner.Rect.Area.Size * Resolution, Vector2.One, new Vector2(LongestSide));
        _size = ((int)pixels.X, (int)pixels.Y);
        _tab?.Send(
            "Emulation.setDeviceMetricsOverride",
            new
            {
                width = _size.Width,
                height = _size.Height,
                deviceScaleFactor = 1,
                mobile = false,
            }
        );
    }

    private Vector2 PointOf(Vector2 screenPoint)
    {
        var point = (Owner.Rect.FromScreen(screenPoint) - Owner.Rect.Area.Min) / Owner.Rect.Area.Size;
        return new(point.X, 1 - point.Y);
    }

    private void ScrollByUser(Vector2 delta, Vector2 screenPoint)
    {
        if (!UserScrolls)
            return;
        var scroll = new WebScroll(delta, PointOf(screenPoint));
        Scroll(scroll);
        _scrolled.OnNext(scroll);
    }

    private void Lose(string reason)
    {
        App.Log.Warning(reason, this);
        Close();
        _lost.OnNext(default);
    }

    private void Close()
    {
        _tab?.Dispose();
        _tab = null;
    }
}

public enum WebProgress
{
    Started,
    Finished,
    Failed,
}

public readonly record struct WebScroll(Vector2 Delta, Vector2 Point);
