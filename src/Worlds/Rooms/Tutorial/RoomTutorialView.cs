/*
 * Shows one page at a time, driven by two synchronized values: the page index and whether the
 * tutorial is open. Buttons and swipes only set these values; the subscriptions made in Initialize
 * read the host's state and then draw the page or switch the whole object on or off. Initialize
 * creates both values, so it must run before Open or Close.
 */
namespace Tesmira.Worlds;

/// <summary>A tutorial of pages side by side. The owner reads it while decorating; nobody else sees it.</summary>
public sealed class RoomTutorialView : Component
{
    private const float SlideDistance = 500;
    private const float SlideSeconds = 0.3f;

    private static readonly Color ActiveColor = new(0.302f, 0.753f, 0.922f);
    private static readonly Color DeActiveColor = new(0.835f, 0.863f, 0.91f);

    [Authored]
    private readonly int _tutorialType;

    [Authored]
    private readonly List<SceneObject> _tutorialBodies = [];

    [Authored]
    private readonly ObjectTemplate _carouselImage;

    [Authored]
    private readonly SceneObject _carouselParent;

    [Authored]
    private readonly MultiGameSwipeHandler _swipeHandler;

    [Authored]
    private readonly Button _prevButton;

    [Authored]
    private readonly Button _nextButton;

    [Authored]
    private readonly Button _closeButton;

    [Authored]
    private readonly Button _okButton;

    private SynchronizedValue<int> _currentTutorialIndex = null!;
    private SynchronizedValue<bool> _isShowTutorial = null!;
    /// <summary>
    /// The page last drawn here, from which the next step is counted. Only Show changes it, after
    /// its callers' IsPage check, so it stays a valid index.
    /// </summary>
    private int _currentShowIndex;
    private Vector2 _swipeStartPoint;

    /// <summary>Call it when the room's synchronized values can be sent.</summary>
    /// <param name="isMine">Whether this device is the owner's.</param>
    public void Initialize(Func<bool> isMine)
    {
        // The number in both keys keeps the state of tutorials with different numbers apart.
        _currentTutorialIndex = new($"room_tutorial{_tutorialType}", isRemained: true);
        _isShowTutorial = new($"tutorial_end{_tutorialType}", isRemained: true);
        // Makes one dot per page. Show matches a dot's place among the children to the page index,
        // so other children in this parent would upset the colouring.
        _tutorialBodies.ForEach(_ => _carouselImage.Create(_carouselParent).Active = true);
        // Start minus end makes a swipe to the left positive: from X 300 to X 100 gives 200, thus
        // step 1, the next page. Mostly vertical or too short movements are dropped.
        var swipes = _swipeHandler
            .OnSwipeEndAsObservable()
            .Select(end => _swipeStartPoint - end.Position)
            .Where(movement => MathF.Abs(movement.X) >= MathF.Abs(movement.Y) && MathF.Abs(movement.X) > _swipeHandler.SwipeChangeLimitPixel)
            .Select(static movement => MathF.Sign(movement.X));
        // IsPage is checked before sending, so a step past either end does nothing, and again on
        // receipt, because Show uses the index unchecked.
        Disposable
            .Combine(
                _swipeHandler.OnSwipeStartAsObservable().Subscribe(start => _swipeStartPoint = start.Position),
                Observable
                    .Merge(swipes, _nextButton.Clicked.Select(static _ => 1), _prevButton.Clicked.Select(static _ => -1))
                    .Select(step => _currentShowIndex + step)
                    .Where(IsPage)
                    .Subscribe(_currentTutorialIndex.SetValue),
                _closeButton.ClickedOrBackKey().Merge(_okButton.Clicked).Subscribe(_ => Close()),
                _currentTutorialIndex.GetReactivePropertyOfHost().Where(IsPage).Subscribe(Show),
                _isShowTutorial.GetReactivePropertyOfHost().Subscribe(isShown => Owner.Active = isShown && isMine())
            )
            .AddTo(this);
    }

    public void Open()
    {
        // Set before the tutorial is shown, so that it starts at the first page and not where it
        // was last left.
        _currentTutorialIndex.SetValue(0);
        _isShowTutorial.SetValue(true);
    }

    public void Close() => _isShowTutorial.SetValue(false);

    private bool IsPage(int index) => index >= 0 && index < _tutorialBodies.Count;

    private void Show(int index)
    {
        var oldPage = _tutorialBodies[_currentShowIndex];
        var newPage = _tutorialBodies[index];
        // Going from page 0 to 1 moves the old page to X -500, going back moves it to 500. It is
        // hidden only once it has slid out. Drawing the same page again skips this, or the page
        // would hide itself.
        if (oldPage != newPage)
            Slide(oldPage, index > _currentShowIndex ? -SlideDistance : SlideDistance).Then(() => oldPage.Active = false);
        _currentShowIndex = index;
        newPage.Active = true;
        Slide(newPage, 0);
        _prevButton.Owner.Active = index > 0;
        // On the last page the OK button takes the place of the next button; with a single page
        // that is so from the start.
        _nextButton.Owner.Active = IsPage(index + 1);
        _okButton.Owner.Active = !IsPage(index + 1);
        foreach (var (position, dot) in _carouselParent.Children.Index())
            dot.Require<Graphic>().Color = position == index ? ActiveColor : DeActiveColor;
    }

    private static Tween Slide(SceneObject page, float x)
    {
        // Ends a slide still under way, so that quick page changes don't leave two tweens moving
        // the same page.
        page.KillTweens();
        return page.Rect.MoveTo(page.Rect.Position with { X = x }, SlideSeconds).BoundTo(page);
    }
}
