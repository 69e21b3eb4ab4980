/*
 * Shows the how-to-play pages on a card that slides in from the side of the turn. On a player's
 * client, arrows and swipes go to Turn, which works out the target page, publishes it if this is
 * the owner, and starts UpdateInformationFrame. Viewers receive the page list and the turns as two
 * separate synchronized values and run the same UpdateInformationFrame. Text and dots change with
 * the card, while ShowImage brings the picture in when it has loaded.
 */
namespace Tesmira.Fishing;

/// <summary>How to play: illustrated pages in a ring, turned by arrows or a swipe. Viewers turn them with the owner.</summary>
public sealed class InformationUIPresenter : ModalManagePresenterBase
{
    [Inject]
    private readonly VodoAPIAdapter _apiAdapter;

    [Inject]
    private readonly BannerManager _bannerManager;

    [Authored]
    private readonly VodoSwipeHandler _swipeArea;

    [Authored]
    private readonly SlidingCard _informationFrame;

    [Authored]
    private readonly Image _informationImage;

    [Authored]
    private readonly TextGraphic _informationText;

    [Authored]
    private readonly BannerFooter _pageDots;

    [Authored]
    private readonly GameButton _prevCursor;

    [Authored]
    private readonly GameButton _nextCursor;

    [Authored]
    private readonly GameButton _informationClose;

    /// <summary>
    /// Holds the tasks and not the sprites, so that a second call for a file still loading joins
    /// the same download.
    /// </summary>
    private readonly Dictionary<string, Task<Sprite?>> _sprites = [];
    /// <summary>
    /// A counter, because a viewer's turns can overlap: the end of the first must not report idle
    /// while the second is still moving.
    /// </summary>
    private readonly BooleanCounter _isTurning = new();
    private SynchronizedValue<SynchronizedUpdateContext?> _turns = null!;
    private HowToPlayListResponse? _response;
    /// <summary>
    /// Also tells a running ShowImage whether its page is still the one on display.
    /// </summary>
    private int _currentPage;

    public override string DisplayName => GameLocalizer.GetString("common_label_how_to_play");

    private bool IsIdle => !_isTurning.Value.CurrentValue && !_swipeArea.IsSpringingBack;

    protected override async Task OnInitialize(ModalBindData modalBindData)
    {
        var pages = Synchronized.Retained<SynchronizedContext?>("InformationUIPresenter_synchronizedContext");
        _turns = Synchronized.Retained<SynchronizedUpdateContext?>("InformationUIPresenter_synchronizedUpdateContext");
        CursorBehavior.Tween(_prevCursor.Owner.Find("Icon")!, _nextCursor.Owner.Find("Icon")!, range: 4, duration: 0.9f);
        _prevCursor.Taps(IsPlayer, () => IsIdle, throttle: 1).Subscribe(_ => Turn(-1, 0)).AddTo(this);
        _nextCursor.Taps(IsPlayer, () => IsIdle, throttle: 1).Subscribe(_ => Turn(1, 0)).AddTo(this);
        _informationClose.Taps(IsPlayer).Subscribe(_ => CloseStack().Forget()).AddTo(this);
        if (!IsPlayer)
        {
            _prevCursor.Owner.Active = false;
            _nextCursor.Owner.Active = false;
            _informationClose.Owner.Active = false;
            pages.GetReactivePropertyOfHost().WhereNotNull().Subscribe(context => _response = context.Response).AddTo(this);
            // The swipe distance isn't sent, so a viewer's card starts its turn from 0.
            _turns.GetReactivePropertyOfHost().WhereNotNull().Subscribe(turn => UpdateInformationFrame(turn, 0).Forget()).AddTo(this);
            return;
        }
        _response = await _apiAdapter.GetHowToPlayList(Lifetime);
        pages.SetValue(new(_response));
        // Direction 0 stays on page 0 and draws it for the first time. It needs the page count, so
        // it has to follow the response.
        Turn(0, 0);
        _swipeArea.TurnCards(() => IsIdle, Turn);
    }

    private void Turn(int direction, float x)
    {
        // Wrapping closes the ring: with 5 pages, going on from page 4 leads to 0, and going back
        // from page 0 leads to 4.
        var turn = new SynchronizedUpdateContext(direction, VodoMathUtility.Wrap(_currentPage + direction, _response!.PageNum));
        if (PlayerManager.IsOwner)
            _turns.SetValue(turn);
        UpdateInformationFrame(turn, x).Forget();
    }

    private async Task UpdateInformationFrame(SynchronizedUpdateContext turn, float x)
    {
        // Set before the first await, so that images still loading for the page before are
        // recognised as outdated.
        _currentPage = turn.Page;
        using var turning = _isTurning.Increment();
        // For a viewer the turn can arrive before the page list.
        await App.Frame.Until(() => _response is not null, Lifetime);
        SoundManager.PlaySE(VodoSoundNames.SeButtonSelect03);
        if (_response!.HowToPlayList?.ElementAtOrDefault(turn.Page) is not { } page)
            return;
        var arrival = _informationFrame.Turn(turn.Direction, x);
        ShowImage(turn.Page, page.ImageUrl ?? "").Forget();
        _informationText.Text = GameLocalizer.GetString(page.TextLangKey ?? "");
        _pageDots.Setup(_response.PageNum, turn.Page);
        // Awaited last, so that text and dots are set while the card moves and _isTurning is held
        // until it has arrived.
        await arrival;
    }

    /// <summary>Runs in the background: the text doesn't wait for the image.</summary>
    private async Task ShowImage(int page, string fileName)
    {
        var loading = GetSprite(fileName);
        // An image that is already loaded appears at once; otherwise the previous page's image is
        // hidden, so that it doesn't stand beside the new text.
        _informationImage.ShowOrHide(loading.IsCompletedSuccessfully ? await loading : null);
        // Tries again until there is an image, and gives up when the page has no file name or
        // another page has been turned to.
        var sprite = await NetworkUtil.RepeatUntilAsync(
            image => image is not null || fileName == "" || page != _currentPage,
            () => GetSprite(fileName),
            Lifetime
        );
        // Checked again after the wait, because a late image would otherwise cover that of the
        // newer page.
        if (page == _currentPage)
            _informationImage.ShowOrHide(sprite);
    }

    private Task<Sprite?> GetSprite(string fileName)
    {
        // An image that failed to load is requested again when its page comes back.
        if (!_sprites.TryGetValue(fileName, out var sprite) || sprite is { IsCompletedSuccessfully: true, Result: null })
        {
            sprite = _bannerManager.GetSprite(fileName, Lifetime);
            _sprites[fileName] = sprite;
        }
        return sprite;
    }

    private sealed record SynchronizedContext(HowToPlayListResponse Response);

    /// <param name="Page">The page that it leads to, for a viewer who missed the turns before.</param>
    private sealed record SynchronizedUpdateContext(int Direction, int Page);
}
