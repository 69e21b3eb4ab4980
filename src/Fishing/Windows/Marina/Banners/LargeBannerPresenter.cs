/*
 * Runs a carousel of large banners whose page lives in a synchronized index, so that owner and
 * viewers turn together. The arrows and the timer both end in AddCurrentIndex, which writes the
 * index; the picture changes when that value comes back through BannerChangeTo. LargeBannerView
 * holds the sprites and the visible page and reports presses. LargeBannerPresenter holds the
 * matching banners and decides what a press does, so both arrays must keep the same order and
 * length.
 */
namespace Tesmira.Fishing;

/// <summary>Shows large banners one at a time, and turns to the next one every five seconds.</summary>
public sealed class LargeBannerPresenter : ModalManagePresenterBase
{
    private const float AutoChangeInterval = 5;

    [Inject]
    private readonly BannerManager _bannerManager;

    [Inject]
    private readonly HideViewReasonManager _hideViewReasonManager;

    private SynchronizedValue<int> _currentIndex = null!;
    private Banner[] _banners = [];
    private float _remainTime = AutoChangeInterval;

    private LargeBannerView View => (LargeBannerView)ModalManageViewBase;

    /// <summary>
    /// Takes back the reason that OnInitialize added under the same condition. OnClose calls this
    /// as well.
    /// </summary>
    public override void Dispose()
    {
        if (!WasOpenThisViewFromModalsManagePresenter)
            _hideViewReasonManager.Remove(HideViewReason.OpenUnmanagedLargeBannerView);
    }

    protected override async Task OnInitialize(ModalBindData modalBindData)
    {
        // Read before this screen adds its own reason below, which could otherwise count as being
        // in the way. A banner opened from the modal stack skips the test.
        var isInTheWay = modalBindData.OpenType == ModalOpenType.NonManaged && _hideViewReasonManager.IsActiveIfIgnoreReasons();
        if (Synchronized.As<BannerBindData>(modalBindData.BindData)?.BannerEntity is not { Banners.Length: > 0 } entity || isInTheWay)
        {
            OnErrorInitialize();
            return;
        }
        if (!WasOpenThisViewFromModalsManagePresenter)
            _hideViewReasonManager.Add(HideViewReason.OpenUnmanagedLargeBannerView, () => !Alive);
        var shared = Synchronized.Retained<BannerEntity?>("LargeBannerPresenter_BannersEntity");
        _currentIndex = Synchronized.Retained<int>("LargeBannerPresenter_CurrentIndex");
        shared.SetValue(entity);
        // A retained value can outlast the screen that wrote it, so the index goes back to the
        // first page before anything subscribes to it.
        _currentIndex.SetValue(0);
        // Awaited so that the sprites and _banners are in place before the subscriptions below use
        // them to turn pages or look up a tapped banner.
        await OnChangeBannerEntity(entity);
        if (!IsPlayer)
            shared.GetReactivePropertyOfPlayer().Skip(1).WhereNotNull().Subscribe(next => OnChangeBannerEntity(next).Forget()).AddTo(this);
        _currentIndex.GetReactivePropertyOfPlayer().Skip(1).Subscribe(View.BannerChangeTo).AddTo(this);
        // Presses during a cross-fade are dropped, so a held arrow cannot start a new turn before
        // the last one has finished.
        View.OnChangePage.Where(_ => !View.IsTurning).Subscribe(AddCurrentIndex).AddTo(this);
        View.OnInteract.Subscribe(page => OnInteract(_banners[page])).AddTo(this);
        View.OnPressClose.ThrottleFirst(DelayForRepeatedHits).Subscribe(_ => OnClose()).AddTo(this);
    }

    protected override void OnUpdate()
    {
        if (_banners.Length < 2 || !IsVisible)
            return;
        // Held at the full interval during a turn, so the five seconds count from the end of the
        // fade.
        _remainTime = View.IsTurning ? AutoChangeInterval : _remainTime - App.Time.Delta;
        if (_remainTime <= 0)
            AddCurrentIndex(1);
    }

    private async Task OnChangeBannerEntity(BannerEntity entity)
    {
        if (entity.Banners is not { Length: > 0 } banners)
            return;
        // The old banners and sprites stay in use during this wait, then both are replaced without
        // another wait between them. A late image is null but keeps its place, so page numbers
        // still match the banners.
        View.SetSprites(await _bannerManager.GetSprites(banners.Select(static banner => banner.ImageFileName), Lifetime));
        _banners = banners;
    }

