/*
 * Shows a built-in picture after a short wait, then fetches a list of names and creates one page
 * and one dot for each. OnStart connects the pager's events and starts ShowAsync, and LoadAsync
 * fills each page independently. OnUpdate counts _secondsLeft down and turns the page; Mark,
 * called on page changes, restarts the count. _swipe tells a change made by the user from one made
 * by the timer.
 */
namespace Tesmira.Features;

/// <summary>Pictures to look at during the download. They change by themselves, and when the user swipes.</summary>
public sealed class DownloadSlideshow : Component
{
    private const string Folder = "app_image/download_content/";
    private const float SecondsPerPicture = 9;

    private const string FirstPicture = "Tesmira/Images/Download/hello";

    /// <summary>Most often there is nothing to download. During a wait that is shorter than this no picture is shown.</summary>
    private const float SecondsBeforeFirst = 0.4f;

    /// <summary>During a wait that is shorter than this only the built-in picture is shown, and no others are loaded.</summary>
    private const float SecondsBeforeMore = 1;
    private const float SecondsAfterDialog = 3;
    private const float SecondsToFade = 0.3f;

    [Authored]
    private readonly TextureImage _firstPicture;

    [Authored]
    private readonly Pager _pictures;

    [Authored]
    private readonly SceneObject _contents;

    [Authored]
    private readonly SceneObject _pagination;

    [Authored]
    private readonly ObjectTemplate _picture;

    [Authored]
    private readonly ObjectTemplate _dot;

    [Inject]
    private readonly IConfiguration _configuration;

    [Inject]
    private readonly CarouselRepository _carouselRepository;

    [Inject]
    private readonly NetworkImageRepository _networkImageRepository;

    [Inject]
    private readonly ErrorHandler _errorHandler;

    [Inject]
    private readonly EventTrackerTutorial _eventTrackerTutorial;

    private readonly List<Toggle> _dots = [];
    private float _secondsLeft = SecondsPerPicture;

    /// <summary>How far the finger has gone sideways; null while no swipe is under way.</summary>
    private float? _swipe;

    protected override void OnStart()
    {
        _pictures.Changed.Do(LogSwipe).Subscribe(Mark).AddTo(this);
        // Without this reset, the timer's next page change would be logged as a swipe.
        _pictures.Arrived.Subscribe(_ => _swipe = null).AddTo(this);
        _pictures.Owner.Watch(PointerAction.Drag).Subscribe(drag => _swipe = drag.Position.X - drag.PressPosition.X).AddTo(this);
        ShowAsync().Forget();
    }

    protected override void OnUpdate()
    {
        if (_dots.Count < 2)
            return;
        // While a touch block is open the count stands still, raised to 3 if it was lower: 1
        // becomes 3, but 7 stays 7. So the page doesn't turn the moment a dialog closes.
        _secondsLeft = ScreenTouchBlock.IsAnyOpen ? Math.Max(_secondsLeft, SecondsAfterDialog) : _secondsLeft - App.Time.Delta;
        // A page change that falls due while the pager is moving waits until it settles. After the
        // last of five pages, (4 + 1) % 5 leads back to page 0.
        if (_secondsLeft <= 0 && _pictures.Settled)
            _pictures.GoTo((_pictures.Page + 1) % _dots.Count);
    }

    private async Task ShowAsync()
    {
        await App.Frame.Delay(SecondsBeforeFirst, Lifetime);
        _firstPicture.Texture = App.Assets.Load<Texture>(FirstPicture);
        _firstPicture.Alpha = 0;
        _firstPicture.FadeTo(1, SecondsToFade);
        await App.Frame.Delay(SecondsBeforeMore - SecondsBeforeFirst, Lifetime);
        var response = await NetworkUtil.SilentRetryAsync(
            cancel => _carouselRepository.GetCarouselImageUrlListAsync(UrlOf("slideshow_master.json"), cancel),
            _errorHandler,
            Lifetime
        );
        if (!response.Ok)
            return;
        foreach (var name in response.Result)
        {
            // Not awaited, so a slow or failed picture doesn't hold up the others, and pages and
            // dots keep the same order and number.
            LoadAsync(_picture.Create(_contents).GetBelow<TextureImage>()!, name).Forget();
            _dots.Add(_dot.Create(_pagination).Require<Toggle>());
        }
        // A single picture gets neither dots nor swiping.
        _pagination.Active = _pictures.Owner.Require<HitArea>().HitTarget = _dots.Count > 1;

        Mark(0);
    }

    private async Task LoadAsync(TextureImage picture, string name)
    {
        var response = await NetworkUtil.SilentRetryAsync(
            cancel => _networkImageRepository.GetImageAsync(UrlOf(name), cancel),
            _errorHandler,
            picture.Lifetime
        );
        if (!response.Ok)
            return;
        picture.Texture = response.Result;
        picture.Alpha = 0;
        picture.FadeTo(1, SecondsToFade);
        // The texture is destroyed together with the picture that shows it.
        picture.Owner.Destroyed.Subscribe(_ => response.Result.Destroy());
    }

    private void LogSwipe(int page)
    {
        // Both comparisons are false for null, so the timer's changes aren't logged. A drag from X
        // 300 to 180 gives -120, which counts as forward.
        if (_swipe < 0)
            _eventTrackerTutorial.SwipeForwardDownloadScreen(page);
        else if (_swipe >= 0)
            _eventTrackerTutorial.SwipeBackDownloadScreen(page);
    }

    private void Mark(int page)
    {
        _secondsLeft = SecondsPerPicture;
        foreach (var (index, dot) in _dots.Index())
            dot.IsOn = index == page;
    }

    private string UrlOf(string name) => _configuration.StorageOriginServerUrl + Folder + name;
}
