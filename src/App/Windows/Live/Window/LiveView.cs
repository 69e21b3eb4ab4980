namespace Tesmira.Features;

/// <summary>Handles what concerns the whole window of a live: its close button, its end and its errors.</summary>
public sealed partial class LiveView : Component
{
    [Authored]
    private readonly Button _closeButton;

    /// <summary>One for each <see cref="LiveType"/>.</summary>
    [Authored]
    private readonly List<Sprite> _closeButtonSprites = [];

    [Inject]
    private readonly RoomService _roomService;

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

    [Inject]
    private readonly FaceAutoAdjustSetting _faceAutoAdjustSetting;

    [Inject]
    private readonly LiveService _liveService;

    [Inject]
    private readonly LiveGameSelection _games;

    [Inject]
    private readonly MultiGameAvatarService _multiGameAvatarService;

    /// <summary>The close button ignores taps for this long after the closet: its "Save" was in the same place.</summary>
    private const float CloseButtonLockSeconds = 0.6f;

    private readonly Subject<Unit> _onCloseLiveGame = new();
    private readonly SerialDisposable _loadingHold = new();
    private bool _preventConfirmLiveFinishDialog;

    public enum LiveType
    {
        Default,
        World,
    }

    /// <summary>Emits when the owner taps the close button during a game, which then ends the game instead of the live.</summary>
    public Observable<Unit> OnCloseLiveGame => _onCloseLiveGame;

    /// <summary>Whether the live has ended and only the photo for its results is still taken.</summary>
    public bool IsLeaving { get; private set; }

    private bool IsStageComplete =>
        App.Scene.Get<StageCurtain>() is not { IsDown: true }
        && (
            _avatarService.Remote0BackgroundConstructed.CurrentValue
            || _avatarManagerService.DisableDefaultAvatarSystem.CurrentValue
            || _multiGameAvatarService.IsActive.CurrentValue
        );

    public void ChangeCloseButtonVisibility(bool isVisible) => _closeButton.Owner.Active = isVisible;

    public void ChangeLiveType(LiveType type) => _closeButton.Owner.Find("Icon")!.Require<Image>().Sprite = _closeButtonSprites[(int)type];

    public void SetCloseButtonVisible(bool visible) => _closeButton.Owner.Active = visible;

    public async Task ShowCloseButtonAfterClosetAsync()
    {
        _closeButton.Interactable = false;
        SetCloseButtonVisible(true);
        await App.Frame.Delay(CloseButtonLockSeconds, Lifetime);
        _closeButton.Interactable = true;
    }

    protected override void OnStart()
    {
        App.Lifecycle.WorkWhilePaused().AddTo(this);
        _viewModel.AddTo(this);
        // The cover lets taps through unless the live is ending, so that a user who waits for the network can still leave.
        _viewModel
            .Loading.CombineLatest(_viewModel.IsStopping, static (isLoading, isStopping) => (isLoading, isStopping))
            .DistinctUntilChanged()
            .Subscribe(now => _loadingHold.Disposable = now.isLoading ? _loadingCover.Hold(takesTouches: now.isStopping) : null)
            .AddTo(this);
        _loadingHold.AddTo(this);
        _viewModel.PumloErrorResponse.Subscribe(HandleError).AddTo(this);
        _viewModel.OnAir.Skip(1).Where(static isOnAir => !isOnAir).Subscribe(_ => LeaveAsync().Forget()).AddTo(this);
        _avatarGesture.EnableZoom.Value = true;
        _faceAutoAdjustSetting.Enable.Value = false;
        SetUpVisibility();
        if (_viewModel.IsViewer)
            SetCloseButtonVisible(false);
        _closeButton.ClickedOrBackKey().Subscribe(_ => ConfirmLiveFinishAsync().Forget()).AddTo(this);
        _closeButton.Owner.Require<BackKeyTarget>().IsOfPlace = true;
        if (DownloadProfileFloatingView.Find(_uiManager) is { } card)
            HideCard(card);
    }

    /// <summary>A viewer sees the broadcaster's card until there is something on stage, and the live's game is there, too.</summary>
    private void HideCard(DownloadProfileFloatingView card) =>
        App.Frame.Watch(() => IsStageComplete).Where(static isComplete => isComplete).Take(1).Subscribe(_ => card.Hide()).AddTo(card);

    /// <summary>Asks before it ends the live, with one dialog at a time, however often the button is tapped.</summary>
    private async Task ConfirmLiveFinishAsync()
    {
        if (_preventConfirmLiveFinishDialog)
            return;
        if (!_viewModel.IsViewer && _liveService.PlayingLiveGameId > 0 && !_roomService.IsRunningInLive.CurrentValue && !_games.HasEndFailed)
        {
            _onCloseLiveGame.OnNext(default);
            return;
        }
        _preventConfirmLiveFinishDialog = true;
        try
        {
            if (await AskAsync())
                await _viewModel.StopLiveAsync();
            else
                // The live goes on, so the close button tries to end the game again.
                _games.HasEndFailed = false;
        }
        finally
        {
            _preventConfirmLiveFinishDialog = false;
        }
    }

    private Task<bool> AskAsync() =>
        _dialogFactory.ConfirmAsync(Localizer.GetString(Label.LiveConfirmEnd), Label.CommonEnd, Label.HostQuitStay, Lifetime);

    /// <summary>Ends the live if the error forces the user out of it. The error's own dialog is shown elsewhere.</summary>
    private void HandleError(PumloError error)
    {
        if (error.ActionType != ActionType.None)
            _viewModel.StopLiveAsync().Forget();
    }

    /// <summary>Leaves a frame later, so that the code that has ended the live can finish first.</summary>
    private async Task LeaveAsync()
    {
        IsLeaving = true;
        // The avatar poses for the results without the buttons of a live that is over.
        UpdateGroups(shouldUiHidden: true, enableShortsCamera: false, isRecording: false);
        await App.Frame.Next(Lifetime);
        await _viewModel.GoBackAsync(Lifetime);
    }
}
