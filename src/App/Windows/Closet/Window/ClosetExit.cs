namespace Tesmira.Features;

/// <summary>Leaves the closet, with or without saving, and resets the look to the saved one.</summary>
public sealed class ClosetExit : Component
{
    private readonly AsyncLock _lock = new();
    private bool _isOverLive;

    [Authored]
    private readonly ClosetView _closetView;

    [Authored]
    private readonly TabController _tabController;

    [Authored]
    private readonly StageArea _stageArea;

    [Inject]
    private readonly ClosetService _closetService;

    [Inject]
    private readonly ClosetStatus _closetStatus;

    [Inject]
    private readonly ClosetAdjusterService _closetAdjusterService;

    [Inject]
    private readonly ClosetNavigator _navigator;

    [Inject]
    private readonly LiveClosetStatus _liveClosetStatus;

    [Inject]
    private readonly LiveService _liveService;

    [Inject]
    private readonly DialogFactory _dialogFactory;

    [Inject]
    private readonly SignUpService _signUpService;

    [Inject]
    private readonly NewAvatarLook _newAvatarLook;

    [Inject]
    private readonly LoadingCover _loadingCover;

    [Inject]
    private readonly INativeInterfaceOutput _nativeInterfaceOutput;

    [Inject]
    private readonly EventLogger _eventLogger;

    [Inject]
    private readonly MiniAvatarExportService _miniAvatars;

    private bool IsDirty =>
        _closetStatus.IsPartsSetDirty.Value && (_closetService.HasEdits || (_isOverLive && _liveClosetStatus.DiffersFrom(_closetService)));

    /// <summary>Runs one flow at a time. The loading cover blocks touches, but not the back key.</summary>
    public void On<T>(Observable<T> clicks, Func<T, Task> flow) =>
        clicks.Subscribe(click => _lock.TryRunAsync(_ => flow(click), Lifetime).Forget()).AddTo(this);

    protected override void OnStart()
    {
        // The button to the shops closes the whole view. A form that has opened the closet would lose its answers.
        var hasCaller = _navigator.Caller != null;
        _closetView.SetActiveGachaShopButton(!(_closetService.IsTryingOn || _closetService.IsNewUser || _liveService.IsOnAir || hasCaller));
        _isOverLive = _liveService.IsOnAir;
        _liveClosetStatus.IsOpen.Value = _isOverLive;
        if (_isOverLive)
        {
            _stageArea.Left = LiveLayout.LeftSideWidth;
            On(_liveService.IsOnAirObservable.Where(static isOnAir => !isOnAir).Take(1), _ => LeaveEndedLiveAsync());
        }
        // After a call, a form begins again at its own window.
        App.UnsavedWork.ReportEdits(HasEdits, hasCaller ? null : () => HasEdits() ? _closetService.PutEditsAside() : null).AddTo(this);
        On(_closetView.OnClickCancel, _ => CancelAndLeaveAsync());
        On(_closetView.OnClickSave, _ => SaveAsync());
        On(_closetView.OnClickReset, _ => ResetAsync());
        On(_closetView.OnClickGacha, _ => GoToGachaListAsync());
    }

    protected override void OnDestroy() =>
        // Also when the live ends, or the host closes the view, while the closet is open.
        _liveClosetStatus.IsOpen.Value = false;

    private bool HasEdits() => IsDirty && !_closetService.IsTryingOn;

    private async Task SaveAsync()
    {
        RememberCategory();
        _closetService.CustomMode.Value = new ClosetCustomMode();
        _closetAdjusterService.SaveAdjustedTransformToPrefs();
        if (_isOverLive)
        {
            if (await SaveAllAsync() is null)
                return;
            _eventLogger.Log(EventLogs.LiveClosetSave);
            FinishSaving();
            if (!Lifetime.IsCancellationRequested)
                LeaveToLive();
        }
        else
        {
            var look = _signUpService.IsSignUp ? await _newAvatarLook.ChooseAsync(Lifetime) : _closetService.SelectedId;
            // Only the user can break off the save: whatever closes the window does not undo it.
            if (
                look is not { } id
                || await _loadingCover.ShowWhileAsync(cancel => _closetService.SaveAsLook(id, cancel), CancellationToken.None) is null
            )
                return;
            _miniAvatars.SaveMiniAvatarAsync(_closetService.SelectedId).Forget();
            FinishSaving();
            if (!Lifetime.IsCancellationRequested)
                _navigator.Next();
        }
    }

