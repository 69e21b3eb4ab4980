/*
 * Drives the picture book from taps to pages through synchronized values. On the player's device,
 * Turn loads a page's content and publishes it; Return publishes null for the deepest page. The
 * view is not opened or closed there: the subscriptions made by Follow do that on each device when
 * the value arrives, so player and viewers share one path. Each Page holds the published value and
 * the content this device has received, and Return and the badge logic work from the latter.
 * InitWithBindData creates the pages and must run before anything is opened.
 */
namespace Tesmira.Fishing;

/// <summary>The deepest level that is open.</summary>
public sealed record PictureBookState(PictureBookState.State NowState)
{
    public enum State
    {
        None,
        AreaList,
        AreaLocationList,
        LocationFishList,
        FishDetail,
    }
}

/// <summary>
/// Carries the area along with its spots, so a device can draw both the list and its head card from
/// one value, even if it never received the area list.
/// </summary>
public sealed record PictureBookSynchronizedAreaLocation(PictureBookArea Area, List<LocationEntity> LocationEntities);

public sealed record PictureBookSynchronizedLocationFish(LocationEntity LocationEntity, List<PictureBookFish> PictureBookLocationFishes);

public sealed record PictureBookSynchronizedScrollPosition(float Position);

/// <summary>
/// The picture book: areas, their spots, their fish, one fish. A player publishes each page that they open, and every device shows
/// the published pages: a player their own, a viewer the owner's.
/// </summary>
[Needs(typeof(PictureBookView))]
public sealed class PictureBookPresenter : SynchronizedViewBase
{
    public const string ViewName = "PictureBookView";

    private const string KeyPrefix = "PictureBookPresenter_";
    /// <summary>
    /// Limits how long taps stay blocked when a published page does not come back.
    /// </summary>
    private const float MaxTurnSeconds = 3;
    /// <summary>
    /// A position is published only after the scroll has rested this long, not on each movement.
    /// </summary>
    private static readonly TimeSpan ScrollDebounce = TimeSpan.FromSeconds(0.1);

    [Inject]
    private readonly CanvasGroupController _canvasGroupController;

    [Inject]
    private readonly PlayerManager _playerManager;

    [Inject]
    private readonly SoundManager _soundManager;

    [Inject]
    private readonly SynchronizedViewManager _viewManager;

    [Inject]
    private readonly HideViewReasonManager _hideReasons;

    [Inject]
    private readonly PictureBookManager _book;

    [Inject]
    private readonly GameBackKey _backKey;

    /// <summary>
    /// Holds the subscriptions that must end before OnDestroy clears the pages; the others are tied
    /// to the component.
    /// </summary>
    private readonly CompositeDisposable _subscriptions = [];
    private SynchronizedValue<PictureBookState?>? _state;
    private Page<List<PictureBookArea>> _areas = null!;
    private Page<PictureBookSynchronizedAreaLocation> _spots = null!;
    private Page<PictureBookSynchronizedLocationFish> _fishes = null!;
    private Page<PictureBookFishDetail> _detail = null!;
    /// <summary>
    /// Shared by all loads, so at most the latest one can still publish.
    /// </summary>
    private CancellationTokenSource? _loadCts;
    /// <summary>
    /// True from publishing a page until it has come back. It is not set during the load, so
    /// another choice can still replace a slow one.
    /// </summary>
    private bool _isTurning;

    /// <summary>Opens what the player came from, when they go back from the first page.</summary>
    public Action? ReturnToOpener { get; set; }

    private PictureBookView View => Owner.Require<PictureBookView>();

