/*
 * Draws the latest progress that the shared DownloadViewDelegateImpl has published. The
 * subscription only stores the value, and OnLate redraws when it differs from the one last drawn,
 * so several reports within a frame cost one redraw.
 */
using System.Globalization;

namespace Tesmira.Features;

/// <summary>Shows the download's progress: the current step, a percentage, the size and a bar.</summary>
public sealed class DownloadProgressBar : Component
{
    private const double BytesInMegabyte = 1_000_000;

    [Authored]
    private readonly TextGraphic _progressStatusText;

    [Authored]
    private readonly TextGraphic _progressText;

    [Authored]
    private readonly TextGraphic _sizeText;

    /// <summary>Its width shows the progress.</summary>
    [Authored]
    private readonly SceneObject _progressMask;

    [Inject]
    private readonly DownloadViewDelegateImpl _viewDelegate;

    private readonly CultureInfo _culture = Localizer.Culture;
    private DownloadProgress _progress;
    /// <summary>
    /// Null until the first drawing, so that even a default progress is drawn once.
    /// </summary>
    private DownloadProgress? _shown;
    private float _fullWidth;

    protected override void OnCreate()
    {
        // The authored width stands for 100 %, so it must be read before OnLate first resizes the
        // mask.
        _fullWidth = _progressMask.Rect.SizeDelta.X;
        _viewDelegate.Progress.Subscribe(progress => _progress = progress).AddTo(this);
    }

    protected override void OnLate()
    {
        if (_progress == _shown)
            return;
        _shown = _progress;
        Localizer.SetText(
            _progressStatusText,
            _progress.State switch
            {
                DownloadProgressState.Download => Label.DownloadAvatarDataDownloading,
                DownloadProgressState.CacheClear => Label.DownloadAvatarDataCacheClear,
                _ => Label.DownloadCheckAvatarData,
            }
        );
        _progressText.Text = Localizer.FormatPercent(_progress.Share);
        // Progress is a fraction here: 0.25 of 40,000,000 bytes gives "10.0 / 40.0 MB" with a
        // point as separator.
        _sizeText.Text = _progress.TotalSize == 0 ? "" : Sizes(_progress.Progress * _progress.TotalSize, _progress.TotalSize);
        _progressMask.Rect.SetSize(_progressMask.Rect.Area.Size with { X = _fullWidth * (float)_progress.Share });
    }

    /// <summary>
    /// The total alone picks the unit, so both numbers share it: 250,000 of 800,000 bytes gives
    /// "250 / 800 KB".
    /// </summary>
    private string Sizes(double received, long total) =>
        total < BytesInMegabyte
            ? string.Format(_culture, "{0:F0} / {1:F0} KB", received / 1000, total / 1000.0)
            : string.Format(_culture, "{0:F1} / {1:F1} MB", received / BytesInMegabyte, total / BytesInMegabyte);
}
