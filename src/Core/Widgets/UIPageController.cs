namespace Tesmira.Core;

/// <summary>An explanation in pages, leafed through with buttons or by a swipe. A light stands for each page.</summary>
public sealed class UIPageController : Component
{
    private readonly Subject<Unit> _onOpen = new();
    private readonly Subject<Unit> _onClose = new();

    [Authored]
    private readonly Pager _pages;

    [Authored]
    private readonly Button _closeButton;

    [Authored]
    private readonly Button? _nextButton;

    [Authored]
    private readonly Button? _previousButton;

    /// <summary>In the order of the pages; only that of the present one is on.</summary>
    [Authored("Light")]
    private readonly List<SceneObject> _lights = [];

    public Observable<Unit> OnOpen => _onOpen;

    public Observable<Unit> OnClose => _onClose;

    /// <summary>Shows the first page.</summary>
    public void Open()
    {
        Owner.Active = true;
        _pages.GoTo(0, animated: false);
        _onOpen.OnNext(Unit.Default);
    }

    public void Close()
    {
        Owner.Active = false;
        _onClose.OnNext(Unit.Default);
    }

    protected override void OnCreate()
    {
        _closeButton.Clicked.Subscribe(_ => Close()).AddTo(this);
        if (_nextButton != null)
            _nextButton.Clicked.Subscribe(_ => Turn(1)).AddTo(this);
        if (_previousButton != null)
            _previousButton.Clicked.Subscribe(_ => Turn(-1)).AddTo(this);
        _pages.Changed.Subscribe(ShowLights).AddTo(this);
        ShowLights(0);
    }

    /// <summary>After the last page comes the first.</summary>
    private void Turn(int by) => _pages.GoTo((_pages.Page + by + _pages.Count) % _pages.Count);

    private void ShowLights(int page)
    {
        for (var i = 0; i < _lights.Count; i++)
            _lights[i].Active = i == page;
    }
}
