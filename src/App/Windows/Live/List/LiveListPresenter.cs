/*
 * Loads the lives at the start, on the reload button and every few seconds, and shows them as
 * cells filtered by the chosen tab. Each path ends in Show, which matches the kept cells against
 * the new list, drops those no longer listed and then updates the tabs. The categories stored in
 * each cell link the two halves: SetupCell fills them, and Select reads them to decide what is
 * visible.
 */
namespace Tesmira.Features;

/// <summary>The lives on air, with a tab for each category. A tap on a live closes the view, and the host opens it for watching.</summary>
public sealed class LiveListPresenter : AbstractPresenter
{
    [Authored]
    private readonly TopBar _header;

    [Authored]
    private readonly Button _reloadButton;

    [Authored]
    private readonly ToggleGroup _tabContainer;

    [Authored]
    private readonly SceneObject _cellContainer;

    [Authored]
    private readonly SceneObject _empty;

    [Authored]
    private readonly OpeningPage _opening;

    [Authored]
    private readonly ObjectTemplate _tab;

    [Authored]
    private readonly ObjectTemplate _cell;

    [Inject]
    private readonly LiveListRepository _repository;

    [Inject]
    private readonly ErrorHandler _errorHandler;

    [Inject]
    private readonly AbstractPresenterFactory _windows;

    [Inject]
    private readonly Container _container;

    private const float SecondsBetweenRefreshes = 2;
    /// <summary>
    /// The type is part of the key, so live 7 listed as both "liveUser" and "liveOfficial" has two
    /// cells.
    /// </summary>
    private readonly Dictionary<(int MediaId, string Type), LiveListCell> _cells = [];
    private readonly AsyncLock _loading = new();
    private LiveListData.Category[] _categories = [];
    /// <summary>
    /// Outlasts a refresh, so the user stays on the chosen tab as long as its category is listed.
    /// </summary>
    private string? _activeTab;

    protected override void OnStart()
    {
        _header.Back.Subscribe(_ => Router.Transition(_windows.Has(WindowType.Settings) ? WindowType.Settings : WindowType.Home)).AddTo(this);
        // The prepended value starts the first load without a tap. Taps during a load are dropped
        // by the lock.
        _reloadButton.Clicked.Prepend(Unit.Default).Subscribe(_ => _loading.TryRunAsync(FetchLiveListAsync, Lifetime).Forget()).AddTo(this);
        FollowAsync().Forget();
    }

    /// <summary>A refresh that fails leaves the list as it is. The next one follows soon.</summary>
    private async Task FollowAsync()
    {
        // Ends when Lifetime is cancelled, which makes the delay throw.
        while (true)
        {
            await App.Frame.Delay(SecondsBetweenRefreshes, Lifetime, Clock.Real);
            // Without the lock: while a refresh waits for a silent server, the user can still reload.
            if (!_loading.IsTaken && await _repository.FetchLiveListAsync([], Lifetime) is { Ok: true } list)
                Show(list.Result);
        }
    }

    private async Task FetchLiveListAsync(CancellationToken cancellationToken)
    {
        var list = await _opening.LoadAsync(cancel => _repository.FetchLiveListAsync([], cancel), _errorHandler, cancellationToken);
        Show(list);
    }

    /// <summary>Keeps the cells of lives that go on, so that nothing flickers or scrolls.</summary>
    private void Show(LiveListData list)
    {
        // An empty set marks a cell as not yet seen in this pass. SetupCell fills it again, and
        // whatever is still empty afterwards has left the list.
        foreach (var cell in _cells.Values)
            cell.Categories.Clear();
        foreach (var content in list.Contents)
        foreach (var segment in content.Segments ?? [])
        foreach (var media in segment.Medias ?? [])
            SetupCell(content.CategoryId, segment.Type, media);
        foreach (var (key, cell) in _cells.Where(static entry => entry.Value.Categories.Count == 0).ToArray())
        {
            _cells.Remove(key);
            cell.Owner.Destroy();
        }
        // Has to come last, because Select reads the categories just filled in and counts the
        // remaining cells.
        SetupTabs(list);
    }

    private void SetupTabs(LiveListData list)
    {
        // If the chosen category is gone, the default one takes over. With neither, the id is null
        // and Select hides all cells.
        var active =
            list.Categories.FirstOrDefault(category => category.Id == _activeTab)
            ?? list.Categories.FirstOrDefault(static category => category.Default);
        // Unchanged categories keep their toggles. A different order counts as a change, too.
        if (!list.Categories.SequenceEqual(_categories))
        {
            _categories = list.Categories;
            _tabContainer.Owner.DestroyChildren();
            foreach (var category in list.Categories)
                SetupTab(category, category == active);
        }
        Select(active?.Id);
    }

    private void SetupTab(LiveListData.Category category, bool isActive)
    {
        var tab = _tab.Create(_tabContainer.Owner).Require<Toggle>();
        tab.Owner.Name = $"Tab{category.Id}";
        tab.Owner.Find("Label")!.Require<TextGraphic>().Text = category.Name;
        tab.IsOn = isActive;
        tab.Group = _tabContainer;
        // A tap switches one toggle off and another on; the filter lets just the latter select its
        // category.
        tab.Changed.Skip(1).Where(static isOn => isOn).Subscribe(_ => Select(category.Id)).AddTo(tab);
    }

    /// <summary>A live has one cell for each type, however many categories list it.</summary>
    private void SetupCell(string category, string type, Media media)
    {
        if (LiveListCell.GetLiveTypeText(type) is not { } typeText)
            return;

        if (!_cells.TryGetValue((media.MediaId, type), out var cell))
        {
            cell = _container.Instantiate(_cell, _cellContainer).Require<LiveListCell>();
            _cells[(media.MediaId, type)] = cell;
            // Subscribed once, when the cell is created, because the cell is reused by later
            // refreshes. A tap on a timetable entry does nothing.
            cell.Owner.Require<Button>()
                .Clicked.Where(_ => type != "timetable")
                .Subscribe(_ => Router.GoToVantorCloseState(startFromDownload: false, mediaId: media.MediaId))
                .AddTo(cell);
        }
        // True the first time this pass meets the cell; a second category merely adds its id
        // below. The index is the number of cells already placed in this pass: with two placed,
        // the third gets 2, and cells not yet seen slide behind. The category must be added after
        // the count, or the cell would count itself.
        if (cell.Categories.Count == 0)
        {
            cell.Setup(media, typeText);
            cell.Owner.SiblingIndex = _cells.Values.Count(static listed => listed.Categories.Count > 0);
        }
        cell.Categories.Add(category);
    }

    private void Select(string? category)
    {
        _activeTab = category;
        foreach (var cell in _cells.Values)
            cell.Owner.Active = category is not null && cell.Categories.Contains(category);
        // Looks at the cells of all tabs, so the notice doesn't appear for one empty tab while
        // another has lives.
        _empty.Active = _cells.Count == 0;
    }
}
