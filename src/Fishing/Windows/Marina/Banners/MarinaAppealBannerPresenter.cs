/*
 * Shows small banners that can be dragged and that slide on by a timer. The owner fetches the
 * list, handles the swipes and shares the file names, the page and the sideways offset; viewers
 * replay these through SwipeTo and SetBannerOffset. A drag or the timer ends in Slide, which
 * animates the offset and then swaps the page. _isBusy is set from the start of a drag or slide
 * until that swap, and holds off taps, new swipes and the timer.
 */
namespace Tesmira.Fishing;

/// <summary>The harbour's small banners, which a player swipes and which turn by themselves. Viewers' banners move with the owner's.</summary>
[Needs(typeof(MarinaAppealBannerView))]
[Needs(typeof(SwipeController))]
public sealed class MarinaAppealBannerPresenter : Component
{
    private const float AutoChangeInterval = 5;

    [Inject]
    private readonly BannerManager _bannerManager;

    [Inject]
    private readonly PlayerManager _playerManager;

    private SynchronizedValue<int> _currentIndex = null!;
    private SynchronizedValue<int> _offsetX = null!;
    private Banner[] _banners = [];
    private float _remainTime = AutoChangeInterval;
    private bool _isBusy;

    /// <summary>Where the finger came down; null unless it drags the banner.</summary>
    private float? _swipeStart;
    /// <summary>
    /// The offset shown for the current drag, already damped, and not the distance the finger has
    /// moved.
    /// </summary>
    private float _dragged;

    /// <summary>
    /// Stays false for a viewer, whose _banners is not filled, so OnUpdate leaves the turning to
    /// the owner.
    /// </summary>
    public bool CanSwiping => _banners.Length > 1;

    private MarinaAppealBannerView View => Owner.Require<MarinaAppealBannerView>();

    public void Show() => View.Show();

    protected override void OnStart()
    {
        var fileNames = Synchronized.Retained<string[]?>("MarinaAppealBannerPresenter_ImageFileNames");
        _currentIndex = Synchronized.Retained<int>("MarinaAppealBannerPresenter_CurrentIndex");
        _offsetX = Synchronized.Retained<int>("MarinaAppealBannerPresenter_OffsetX");
        View.Button.Taps(_playerManager.IsPlayer, () => !_isBusy, throttle: 1)
            .Subscribe(_ => _bannerManager.ActionRunOnInteract(_banners[View.Page]))
            .AddTo(this);
        if (_playerManager.IsPlayer)
        {
            InitializeForPlayer(fileNames).Forget();
            return;
        }
        // Only file names are shared. Each side loads the pictures itself, and GetSprite picks
        // them in that side's own language.
        fileNames.GetReactivePropertyOfPlayer().WhereNotNull().Subscribe(names => LoadAsync(names).Forget()).AddTo(this);
        _currentIndex.GetReactivePropertyOfPlayer().Subscribe(View.SwipeTo).AddTo(this);
        _offsetX.GetReactivePropertyOfPlayer().Subscribe(offset => View.SetBannerOffset(offset)).AddTo(this);
    }

    protected override void OnUpdate()
    {
        if (!CanSwiping)
            return;
        _remainTime = _isBusy ? AutoChangeInterval : _remainTime - App.Time.Delta;
        if (_remainTime <= 0)
            AddCurrentIndex(1);
    }

    private async Task InitializeForPlayer(SynchronizedValue<string[]?> fileNames)
    {
        if (await _bannerManager.GetList(BannerDisplayPlace.MarinaSmall, Lifetime) is not { Banners: { } banners })
            return;
        string[] names = [.. banners.Select(static banner => banner.ImageFileName)];
        fileNames.SetValue(names);
        _currentIndex.SetValue(0);
        // The last harbour may have been left in the middle of a slide: without this, the viewers' banner would stay there until the next.
        SetBannerOffset(0);
        // Switches on the timer and the swiping, even while images are loading. LoadAsync below
        // gives the view its page count before it waits for anything.
        _banners = banners;
        var swipes = Owner.Require<SwipeController>();
        // _swipeStart is set only by an accepted start. A swipe that begins during a slide is
        // therefore ignored through its moves and its end.
        swipes.OnSwipeStartAsObservable.Where(_ => CanSwiping && !_isBusy).Subscribe(OnSwipeStart).AddTo(this);
        swipes.OnSwipeMovingAsObservable.Where(_ => _swipeStart is not null).Subscribe(OnSwiping).AddTo(this);
        swipes.OnSwipeEndAsObservable.Where(_ => _swipeStart is not null).Subscribe(OnSwipeEnd).AddTo(this);
        await LoadAsync(names);
    }

    /// <summary>Nobody waits for these images, so each is shown as soon as it has loaded.</summary>
    private Task LoadAsync(string[] names)
    {
        // The view holds this same array while it fills. The first call sets the number of pages
        // with blank banners, and later calls redraw as pictures arrive. A picture that can't be
        // loaded leaves its page blank.
        var sprites = new Sprite?[names.Length];
        View.SetSprites(sprites);
        // Select hands over each name's position, so a picture lands in its own slot whatever
        // order the downloads finish in.
        return Task.WhenAll(names.Select(ShowAsync));

        async Task ShowAsync(string name, int index)
        {
            sprites[index] = await _bannerManager.GetSprite(name, Lifetime);
            View.SetSprites(sprites);
        }
    }

