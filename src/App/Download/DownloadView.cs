using System.Globalization;

namespace Tesmira.Features;

/// <summary>Shows how far the work is, and asks and tells the user what must be.</summary>
public sealed class DownloadView : Component
{
    [Authored]
    private readonly TextGraphic _progressStatusText = null!;

    [Authored]
    private readonly TextGraphic _progressText = null!;

    [Authored]
    private readonly SceneObject _progressMask = null!;

    [Inject]
    private readonly DownloadViewModel _viewModel = null!;

    private float _fullWidth;

    protected override void OnStart()
    {
        _fullWidth = _progressMask.Rect.Area.Size.X;
        Show(Localizer.GetString(Label.DownloadCheckAvatarData), 0);
        _viewModel.ViewDelegate.Progress.Subscribe(Show).AddTo(this);
        _viewModel.ViewDelegate.ConfirmStart.Subscribe(static asked => asked.Question.Answer(true)).AddTo(this);
        _viewModel.ViewDelegate.OnDownloadFailed.Subscribe(notice => TryAgainAsync(notice).Forget()).AddTo(this);
        WorkAsync().Forget();
    }

    private async Task WorkAsync()
    {
        switch (await _viewModel.CheckDownloadAsync(Lifetime))
        {
            case DownloadFinishType.Error:
                return;
            case DownloadFinishType.Cancel:
                _viewModel.Cancel();
                return;
            default:
                _viewModel.DownloadFinished();
                return;
        }
    }

    private async Task TryAgainAsync(AsyncArg<Unit> notice)
    {
        await App.Frame.Delay(3, Lifetime);
        notice.Answer(Unit.Default);
    }

    private void Show(DownloadProgress progress)
    {
        var (label, share) = progress.State switch
        {
            DownloadProgressState.LocalCheck => (Label.DownloadCheckAvatarData, progress.Progress * 0.6),
            DownloadProgressState.PreDownload => (Label.DownloadCheckAvatarData, progress.Progress * 0.4 + 0.6),
            _ => (Label.DownloadAvatarDataDownloading, progress.Progress),
        };
        Show(Localizer.GetString(label), share);
    }

    private void Show(string status, double share)
    {
        _progressStatusText.Text = status;
        _progressText.Text = string.Format(CultureInfo.CurrentCulture, "{0:F2}%", share * 100);
        _progressMask.Rect.SetSize(_progressMask.Rect.Area.Size with { X = _fullWidth * (float)share });
    }
}
