/*
 * Switches a capture button between an idle image and a stop image, and tints the idle one by
 * mode. A mode change goes through SetMode, which first ends the recording look, so a caller picks
 * the mode before StartMovieCapture. Progress is pushed in from outside; nothing here measures
 * time or starts a recording.
 */
namespace Tesmira.Features;

/// <summary>White for a photo, red for a movie, with a ring that fills while it records.</summary>
public sealed class ShortsCameraRecordButton : Component
{
    private const float FadeSeconds = 0.3f;

    [Authored]
    private readonly Button _button;

    [Authored]
    private readonly Image _startImage;

    [Authored]
    private readonly Image _stopImage;

    [Authored]
    private readonly Image _progressImage;

    [Authored]
    private readonly Color _movieCaptureModeColor;

    public Observable<Unit> OnClickAsObservable => _button.Clicked;

    public void StartMovieCapture()
    {
        _startImage.Owner.Active = false;
        _stopImage.Owner.Active = true;
    }

    public void StopMovieCapture()
    {
        _startImage.Owner.Active = true;
        _stopImage.Owner.Active = false;
        _progressImage.FillAmount = 0;
    }

    public void SetPhotoMode(bool immediate) => SetMode(Color.White, immediate);

    public void SetVideoMode(bool immediate)
    {
        _progressImage.Color = _movieCaptureModeColor;
        SetMode(_movieCaptureModeColor, immediate);
    }

    public void SetMovieCaptureProgress(float progress) => _progressImage.FillAmount = progress;

    private void SetMode(Color color, bool immediate)
    {
        StopMovieCapture();
        // A fade still running from the last mode change would go on overwriting the colour set
        // below.
        _startImage.KillTweens();
        if (immediate)
            _startImage.Color = color;
        else
            _startImage.ColorTo(color, FadeSeconds);
    }
}
