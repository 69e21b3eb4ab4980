/*
 * Shows the progress of the download and puts its questions and notices to the user. OnStart
 * subscribes to the view model's delegate and then starts WorkAsync, which waits for the outcome
 * and leads on from there. Progress reports are only stored in _progress; OnLate draws them when
 * they differ from _shown. Questions and failures arrive as objects that carry their own answer,
 * which is given once the dialog has closed.
 */
using System.Globalization;

namespace Tesmira.Features;

/// <summary>Shows how far the work is, and asks and tells the user what must be.</summary>
public sealed class DownloadView : Component
{
    private const double BytesInMegabyte = 1_000_000;

    [Authored]
    private readonly TextGraphic _progressStatusText;

    [Authored]
    private readonly TextGraphic _progressText;

    [Authored]
    private readonly TextGraphic _sizeText;

    /// <summary>Its width is how much is done.</summary>
    [Authored]
    private readonly SceneObject _progressMask;

    [Inject]
    private readonly DownloadViewModel _viewModel;

    [Inject]
    private readonly DownloadEvents _events;

    [Inject]
    private readonly DialogFactory _dialogFactory;

    private readonly CultureInfo _culture = Localizer.Culture;
    /// <summary>
    /// Differs from the default value of _shown, so the first OnLate draws even if no report has
    /// come in.
    /// </summary>
    private DownloadProgress _progress = new(DownloadProgressState.LocalCheck, 0);
    private DownloadProgress _shown;
    private float _fullWidth;

    protected override void OnStart()
    {
        // Read once at the start, because Show narrows the mask and needs the full width to reckon
        // from.
        _fullWidth = _progressMask.Rect.Area.Size.X;
        var view = _viewModel.ViewDelegate;
        view.Progress.Subscribe(progress => _progress = progress).AddTo(this);
        view.ConfirmStart.Subscribe(asked => ConfirmStartAsync(asked).Forget()).AddTo(this);
        view.OnDownloadFailed.Subscribe(notice => ShowDownloadFailedAsync(notice).Forget()).AddTo(this);
        // Comes after the subscriptions, so that nothing raised by the check is missed.
        WorkAsync().Forget();
    }

    protected override void OnLate()
    {
        // Several reports between two calls cost one redraw, with the latest of them.
        if (_progress != _shown)
            Show(_shown = _progress);
        _events.Follow(_progress, _viewModel.IsInLive);
    }

    private async Task WorkAsync()
    {
        var finishType = await _viewModel.CheckDownloadAsync(Lifetime);
        // After an error neither Cancel nor DownloadFinished is called, so the window is not led
        // on from here.
        if (finishType == DownloadFinishType.Error)
            return;
        if (finishType == DownloadFinishType.Cancel)
        {
            _viewModel.Cancel();
            return;
        }
        _events.Finish(_viewModel.IsInLive);
        // Set before the notices, which wait for the user, so that OnLate can draw the finished
        // state behind them.
        _progress = _progress with { Progress = 1 };
        if (finishType == DownloadFinishType.DownloadAll)
            await TellAsync(Localizer.GetString(Label.DownloadDownloadAllFinish));
        if (finishType == DownloadFinishType.ClearCache)
            await TellAsync(Localizer.GetString(Label.DownloadClearCacheFinish));
        _viewModel.DownloadFinished();
    }

    private async Task ConfirmStartAsync(ConfirmStartArg asked)
    {
        // The size is noted before the question, so it is known to the events even if the user
        // declines.
        _events.Bytes = asked.TotalSize;
        var dialog = _dialogFactory.MakeSubTextDialog();
        dialog.SetupButton(Localizer.GetString(Label.DownloadStart));
        // Megabytes are decimal: 12,345,678 bytes are shown as 12.35, with the culture's own
        // separator.
        var size = string.Format(_culture, "{0:F2} MB", asked.TotalSize / BytesInMegabyte);
        // The dialog ends with the question's own token, not with Lifetime.
        asked.Question.Answer(
            await dialog.ShowDialogAsync(
                Localizer.GetString(Label.DownloadAvatarDataDownload),
                Localizer.GetFormattedString(Label.DownloadAvatarDataDownloadCheck, size),
                forbidClose: false,
                asked.Question.CancellationToken
            )
        );
    }

    private async Task ShowDownloadFailedAsync(AsyncArg<Unit> notice)
    {
        // Trouble with the storage is named if there is any; otherwise the general message serves.
        var reason = StorageCheck.TroubleOf(AppHost.Current.DataFolder) ?? Localizer.GetString(Label.DownloadError);
        _events.Fail(reason);
        await TellAsync(reason);
        // Answered after the notice is closed, so whoever waits for this goes on only then.
        notice.Answer(Unit.Default);
    }

    private Task TellAsync(string text) => _dialogFactory.MakeNoticeDialog().ShowDialogAsync(text, scrollText: "", forbidClose: false, Lifetime);

    private void Show(DownloadProgress progress)
    {
        _progressStatusText.Text = Localizer.GetString(
            progress.State switch
            {
                DownloadProgressState.Download => Label.DownloadAvatarDataDownloading,
                DownloadProgressState.CacheClear => Label.DownloadAvatarDataCacheClear,
                _ => Label.DownloadCheckAvatarData,
            }
        );
        _progressText.Text = string.Format(_culture, "{0:F2}%", progress.Share * 100);
        // A total of 0 means that the size is not known yet, and nothing is shown. With 0.25 of
        // 8,000,000 bytes the text is 2.0 / 8.0 MB.
        _sizeText.Text = progress.TotalSize == 0 ? "" : Sizes(progress.Progress * progress.TotalSize, progress.TotalSize);
        _progressMask.Rect.SetSize(_progressMask.Rect.Area.Size with { X = _fullWidth * (float)progress.Share });
    }

    /// <summary>
    /// The total picks the unit for both numbers, so it does not change on the way: 125,000 of
    /// 500,000 bytes is 125 / 500 KB. A total of exactly 1,000,000 is shown in MB.
    /// </summary>
    private string Sizes(double arrived, long all) =>
        all < BytesInMegabyte
            ? string.Format(_culture, "{0:F0} / {1:F0} KB", arrived / 1000, all / 1000.0)
            : string.Format(_culture, "{0:F1} / {1:F1} MB", arrived / BytesInMegabyte, all / BytesInMegabyte);
}
