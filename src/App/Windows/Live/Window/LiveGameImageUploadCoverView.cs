/*
 * Fades a cover with a blurred copy of the game's icon in and out, and announces both ends:
 * OnStartShow before the fade-in, OnCompleteHide once the fade-out is done and the cover is
 * inactive. The component owns the blurred texture and destroys it on the next Show or at its own
 * end. The caller supplies the progress and reacts to OnClickCancel.
 */
namespace Tesmira.Features;

/// <summary>Covers the live while the players' photos for a game are sent, and shows the progress.</summary>
public sealed class LiveGameImageUploadCoverView : Component
{
    private const float FadeSeconds = 0.3f;

    [Authored]
    private readonly TextureImage _image;

    [Authored]
    private readonly CanvasGroup _cover;

    [Authored]
    private readonly TextGraphic _progressText;

    [Authored]
    private readonly SceneObject _fill;

    [Authored]
    private readonly Button _cancelButton;

    private readonly Subject<Unit> _onStartShow = new();
    private readonly Subject<Unit> _onCompleteHide = new();
    private float _progressMaxWidth;

    public Observable<Unit> OnClickCancel => _cancelButton.ClickedOrBackKey();
    public Observable<Unit> OnStartShow => _onStartShow;
    public Observable<Unit> OnCompleteHide => _onCompleteHide;

    public void Show(Texture? liveGameIcon)
    {
        _onStartShow.OnNext(default);
        _cover.KillTweens();
        _cover.Alpha = 0;
        _cover.Owner.Active = true;
        // Has to precede the assignment below, which drops the reference to the previous blurred
        // texture.
        DestroyImage();
        _image.Texture = liveGameIcon == null ? null : _image.Owner.Require<BlurImageComponent>().Blur(liveGameIcon);
        _cover.FadeTo(1, FadeSeconds);
    }

    public void Hide()
    {
        // Stops a fade-in still running, which would pull Alpha the other way.
        _cover.KillTweens();
        _cover
            .FadeTo(0, FadeSeconds)
            .Then(() =>
            {
                _cover.Owner.Active = false;
                _onCompleteHide.OnNext(default);
            });
    }

    /// <param name="progress">From 0 to 1.</param>
    public void ChangeProgress(float progress)
    {
        _progressText.Text = Localizer.FormatPercent(progress);
        // With a full width of 200, a progress of 0.25 gives 50; the height stays.
        _fill.Rect.SizeDelta = _fill.Rect.SizeDelta with { X = _progressMaxWidth * progress };
    }

    protected override void OnCreate()
    {
        // Must be read before ChangeProgress(0), which shrinks the bar and would leave zero as its
        // full width.
        _progressMaxWidth = _fill.Rect.SizeDelta.X;
        ChangeProgress(0);
    }

    protected override void OnDestroy() => DestroyImage();

    private void DestroyImage()
    {
        if (_image.Texture != null)
            _image.Texture.Destroy();
    }

    public sealed class Factory : Factory<LiveGameImageUploadCoverView>;
}