    private void OnSwipeStart(SwipeData swipe)
    {
        _isBusy = true;
        _dragged = 0;
        _swipeStart = swipe.Position.X;
    }

    /// <summary>A little beyond half its width the banner follows as on a rubber band.</summary>
    private void OnSwiping(SwipeData swipe)
    {
        var limit = 0.55f * View.Width;
        _dragged += swipe.Delta.X;
        // At a width of 400 the limit is 220. A drag to 240 is shown at (240 + 220) / 2 = 230. As
        // the damped value is stored, 20 more make 250 and are shown at 235.
        if (Math.Abs(_dragged) > limit)
            _dragged = (_dragged + Math.Sign(_dragged) * limit) / 2;
        SetBannerOffset(_dragged);
    }

    private void OnSwipeEnd(SwipeData swipe)
    {
        // Start minus end, so a finger moving left gives a positive distance and the next page. At
        // a width of 400, a move from 500 to 250 is 250 and turns; one from 500 to 350 is 150 and
        // slides back. The finger's real distance counts here, not the damped one.
        var distance = _swipeStart!.Value - swipe.Position.X;
        _swipeStart = null;
        if (Math.Abs(distance) > View.Width / 2)
            AddCurrentIndex(Math.Sign(distance));
        else
            Slide(0, 0.1f, View.Page);
    }

    /// <summary>
    /// The next page comes in from the right, so a step of 1 slides to minus one width.
    /// </summary>
    private void AddCurrentIndex(int addNum) => Slide(-addNum * View.Width, 0.3f, VodoMathUtility.Wrap(View.Page + addNum, _banners.Length));

    /// <summary>
    /// Starts from the current offset, so after a drag the banner moves on from where it was let
    /// go. Sliding back uses the same path with an unchanged page.
    /// </summary>
    private void Slide(float toOffset, float seconds, int page)
    {
        _isBusy = true;
        Tween
            .Value(View.CurrentOffset, toOffset, seconds, SetBannerOffset)
            .BoundTo(this)
            .Then(() =>
            {
                // After a full slide the neighbour stands where the banner belongs. Swapping the
                // page and setting the offset to 0 puts the same picture there, so nothing jumps.
                // The owner does not subscribe to _currentIndex and so calls SwipeTo itself.
                // _isBusy is cleared last, when the view is at rest.
                _currentIndex.SetValue(page);
                View.SwipeTo(page);
                SetBannerOffset(0);
                _isBusy = false;
            });
    }

    /// <summary>
    /// Rounded for the owner too, because the shared offset is an int and both sides should draw
    /// the same position.
    /// </summary>
    private void SetBannerOffset(float offset)
    {
        View.SetBannerOffset(MathF.Round(offset));
        _offsetX.SetValue((int)MathF.Round(offset));
    }
}

/// <summary>A banner and the neighbour that a drag pulls in. It appears once <see cref="Show"/> was called and an image has loaded.</summary>
[Needs(typeof(CanvasGroup))]
public sealed class MarinaAppealBannerView : Component
{
    [Authored]
    private readonly BannerImage _smallBanner;

    [Authored]
    private readonly BannerImage _dummyBannerObject;

    [Authored]
    private readonly BannerFooter _bannerFooter;

    private Sprite?[] _sprites = [];
    /// <summary>
    /// Kept as received, even if it lies beyond the sprites. Page wraps it on reading, and
    /// SetSprites applies it again, so an index that arrives before the file names still takes
    /// effect.
    /// </summary>
    private int _index;
    /// <summary>
    /// Remembers an early Show, so that SetSprites can repeat it once a picture is there.
    /// </summary>
    private bool _isShowRequested;

    public GameButton Button => _smallBanner.Owner.Require<GameButton>();
    public float Width => _smallBanner.Width;
    public float CurrentOffset => _smallBanner.Offset;
    public int Page => VodoMathUtility.Wrap(_index, _sprites.Length);

    public void SetSprites(Sprite?[] sprites)
    {
        _sprites = sprites;
        _bannerFooter.Setup(sprites.Length, Page);
        SwipeTo(_index);
        if (_isShowRequested)
            Show();
    }

    public void Show()
    {
        _isShowRequested = true;
        var group = Owner.Require<CanvasGroup>();
        // With no picture loaded the group stays as it is. Touches are let in when the fade has
        // ended.
        if (_sprites.Any(static sprite => sprite != null))
            group.FadeTo(1, 0.3f).Then(() => group.TakesTouches = true);
    }

    public void SwipeTo(int index)
    {
        _index = index;
        _smallBanner.SetSprite(_sprites.ElementAtOrDefault(Page));
        _bannerFooter.SetPage(Page);
    }

    public void SetBannerOffset(float offset)
    {
        // The sign picks the neighbour. At a width of 400 and an offset of -100, the next page
        // stands at 300, right beside the banner; at 100, the previous page stands at -300. At 0
        // the neighbour gets no picture.
        var side = Math.Sign(offset);
        _smallBanner.Offset = offset;
        _dummyBannerObject.Offset = offset - side * Width;
        _dummyBannerObject.SetSprite(side == 0 ? null : _sprites.ElementAtOrDefault(VodoMathUtility.Wrap(Page - side, _sprites.Length)));
    }
}
