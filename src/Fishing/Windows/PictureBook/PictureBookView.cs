/*
 * Animates the pages of the picture book and turns taps into observables, without deciding itself
 * what to open. The presenter calls Initialize first, which creates the card lists, and then the
 * Open and Close methods as pages arrive. These fill the cards, move the head card and slide the
 * pages inside Transition, which blocks input until all parts have finished. Taps come out through
 * the OnOpen observables, and the ways back all meet in OnReturn.
 */
namespace Tesmira.Fishing;

/// <summary>The book's sliding pages. The card of the chosen area or spot flies up to head the next page.</summary>
public sealed class PictureBookView : Component
{
    private const float FlightSeconds = 0.3f;

    [Inject]
    private readonly VodoResourceManager _resources;

    [Authored]
    private readonly ModalBG _modalBg;

    [Authored]
    private readonly UISlideAnimation _book;

    [Authored]
    private readonly UISlideAnimation _bookHeader;

    [Authored]
    private readonly GameButton _bookReturn;

    [Authored]
    private readonly GameButton _bookClose;

    [Authored]
    private readonly UISlideAnimation _areaListModal;

    [Authored]
    private readonly UISlideAnimation _areaLocationListModal;

    [Authored]
    private readonly UISlideAnimation _locationFishListModal;

    [Authored]
    private readonly UISlideAnimation _fishModal;

    [Authored]
    private readonly PictureBookAreaSelectButton _areaSelectButton;

    [Authored]
    private readonly PictureBookAreaLocationSelectButton _locationSelectButton;

    [Authored]
    private readonly PictureBookLocationFishButton _locationFishButton;

    [Authored]
    private readonly PictureBookAreaSelectButton _currentArea;

    [Authored]
    private readonly PictureBookAreaLocationSelectButton _currentLocation;

    private readonly Subject<Unit> _return = new();
    /// <summary>
    /// A counter and not a flag, because transitions can overlap: input is accepted again only when
    /// the last one ends.
    /// </summary>
    private readonly BooleanCounter _transitions = new();
    private CardList<PictureBookArea> _areas = null!;
    private CardList<LocationEntity> _spots = null!;
    private CardList<PictureBookFish> _fishes = null!;
    private Func<bool> _takesTaps = null!;
    /// <summary>
    /// Unlike _takesTaps, this does not ask whether the presenter is idle, so the player can go
    /// back while a page is being turned.
    /// </summary>
    private Func<bool> _canReturn = null!;
    private bool _isPlayer;
    /// <summary>
    /// Where a head card rests. It is read from the area's head before any flight moves it, and
    /// serves the spot's head too.
    /// </summary>
    private Vector2 _headPosition;

    /// <summary>
    /// This and the properties below read the card lists, so they can be used only after
    /// Initialize.
    /// </summary>
    public Observable<PictureBookArea> OnOpenAreaLocationList => _areas.Chosen;
    public Observable<LocationEntity> OnOpenLocationFishList => _spots.Chosen;
    public Observable<PictureBookFish> OnOpenFish => _fishes.Chosen;

    /// <summary>The way back from whatever page is open.</summary>
    public Observable<Unit> OnReturn => _return;

    public ScrollView AreaScroll => _areas.Scroll;
    public ScrollView LocationScroll => _spots.Scroll;
    public ScrollView FishScroll => _fishes.Scroll;

    public void Initialize(bool isPlayer, Func<bool> isIdle)
    {
        _isPlayer = isPlayer;
        _takesTaps = () => isPlayer && !_transitions.Value.CurrentValue && isIdle();
        _areas = new(_areaSelectButton, _resources, _takesTaps);
        _spots = new(_locationSelectButton, _resources, _takesTaps);
        _fishes = new(_locationFishButton, _resources, _takesTaps);
        _headPosition = _currentArea.Owner.Rect.Position;
        _canReturn = () => isPlayer && !_transitions.Value.CurrentValue;
        _bookReturn.Taps(when: _canReturn).Merge(_bookClose.Taps(when: _canReturn)).Subscribe(_return.OnNext).AddTo(this);
        ShowWayBack(fromFish: false);
    }

    /// <summary>Shows the empty book with its back button while the first page loads.</summary>
    public Task OpenBook() => Transition(_modalBg.ShowWithCallback(OnTapBackground), _book.Show(), _bookHeader.Show());

    public Task OpenAreaList(List<PictureBookArea> areas)
    {
        _areas.Show(areas, fromTop: true);
        return Open(_areaListModal, null);
    }

    public Task OpenAreaLocationList(PictureBookSynchronizedAreaLocation page)
    {
        _spots.Show(page.LocationEntities, fromTop: true);
        _currentArea.Show(page.Area, _resources);
        // The head was shown just above and so already has the area's name, by which Find looks
        // for the card it flies up from.
        FlyUp(_currentArea, _areas.Find(_currentArea));
        return Open(_areaLocationListModal, _areaListModal);
    }

    public Task CloseAreaLocationList(List<PictureBookArea>? areas)
    {
        // The list is filled again to refresh its badges, and keeps its scroll position so that
        // the head can fly back to its card. Without areas there is no such card, and the head is
        // only hidden.
        _areas.Show(areas ?? []);
        return Transition(_areaLocationListModal.Hide(), _areaListModal.Show(), FlyBack(_currentArea, _areas.Find(_currentArea)));
    }

    public Task OpenLocationFishList(PictureBookSynchronizedLocationFish page)
    {
        _fishes.Show(page.PictureBookLocationFishes, fromTop: true);
        _currentLocation.Show(page.LocationEntity, _resources);
        // Both heads rest in the same place, so the area's makes way for the spot's.
        // CloseLocationFishList shows it again.
        _currentArea.Owner.Active = false;
        FlyUp(_currentLocation, _spots.Find(_currentLocation));
        return Open(_locationFishListModal, _areaLocationListModal);
    }