    /// <summary>
    /// Counts from the page on screen and wraps at both ends: with three banners, 2 + 1 becomes 0
    /// and 0 - 1 becomes 2. A manual turn also restarts the interval.
    /// </summary>
    private void AddCurrentIndex(int addNum)
    {
        _remainTime = AutoChangeInterval;
        _currentIndex.SetValue(VodoMathUtility.Wrap(View.Page + addNum, _banners.Length));
    }

    private void OnInteract(Banner banner)
    {
        // True means that a game screen or the coin shop has opened. A banner outside the modal
        // stack then closes itself; after a web page it stays.
        if (_bannerManager.ActionRunOnInteract(banner) && !WasOpenThisViewFromModalsManagePresenter)
            OnClose();
    }

    private void OnClose()
    {
        SubjectOnResume.OnNext(null);
        Dispose();
    }
}

public sealed class LargeBannerView : ModalManageViewBase
{
    [Inject]
    private readonly SoundManager _soundManager;

    [Authored]
    private readonly BannerImage _largeBanner;

    [Authored]
    private readonly BannerImage _dummyBannerObject;

    [Authored]
    private readonly BannerFooter _bannerFooter;

    [Authored]
    private readonly GameButton _bannerClose;

    [Authored]
    private readonly GameButton _bannerLeft;

    [Authored]
    private readonly GameButton _bannerRight;

    [Authored]
    private readonly GameButton _outOfBanner;

    private readonly Subject<int> _changePage = new();
    private Sprite?[] _sprites = [];
    private Tween? _crossFade;

    public int Page { get; private set; }
    public bool IsTurning => _crossFade is { IsPlaying: true };

    /// <summary>1 for the next page, -1 for the previous one.</summary>
    public Observable<int> OnChangePage => _changePage;
    public Observable<Unit> OnPressClose => _bannerClose.Taps(IsPlayer).Merge(_outOfBanner.Taps());

    /// <summary>Emits the page that was tapped.</summary>
    public Observable<int> OnInteract => _largeBanner.Owner.Require<GameButton>().Taps(IsPlayer, () => !IsTurning, throttle: 1).Select(_ => Page);

    /// <summary>
    /// Needs at least one sprite, because the current one is read at the end; the presenter turns
    /// empty lists away before.
    /// </summary>
    public void SetSprites(Sprite?[] sprites)
    {
        _sprites = sprites;
        // A new list may be shorter than the old one: page 4 becomes page 1 when there are three
        // sprites.
        Page = VodoMathUtility.Wrap(Page, sprites.Length);
        _bannerLeft.Owner.Active = sprites.Length > 1;
        _bannerRight.Owner.Active = sprites.Length > 1;
        _bannerFooter.Setup(sprites.Length, Page);
        _largeBanner.SetSprite(sprites[Page]);
    }

    /// <summary>
    /// Also called with the index of the page already shown, which returns early and starts no
    /// fade.
    /// </summary>
    public void BannerChangeTo(int index)
    {
        var page = VodoMathUtility.Wrap(index, _sprites.Length);
        if (page == Page)
            return;
        // An unfinished fade would go on lowering the alpha that SetSprite is about to set back to
        // 1.
        _crossFade?.Kill();
        // Takes the outgoing picture, so it must run before Page changes. It then fades out while
        // the large banner already carries the new picture.
        _dummyBannerObject.SetSprite(_sprites[Page]);
        Page = page;
        _largeBanner.SetSprite(_sprites[page]);
        _bannerFooter.SetPage(page);
        _crossFade = _dummyBannerObject.Image.FadeTo(0, 0.3f);
    }

    protected override Task OnInitialize(bool isPlayer)
    {
        SetupButton(_bannerLeft, () => _changePage.OnNext(-1), isPlayer, isExecuteWhenLongDown: true);
        SetupButton(_bannerRight, () => _changePage.OnNext(1), isPlayer, isExecuteWhenLongDown: true);
        return Task.CompletedTask;
    }

    protected override Task OnHide()
    {
        // Touches are shut off before the hiding starts, so a tap during it cannot trigger
        // anything more.
        CanvasGroup.TakesTouches = false;
        if (!WasOpenThisViewFromModalsManagePresenter)
            _soundManager.PlaySE(VodoSoundNames.SeButtonClose01);
        return base.OnHide();
    }
}