    /// <summary>
    /// The order matters: the pages must exist before ClearPages, and the view must be initialized
    /// before ShareScroll asks it for its scroll views. Clearing comes before Follow, so that the
    /// player does not start from pages left by an earlier book.
    /// </summary>
    public override Task InitWithBindData(object? bindData)
    {
        _hideReasons.Add(HideViewReason.OpenPictureBookView, () => !Alive);
        _hideReasons.OnChanged.Skip(1).Where(_ => MustCloseForOtherView()).Subscribe(_ => CloseView()).AddTo(this);
        _viewManager.OnCloseRequest.Subscribe(_ => CloseView()).AddTo(this);
        // Keeps the screen inactive, because the menu that opened the book activates it as it closes.
        _hideReasons.OnChanged.Subscribe(_ => _canvasGroupController.SetActive(false)).AddTo(_subscriptions);
        _state = Synchronized.Retained<PictureBookState?>(KeyPrefix + "PictureBookState");
        _areas = new("PictureBookAreaList");
        _spots = new("LocationEntity");
        _fishes = new("PictureBookFishList");
        _detail = new("PictureBookFishDetail");
        ClearPages();
        View.Initialize(_playerManager.IsPlayer, () => !_isTurning);
        Follow(_areas, View.OpenAreaList, VodoSoundNames.SeButtonBack01, () => LeaveAfter(View.CloseBook()));
        Follow(_spots, View.OpenAreaLocationList, VodoSoundNames.SeButtonBack01, () => View.CloseAreaLocationList(_areas.Shown));
        Follow(_fishes, View.OpenLocationFishList, VodoSoundNames.SeButtonBack01, LeaveFishList);
        Follow(_detail, OpenFish, VodoSoundNames.SeButtonClose01, View.CloseFish);
        ShareScroll("ScrollAreaList", View.AreaScroll);
        ShareScroll("ScrollAreaLocationList", View.LocationScroll);
        ShareScroll("ScrollLocationFishList", View.FishScroll);
        // Viewers do not open the empty book here; theirs appears together with the first page
        // they receive.
        if (_playerManager.IsPlayer)
        {
            View.OpenBook().Forget();
            SetupInput();
        }
        return Task.CompletedTask;
    }

    public void OpenAreaList() => Turn(_areas, PictureBookState.State.AreaList, cancel => _book.UpdateAreaList(cancel)!);

    /// <summary>Opens a spot's fish with no pages beneath. The book closes when there is no such spot.</summary>
    public async Task OpenLocationFishFromLocationSelect(int areaId, int locationId)
    {
        LocationEntity? spot = null;
        // The finally block also runs when the load fails or is cancelled. The spot is then still
        // null, so the book closes, and the exception goes on to the caller.
        try
        {
            spot = await _book.GetLocationEntity(areaId, locationId, CancellationTokenSourceHelper.Recreate(ref _loadCts));
        }
        finally
        {
            if (spot is null)
                CloseView();
            else
                OpenLocationFishList(spot);
        }
    }

    public override void RunDestroyTasks()
    {
        if (Alive)
            View.HideModalBgImmediate();
        base.RunDestroyTasks();
    }

    /// <summary>
    /// Subscriptions go first. Otherwise clearing the pages would play closing sounds and
    /// animations on a dying view, and removing the hide reason could switch the canvas group off
    /// again.
    /// </summary>
    protected override void OnDestroy()
    {
        CancellationTokenSourceHelper.SafeRelease(ref _loadCts);
        _subscriptions.Dispose();
        _hideReasons.Remove(HideViewReason.OpenPictureBookView);
        // If the modals also hide the screen, it stays inactive when the book goes.
        if (!_hideReasons.IsActive(HideViewReason.OpenModalsManagePresenter))
            _canvasGroupController.SetActive(true);
        // Without a state the initialization never got as far as creating the pages, so there is
        // nothing to clear.
        if (_state is not null)
            ClearPages();
    }

    /// <summary>
    /// True when a reason other than these three is active. The book's own reason has to be
    /// ignored, or the book would close itself.
    /// </summary>
    private bool MustCloseForOtherView() =>
        _hideReasons.IsActiveIfIgnoreReasons(
            HideViewReason.NowPlayingBellwickEffect,
            HideViewReason.NowTransitionInLocation,
            HideViewReason.OpenPictureBookView
        );

