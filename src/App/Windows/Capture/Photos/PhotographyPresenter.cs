namespace Tesmira.Features;

/// <summary>The profile photo: the user takes it, looks at it, and takes another or makes it their icon.</summary>
public sealed class PhotographyPresenter : AbstractPresenter
{
    private readonly Subject<Unit> _resultClosed = new();
    private readonly AsyncLock _taking = new();
    private readonly AsyncLock _saving = new();

    [Authored]
    private readonly TakePhotoView _takePhotoView;

    /// <summary>The square that becomes the photo.</summary>
    [Authored]
    private readonly SceneObject _viewfinder;

    [Authored]
    private readonly SceneObject _resultView;

    [Authored]
    private readonly TextureImage _previewView;

    /// <summary>Whether to keep the photo, with its buttons.</summary>
    [Authored]
    private readonly SceneObject _question;

    [Authored]
    private readonly Button _closeButton;

    /// <summary>For those who have only come by from the closet. The photo of a new avatar is not optional.</summary>
    [Authored]
    private readonly SceneObject _afterSaving;

    [Authored]
    private readonly Button _laterButton;

    [Authored]
    private readonly Button _saveIconButton;

    [Authored]
    private readonly Button _retakeButton;

    [Inject]
    private readonly RoomService _roomService;

    [Inject]
    private readonly TakePhoto _takePhoto;

    [Inject]
    private readonly PhotographyService _photographyService;

    [Inject]
    private readonly PhotographyNavigator _navigator;

    [Inject]
    private readonly FaceAutoAdjustSetting _faceAutoAdjustSetting;

    [Inject]
    private readonly LoadingCover _loadingCover;

    [Inject]
    private readonly DialogFactory _dialogFactory;

    [Inject]
    private readonly INativeInterfaceOutput _output;

    [Inject]
    private readonly NativeEventInputBroadcaster _input;

    [Inject]
    private readonly IScreenService _screenService;

    [Inject]
    private readonly TutorialService _tutorialService;

    [Inject]
    private readonly SignUpService _signUpService;

    [Inject]
    private readonly EventTrackerTutorial _tutorialEvents;

    [Inject]
    private readonly AppDataHolder _appDataHolder;

    [Inject]
    private readonly AppLifecycleService _lifecycle;

    private ImageTexture? _photo;

    private bool IsNewUser => _tutorialService.IsTutorialPhase1 || _signUpService.IsSignUp;
    private bool IsDirectStartTakingPhoto => PhotoShootLaunchOption.MatchType(_appDataHolder.LaunchOption);

    /// <summary>The room's window lies under or over this one.</summary>
    private bool IsInRoom => Router.IsOpen(WindowType.Room);

    protected override void OnStart()
    {
        // The user poses here, and the tracker must not take that for the neutral face.
        _faceAutoAdjustSetting.Enable.Value = false;
        _roomService.IsRoomInitialized.Where(static isReady => isReady).Subscribe(_ => _roomService.IsTakingPhoto.Value = true).AddTo(this);
        // A second press must not replace the photo that the user is already looking at.
        _takePhotoView
            .OnClickTakePhotoButton.Where(_ => !_resultView.Active)
            .Subscribe(_ => _taking.TryRunAsync(_ => TakeAsync(), Lifetime).Forget())
            .AddTo(this);
        App.UnsavedWork.ReportEdits(() => _question.ActiveInScene, PutPhotoAside).AddTo(this);
        _retakeButton.ClickedOrBackKey().Where(_ => !_saving.IsTaken).Subscribe(_ => Retake()).AddTo(this);
        _saveIconButton.Clicked.Subscribe(_ => _saving.TryRunAsync(_ => SaveAsync(), Lifetime).Forget()).AddTo(this);
        _closeButton.ClickedOrBackKey().Take(1).Subscribe(_ => Cancel()).AddTo(this);
        _afterSaving.Active = !IsNewUser && !IsDirectStartTakingPhoto && !_navigator.HasCaller;
        _laterButton.Clicked.Take(1).Subscribe(_ => Skip()).AddTo(this);

        // The host shows the new icon on a view of its own.
        _input
            .NativeEventInputMyProfileIconShareView.Where(received => received.EventAction == NativeEventInput.Action.Closed && _resultView.Active)
            .Take(1)
            .Subscribe(_ => _navigator.Next())
            .AddTo(this);

        if (App.UnsavedWork.TakeUp<UnsavedPhoto>() is { } unsaved)
            Show(unsaved.Photo);
    }