    public Task CloseLocationFishList(PictureBookSynchronizedAreaLocation page)
    {
        _spots.Show(page.LocationEntities);
        _currentArea.Show(page.Area, _resources);
        return Transition(_locationFishListModal.Hide(), _areaLocationListModal.Show(), FlyBack(_currentLocation, _spots.Find(_currentLocation)));
    }

    public Task OpenFish(PictureBookFishDetail detail)
    {
        _fishModal.Owner.Require<PictureBookFishModal>().Initialize(detail, _resources);
        ShowWayBack(fromFish: true);
        return Transition(_fishModal.Show());
    }

    public Task CloseFish()
    {
        ShowWayBack(fromFish: false);
        return Transition(_fishModal.Hide());
    }

    public Task CloseBook() => Transition(_book.Hide(), _bookHeader.Hide(), _modalBg.Hide());

    /// <summary>
    /// Covers the cards that stay visible around an open fish. The spot and area cards get their
    /// badges when their list is shown again on the way back.
    /// </summary>
    public void UpdateNewBadges()
    {
        _fishes.Cards.ForEach(static card => card.UpdateNewBadge());
        _currentLocation.UpdateNewBadge();
    }

    public void HideModalBgImmediate() => _modalBg.HideImmediate();

    /// <summary>
    /// Shows the backdrop and book each time, not just the page, since for a viewer who joins any
    /// page may be the first.
    /// </summary>
    private Task Open(UISlideAnimation page, UISlideAnimation? previous) =>
        Transition(
            _modalBg.ShowWithCallback(OnTapBackground),
            _book.Show(),
            _bookHeader.Show(),
            page.Show(),
            previous != null ? previous.Hide() : Task.CompletedTask
        );

    /// <summary>
    /// The back key and the backdrop come here without a button's own condition, so it is checked
    /// here.
    /// </summary>
    public void GoBack()
    {
        if (_canReturn())
            _return.OnNext(default);
    }

    /// <summary>Viewers follow the player through the book and have no buttons of their own.</summary>
    private void ShowWayBack(bool fromFish)
    {
        _bookReturn.Owner.Active = _isPlayer && !fromFish;
        _bookClose.Owner.Active = _isPlayer && fromFish;
    }

    private void OnTapBackground()
    {
        // The backdrop calls back only once, so the callback is set again for the next tap.
        _modalBg.SetBackGroundCallback(OnTapBackground);
        // The back button is active only for the player and not on a fish's page, so a backdrop
        // tap does nothing for viewers or over a fish.
        if (_bookReturn.Owner.Active)
            GoBack();
    }

    private async Task Transition(params Task[] parts)
    {
        // Released when the method ends, also when a part fails, so that input does not stay
        // blocked.
        using var transition = _transitions.Increment();
        await Task.WhenAll(parts);
    }

    private void FlyUp(Component head, Component? chosen)
    {
        // A flight still running would go on moving the card away from the start position set
        // next.
        head.KillTweens();
        // Example: for a head at Y 200 and a card 350 lower in the head's local space, the flight
        // starts at 200 - 350 = -150. X stays as it is. Without a matching card the head appears
        // at its resting place.
        head.Owner.Rect.Position = chosen != null ? PositionAt(head, chosen) : _headPosition;
        head.Owner.Rect.MoveTo(_headPosition, FlightSeconds).BoundTo(head);
    }

    private async Task FlyBack(Component head, Component? chosen)
    {
        head.KillTweens();
        if (chosen != null)
            await head.Owner.Rect.MoveTo(PositionAt(head, chosen), FlightSeconds).BoundTo(head).Finished(Lifetime);
        // Hidden only after the flight has landed on the list card, which then takes its place.
        head.Owner.Active = false;
    }

    /// <summary>Takes over only the card's Y coordinate, because its page may still be sliding in.</summary>
    private static Vector2 PositionAt(Component head, Component card) =>
        head.Owner.Rect.Position + Vector2.UnitY * Vector3.Transform(card.Owner.Position, head.Owner.WorldToLocal).Y;

    /// <summary>Copies of one card in a scroll view. Those that a shorter list leaves over are kept for the next.</summary>
    private sealed class CardList<T>(PictureBookCard<T> template, VodoResourceManager resources, Func<bool> takesTaps)
        where T : class
    {
        /// <summary>
        /// Also contains the inactive spare cards, so its count can exceed the number of entries
        /// shown.
        /// </summary>
        public List<PictureBookCard<T>> Cards { get; } = [];
        public Subject<T> Chosen { get; } = new();
        public ScrollView Scroll => template.Owner.GetAbove<ScrollView>()!;

        public void Show(List<T> entries, bool fromTop = false)
        {
            // Only the missing cards are made. After 8 entries, a list of 5 leaves 3 cards
            // inactive, and a following list of 10 adds just 2.
            while (Cards.Count < entries.Count)
            {
                var card = template.Copy(template.Owner.Parent);
                // Subscribed once per copy. The card emits whatever entry it holds when tapped, so
                // reuse needs no new subscription.
                card.Taps(takesTaps).Subscribe(Chosen.OnNext).AddTo(card);
                Cards.Add(card);
            }
            foreach (var (index, card) in Cards.Index())
                if (index < entries.Count)
                    card.Show(entries[index], resources);
                else
                    card.Owner.Active = false;
            if (fromTop)
                Scroll.Fraction = Vector2.UnitY;
        }

        /// <summary>
        /// Inactive cards are skipped because they keep the name of an entry from an earlier list.
        /// </summary>
        public PictureBookCard<T>? Find(Component twin) => Cards.Find(card => card.Owner.Active && card.Name == twin.Name);
    }
}