    private void CloseView() => _viewManager.CloseView(this);

    /// <summary>
    /// The view is closed only after the slide has finished, and the opener comes back last.
    /// </summary>
    private async Task LeaveAfter(Task slide)
    {
        await slide;
        CloseView();
        ReturnToOpener?.Invoke();
    }

    /// <summary>Clears the published pages: they would open for the next viewer.</summary>
    private void ClearPages()
    {
        _areas.Value.SetValue(null);
        _spots.Value.SetValue(null);
        _fishes.Value.SetValue(null);
        _detail.Value.SetValue(null);
        _state!.SetValue(null);
    }

    /// <summary>A viewer who joins late opens the pages that are already open, one on top of another.</summary>
    private void Follow<T>(Page<T> page, Func<T, Task> open, string closeSound, Func<Task> close)
        where T : class =>
        page
            .Value.GetReactivePropertyOfPlayer()
            .Skip(_playerManager.IsPlayer ? 1 : 0)
            .Subscribe(content =>
            {
                // Compares only whether there is content, so this is true when a page opens or
                // closes. New content for a page that is already open replaces Shown without a
                // sound or animation.
                var hasTurned = page.Shown is null != content is null;
                // Set before the callbacks run, because closing one page reads the Shown of the
                // page beneath, and Turn waits for this value.
                page.Shown = content;
                if (!hasTurned)
                    return;
                _soundManager.PlaySE(content is null ? closeSound : VodoSoundNames.SeButtonSelect01);
                if (content is null)
                    close().Forget();
                else
                    open(content).Forget();
            })
            .AddTo(_subscriptions);

    /// <summary>
    /// The player sends the vertical fraction and viewers apply it. Being a fraction and not a
    /// distance, it does not depend on the height of a device's list.
    /// </summary>
    private void ShareScroll(string key, ScrollView scroll)
    {
        var position = Synchronized.Transient<PictureBookSynchronizedScrollPosition?>(KeyPrefix + key);
        if (_playerManager.IsPlayer)
            scroll.Moved.Debounce(ScrollDebounce).Subscribe(_ => position.SetValue(new(scroll.Fraction.Y))).AddTo(this);
        else
            position.GetReactivePropertyOfPlayer().WhereNotNull().Subscribe(host => scroll.Fraction = new Vector2(0, host.Position)).AddTo(this);
    }

    private void SetupInput()
    {
        View.OnOpenAreaLocationList.Subscribe(area =>
                Turn(
                    _spots,
                    PictureBookState.State.AreaLocationList,
                    async cancel => new(area, await _book.UpdateAreaLocationList(area.AreaId, cancel))
                )
            )
            .AddTo(this);
        View.OnOpenLocationFishList.Subscribe(OpenLocationFishList).AddTo(this);
        View.OnOpenFish.Subscribe(fish =>
                Turn(
                    _detail,
                    PictureBookState.State.FishDetail,
                    cancel => _book.UpdateLocationFish(fish.AreaId, fish.LocationId, fish.FishId, cancel)
                )
            )
            .AddTo(this);
        View.OnReturn.Subscribe(_ => Return()).AddTo(this);
        // The key goes through the view's GoBack, so it is ignored during a transition just as the
        // buttons are.
        _backKey.Take(View.GoBack, () => Owner).AddTo(this);
    }

    private void OpenLocationFishList(LocationEntity spot) =>
        Turn(
            _fishes,
            PictureBookState.State.LocationFishList,
            async cancel => new(spot, await _book.UpdateLocationFishList(spot.AreaId, spot.LocationId, cancel))
        );