    protected override void OnDestroy()
    {
        _resultClosed.OnNext(Unit.Default);
        Replace(null);
        _roomService.ShouldHideUiTemporarily.Value = false;
        _roomService.IsTakingPhoto.Value = false;
    }

    private async Task TakeAsync()
    {
        Log(NativeEventUserEventLog.MakeSelectContentProfileIcon());
        _roomService.ShouldHideUiTemporarily.Value = true;
        if (await _takePhoto.TakePhotoForProfileAsync(_viewfinder.Rect.OnScreen(), Lifetime) is not { } photo)
        {
            _roomService.ShouldHideUiTemporarily.Value = false;
            return;
        }
        Show(photo);
    }

    private void Show(ImageTexture photo)
    {
        _roomService.ShouldHideUiTemporarily.Value = true;
        Replace(photo);
        _previewView.Texture = photo;
        _takePhotoView.Owner.Active = false;
        _resultView.Active = true;
        // A second press of the shutter must not save the photo before the user has seen it.
        App.Ui.GuardFirstMoment();
        _screenService.SetCurrentParticularScreen(ParticularScreenType.MyProfileIconConfirm, _resultClosed.Merge(_lifecycle.OnClosing));
    }

    private void Retake()
    {
        _tutorialEvents.RetakePicture();
        Log(NativeEventUserEventLog.MakeSelectContentProfileIconRetake());
        _roomService.ShouldHideUiTemporarily.Value = false;
        _takePhotoView.Owner.Active = true;
        _resultView.Active = false;
        _resultClosed.OnNext(Unit.Default);
    }

    private async Task SaveAsync()
    {
        _tutorialEvents.FinishTakingPicture();
        Log(NativeEventUserEventLog.MakeSelectContentProfileIconCreated());
        var location = IsInRoom ? ProfileRepository.ShootingLocationType.Room : ProfileRepository.ShootingLocationType.Default;
        if (!await _loadingCover.ShowWhileAsync(cancel => _photographyService.UploadIconImageAsync(_photo!, location, cancel), Lifetime))
        {
            var notice = await _dialogFactory.MakeDialogAsync<NoticeDialog.Factory, NoticeDialog>(Lifetime);
            notice.ShowDialog(
                Localizer.GetString(Label.MyProfileIconConfirmDialogTitleSaveFailed),
                Localizer.GetString(Label.MyProfileIconConfirmDialogSubtitleSaveFailed)
            );
            return;
        }
        _question.Active = false;
        _output.SendEvent(NativeEventOutput.MakeProfileImageUpdated());
        if (!IsNewUser && (IsDirectStartTakingPhoto || !IsInRoom))
            _output.SendEvent(NativeEventOutput.MakeMyProfileIconShareViewOpenEvent());
        else
            _navigator.Next();
    }

    private void Cancel()
    {
        Log(NativeEventUserEventLog.MakeSelectContentCancel());
        if (IsDirectStartTakingPhoto)
            Router.GoToVantorCloseState(startFromDownload: false);
        else
            _navigator.Back();
    }

    private void Skip()
    {
        Log(NativeEventUserEventLog.MakeSelectContentCancel());
        _navigator.Next();
    }

    /// <summary>A photo that the user hasn't said yet whether to keep outlasts the window.</summary>
    private UnsavedPhoto? PutPhotoAside()
    {
        if (!_question.ActiveInScene)
            return null;
        var unsaved = new UnsavedPhoto(_photo!);
        _photo = null;
        return unsaved;
    }

    private void Replace(ImageTexture? photo)
    {
        // The photo that became the icon is not destroyed: the service keeps it for those who show it.
        if (_photo != null && _photo != _photographyService.Icon.CurrentValue)
            _photo.Destroy();
        _photo = photo;
    }

    /// <summary>Logs an event, but not for new users: the tutorial has events of its own for their steps.</summary>
    private void Log(Dictionary<string, object?> userEvent)
    {
        if (!IsNewUser)
            _output.SendEvent(userEvent);
    }

    private sealed record UnsavedPhoto(ImageTexture Photo);
}