    /// <summary>An error may close all windows meanwhile. Then a look that could not be saved is dropped.</summary>
    private async Task<IReadOnlyList<UserAvatar>?> SaveAllAsync()
    {
        IReadOnlyList<UserAvatar>? saved = null;
        try
        {
            saved = await _loadingCover.ShowWhileAsync(cancel => _closetService.SaveAllAvatars(cancel), CancellationToken.None);
            return saved;
        }
        finally
        {
            if (saved is null && Lifetime.IsCancellationRequested)
                RestoreStreamedLook();
        }
    }

    private void FinishSaving()
    {
        _liveClosetStatus.SaveRestorePoint(_closetService);
        _closetStatus.IsPartsSetDirty.Value = false;
    }

    private async Task CancelAndLeaveAsync()
    {
        if (_closetService.IsTryingOn)
        {
            _closetService.CancelFromGachaAndShopTryingOn();
            _navigator.Back();
            return;
        }
        RememberCategory();
        if (!await ConfirmLeaveAsync())
            return;
        if (_isOverLive)
        {
            RestoreStreamedLook();
            LeaveToLive();
            return;
        }
        _closetService.Cancel();
        _navigator.Back();
    }

    private async Task GoToGachaListAsync()
    {
        RememberCategory();
        _nativeInterfaceOutput.SendEvent(NativeEventUserEventLog.MakeSelectContentShowGachaAvatarShopListButton());
        if (!await ConfirmLeaveAsync())
            return;
        _closetService.Cancel();
        RootNavigator.GetRouter().GoToVantorCloseState(startFromDownload: false, VantorViewCloseType.OpenGachaAvatarShopList);
    }

    private async Task ResetAsync()
    {
        if (
            !await _dialogFactory.ConfirmAsync(
                Localizer.GetString(Label.ClosetConfirmLookResetDialog),
                Label.ClosetConfirmLookResetDialogOk,
                Label.CommonKeepEditing,
                Lifetime
            )
        )
            return;
        _eventLogger.Log(EventLogs.ClosetAvatarReset);
        _closetService.RestoreCurrentAvatar();
        _closetStatus.IsAdjusterUiDisplayed.Value = false;
        _closetStatus.IsPartsSetDirty.Value = _liveService.IsOnAir && _liveClosetStatus.DiffersFrom(_closetService);
    }

    private void RestoreStreamedLook()
    {
        _closetService.RestoreAvatarPartsContainers(_liveClosetStatus.RestoreAvatarPartsContainers);
        _closetService.SelectedId = _liveClosetStatus.RestoreLookId;
        _closetService.Cancel();
        _closetService.BackupAllAvatar();
    }

    /// <summary>
    /// Closes the closet when the live has ended, unless the user wants to keep editing. The live's window below waits for that. A save that is
    /// running closes it by itself.
    /// </summary>
    private Task LeaveEndedLiveAsync()
    {
        if (IsDirty)
            return CancelAndLeaveAsync();
        LeaveToLive();
        return Task.CompletedTask;
    }

    private void LeaveToLive()
    {
        _liveClosetStatus.IsOpen.Value = false;
        _navigator.Back();
    }

    private void RememberCategory() => _tabController.SaveLastSelectedCategory(_closetStatus.DisplayedCategory.Value);

    /// <summary>A new avatar is lost with its last edits undone, too: the sign-up goes back to the ready-made ones.</summary>
    private async Task<bool> ConfirmLeaveAsync()
    {
        if (!IsDirty && !_signUpService.IsCustomized)
            return true;
        if (!await _dialogFactory.ConfirmDiscardAsync(Lifetime))
            return false;
        if (_liveService.IsOnAir)
            _eventLogger.Log(EventLogs.LiveClosetAvatarReset);
        return true;
    }
}
