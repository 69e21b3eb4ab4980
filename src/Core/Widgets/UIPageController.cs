namespace Tesmira.Core;

/// <summary>An explanation in pages, leafed through with buttons or by a swipe. Below them is a dot for each page, and that of the current one is lit.</summary>
public sealed class UIPageController : Component
{
    private readonly Subject<Unit> _onOpen = new();
    private readonly Subject<Unit> _onClose = new();

    /// <summary>Holds the pages side by side. Without it, the main contents are shown one at a time.</summary>
    [Authored]
    private readonly Pager? _pages;

    [Authored("MainContent")]
    private readonly List<SceneObject> _mainContents = [];

    [Authored]
    private readonly Button _closeButton;

    [Authored]
    private readonly Button? _nextButton;

    [Authored]
    private readonly Button? _previousButton;

    /// <summary>In the order of the pages; only that of the current page is on.</summary>
    [Authored("Light")]
    private readonly List<SceneObject> _lights = [];

    /// <summary>Each is shown in place of a light that is off.</summary>
    [Authored("DotDisable")]
    private readonly List<SceneObject> _dotsDisable = [];

    [Authored]
    private readonly bool _invertDotColor;

    private int _currentPage;

    public Observable<Unit> OnOpen => _onOpen;

    public Observable<Unit> OnClose => _onClose;

    /// <summary>Shows the first page.</summary>
    public void Open()
    {
        Owner.Active = true;
        GoTo(0, animated: false);
        _onOpen.OnNext(Unit.Default);
    }

    public void Close()
    {
        Owner.Active = false;
        _onClose.OnNext(Unit.Default);
    }

    protected override void OnCreate()
    {
        _closeButton.ClickedOrBackKey().Subscribe(_ => Close()).AddTo(this);
        if (_nextButton != null)
            _nextButton.Clicked.Subscribe(_ => TurnPage(1)).AddTo(this);
        if (_previousButton != null)
            _previousButton.Clicked.Subscribe(_ => TurnPage(-1)).AddTo(this);
        if (_pages != null)
            _pages.Changed.Subscribe(ShowLights).AddTo(this);
        ShowLights(0);
    }

    /// <summary>After the last page comes the first.</summary>
    private void TurnPage(int by)
    {
        var count = _pages != null ? _pages.Count : _mainContents.Count;
        GoTo((_currentPage + by + count) % count, animated: true);
    }

    private void GoTo(int page, bool animated)
    {
        if (_pages != null)
            _pages.GoTo(page, animated);
        foreach (var (i, content) in _mainContents.Index())
            content.Active = i == page;
        ShowLights(page);
    }

    private void ShowLights(int page)
    {
        _currentPage = page;
        foreach (var (i, light) in _lights.Index())
            light.Active = (i == page) != _invertDotColor;
        foreach (var (i, dot) in _dotsDisable.Index())
            dot.Active = (i != page) != _invertDotColor;
    }
}
