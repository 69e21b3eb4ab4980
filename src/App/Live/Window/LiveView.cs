namespace Tesmira.Features;

/// <summary>What holds for the whole window of a live: its end and its errors.</summary>
public sealed class LiveView : Component
{
    [Authored]
    private readonly Button _closeButton;

    [Inject]
    private readonly LiveViewModel _viewModel;

    [Inject]
    private readonly DialogFactory _dialogFactory;

    [Inject]
    private readonly LoadingCover _loadingCover;

    [Inject]
    private readonly AvatarGesture _avatarGesture;

    [Inject]
    private readonly UIManager _uiManager;

    [Inject]
    private readonly AvatarService _avatarService;

    [Inject]
    private readonly AvatarManagerService _avatarManagerService;

    private bool _preventConfirmLiveFinishDialog;

    protected override void OnStart()
    {
        App.Lifecycle.WorksWhilePaused = true;
        // Who waits for the network can still leave.
        _viewModel
            .Loading.CombineLatest(_viewModel.IsStopping, static (isLoading, isStopping) => (isLoading, isStopping))
            .Subscribe(now => _loadingCover.SetShowStatus(now.isLoading, takesTouches: now.isStopping))
            .AddTo(this);
        _viewModel.PumloErrorResponse.Subscribe(HandleError).AddTo(this);
        _viewModel.OnAir.Skip(1).Where(static isOnAir => !isOnAir).Subscribe(_ => LeaveAsync().Forget()).AddTo(this);
        _avatarGesture.EnableZoom.Value = true;
        _closeButton.Clicked.Subscribe(_ => ConfirmLiveFinishAsync().Forget()).AddTo(this);
        BackKeyHelper.Subscribe(_closeButton, () => ConfirmLiveFinishAsync().Forget());
        if (DownloadProfileFloatingView.Find(_uiManager) is { } downloadView)
            HideDownloadView(downloadView);
    }

    protected override void OnDestroy() => App.Lifecycle.WorksWhilePaused = false;

    /// <summary>A viewer sees the broadcaster's card until there is something on stage.</summary>
    private void HideDownloadView(DownloadProfileFloatingView downloadView) =>
        Observable
            .Merge(_avatarService.Remote0BackgroundConstructed, _avatarManagerService.DisableDefaultAvatarSystem)
            .Where(static isOnStage => isOnStage)
            .Take(1)
            .Subscribe(_ => downloadView.Hide())
            .AddTo(downloadView);

    /// <summary>Asks before it ends the live. There is one question at a time, however often one taps.</summary>
    private async Task ConfirmLiveFinishAsync()
    {
        if (_preventConfirmLiveFinishDialog)
            return;
        _preventConfirmLiveFinishDialog = true;
        try
        {
            if (_viewModel.IsViewer || await AskAsync())
                await _viewModel.StopLiveAsync();
        }
        finally
        {
            _preventConfirmLiveFinishDialog = false;
        }
    }

    private Task<bool> AskAsync()
    {
        var dialog = _dialogFactory.MakeConfirmDialog();
        dialog.SetupButton(Localizer.GetString(Label.CommonEnd));
        return dialog.ShowDialogAsync(Localizer.GetString(Label.LiveConfirmEnd), forbidClose: false, Lifetime);
    }

    /// <summary>The error itself is shown over every window; what forces the program away from the live ends it.</summary>
    private void HandleError(PumloError error)
    {
        _loadingCover.Hide();
        if (error.ActionType != ActionType.None)
            _viewModel.StopLiveAsync().Forget();
    }

    /// <summary>Whoever ends the live has one more frame to finish.</summary>
    private async Task LeaveAsync()
    {
        await App.Frame.Next(Lifetime);
        await _viewModel.GoBackAsync(Lifetime);
    }
}