    /// <summary>Loads a page and opens it. Another choice, or going back, cancels the load.</summary>
    private void Turn<T>(Page<T> page, PictureBookState.State state, Func<CancellationToken, Task<T>> read)
        where T : class
    {
        // On a viewer's device this does nothing, and a tap during a turn is dropped, not queued.
        if (_playerManager.IsPlayer && !_isTurning)
            Read().Forget();

        async Task Read()
        {
            var cancel = CancellationTokenSourceHelper.Recreate(ref _loadCts);
            var content = await read(cancel);
            // A read may finish although it was cancelled; its result must not open over the newer
            // choice.
            cancel.ThrowIfCancellationRequested();
            _isTurning = true;
            try
            {
                page.Value.SetValue(content);
                _state!.SetValue(new(state));
                // A guest's page comes back through the owner's device. Until then, a second tap would replace its data with another page's.
                await App.Frame.Until(() => page.Shown is not null, MaxTurnSeconds, Lifetime);
            }
            finally
            {
                // Also reached when the wait ends with an exception, so the book does not stay
                // locked.
                _isTurning = false;
            }
        }
    }

    /// <summary>
    /// Goes back one level, testing from the deepest page up. With a fish, its list and the spots
    /// open, the first call closes the fish and the next one the list. When nothing has arrived
    /// yet, there is no page to clear, so the empty book is closed directly.
    /// </summary>
    private void Return()
    {
        CancellationTokenSourceHelper.SafeRelease(ref _loadCts);
        if (_detail.Shown is not null)
            Leave(_detail, new(PictureBookState.State.LocationFishList));
        else if (_fishes.Shown is not null)
            Leave(_fishes, new(PictureBookState.State.AreaLocationList));
        else if (_spots.Shown is not null)
            Leave(_spots, new(PictureBookState.State.AreaList));
        else if (_areas.Shown is not null)
            Leave(_areas, null);
        else
            LeaveAfter(View.CloseBook()).Forget();

        void Leave<T>(Page<T> page, PictureBookState? state)
            where T : class
        {
            // Only publishes; the close callback given to Follow runs when the null comes back.
            page.Value.SetValue(null);
            _state!.SetValue(state);
        }
    }

    /// <summary>
    /// A fish list opened straight from a spot has no spot page beneath, so leaving it closes the
    /// whole book.
    /// </summary>
    private Task LeaveFishList() => _spots.Shown is { } spots ? View.CloseLocationFishList(spots) : LeaveAfter(View.CloseBook());

    private Task OpenFish(PictureBookFishDetail detail)
    {
        // Must come before the badges are redrawn, which read the flags changed here. The flags
        // change only in this device's copy of the pages and are not published again.
        SetFlagOffFishNewBadge(detail);
        View.UpdateNewBadges();
        return View.OpenFish(detail);
    }

    /// <summary>A spot is new until all its fish were looked at, and an area until all its spots were.</summary>
    private void SetFlagOffFishNewBadge(PictureBookFishDetail seen)
    {
        if (_fishes.Shown is not { PictureBookLocationFishes: var fishes } page)
            return;
        // With three new fish in a spot, the first two only clear themselves; the third also
        // clears the spot, and then the area if no other spot is new.
        fishes.Find(fish => fish.FishId == seen.FishId)?.IsNew = 0;
        if (fishes.Exists(static fish => fish.IsNew > 0))
            return;
        page.LocationEntity.IsNew = 0;
        if (_spots.Shown is not { } spots)
            return;
        // The spot is held by the fish page and by the spot page, and each draws its own, so both
        // are cleared. The same goes for the area below.
        spots.LocationEntities.Find(spot => spot.LocationId == seen.LocationId)?.IsNew = 0;
        if (spots.LocationEntities.Exists(static spot => spot.IsNew > 0))
            return;
        spots.Area.IsNew = 0;
        _areas.Shown?.Find(area => area.AreaId == seen.AreaId)?.IsNew = 0;
    }

    /// <summary>
    /// Value is what was published, Shown what this device last received. They differ while a page
    /// is on its way, so code that asks what is open must read Shown.
    /// </summary>
    private sealed class Page<T>(string key)
        where T : class
    {
        public SynchronizedValue<T?> Value { get; } = Synchronized.Retained<T?>(KeyPrefix + key);
        public T? Shown { get; set; }
    }
}
