namespace Tesmira.Features;

/// <summary>Dresses the user's avatar in the look stored on the servers when the view opens, and sends that look to viewers on air.</summary>
public sealed class OwnLook : Component
{
    [Authored]
    private readonly AvatarPresenter _avatarPresenter;

    [Authored]
    private readonly AvatarModerator _localAvatar;

    [Authored]
    private readonly LocalAvatarSource _avatarSource;

    [Inject]
    private readonly UserAvatarService _userAvatarService;

    [Inject]
    private readonly PartsMasterService _partsMasterService;

    [Inject]
    private readonly ClosetService _closetService;

    [Inject]
    private readonly LiveClosetService _liveClosetService;

    [Inject]
    private readonly LiveService _liveService;

    [Inject]
    private readonly ElasticMotionSyncService _elasticMotionSyncService;

    [Inject]
    private readonly ErrorHandler _errorHandler;

    [Inject]
    private readonly AppDataHolder _appDataHolder;

    private ErrorHandleEntry? _failure;

    /// <summary>Fetches the user's looks, and retries until they are known: without one, Home would wait for the avatar forever.</summary>
    public Task FetchSelfInfoAsync(bool reloadLocalAvatar, CancellationToken cancellationToken)
    {
        _failure = null;
        return NetworkUtil.RepeatUntilAsync(() => TryFetchSelfInfoAsync(reloadLocalAvatar, cancellationToken), cancellationToken);
    }

    protected override void OnStart()
    {
        // The motion stream, which carries the look, begins after the live is on air.
        _liveService
            .IsOnAirObservable.DistinctUntilChanged()
            .Where(static isOnAir => isOnAir)
            .DelayFrame(1)
            .Subscribe(_ => BeginLiveLook())
            .AddTo(this);

        // A world sends looks itself. After a world, the motion stream would go on repeating the look from before it.
        _elasticMotionSyncService.OnActiveProviderChanged.Merge(_userAvatarService.Saved).Subscribe(_ => SendLook()).AddTo(this);

        // Clothes that were only tried on in a gacha must not be worn when the view opens again.
        _closetService
            .CustomMode.Pairwise()
            .Where(static modes => modes is ({ Mode: ClosetMode.Gacha }, { Mode: ClosetMode.Default }))
            .Subscribe(_ => _localAvatar.Release())
            .AddTo(this);
    }

    private void BeginLiveLook()
    {
        _liveClosetService.BackupAllAvatar();
        SendLook();
    }

    private void SendLook() => _liveClosetService.SendCurrentAvatar(_appDataHolder.PumloId, _userAvatarService.GetCurrentUserAvatar());

    /// <summary>Until the result is disposed, the avatar counts as loading and does not follow the user's choices by itself.</summary>
    private IDisposable WillReloadAndStopAutoReload()
    {
        _avatarSource.StopAutoAvatarReload();
        return Disposable.Combine(_localAvatar.WillReload(), Disposable.Create(_avatarSource.StartAutoAvatarReload));
    }

    private async Task<bool> TryFetchSelfInfoAsync(bool reloadLocalAvatar, CancellationToken cancellationToken)
    {
        using var loading = WillReloadAndStopAutoReload();
        if (!_appDataHolder.IsPumloLogin)
            return true;
        _localAvatar.ChangeOwner(_appDataHolder.PumloId);
        var response = await _userAvatarService.FetchUserAvatarsAsync(cancellationToken);
        UpdateFailureDialog(response, cancellationToken);
        if (!response.Ok)
        {
            if (!_avatarSource.GetLatestSelectedParts().IsValid)
                return false;
            // Continues with the looks that are already known.
            _partsMasterService.LoadMasterData(false).Forget();
            _userAvatarService.RefreshAsync(cancellationToken).Forget();
        }
        if (!reloadLocalAvatar)
            return true;
        await _partsMasterService.WaitLoadMasterAsync(cancellationToken);
        if (_avatarSource.GetLatestSelectedParts() is { IsValid: true } look)
            WearAsync(look, cancellationToken).Forget();
        return true;
    }

    /// <summary>Shows the user only the first failure. Its dialog closes by itself when the looks have been fetched.</summary>
    private void UpdateFailureDialog(APIResponse response, CancellationToken cancellationToken)
    {
        if (response.Ok)
        {
            _failure?.Resolve(ErrorHandleResult.CanRecover);
            _failure = null;
        }
        else if (_failure is not null)
            _errorHandler.LogError(response);
        else
        {
            var failure = _errorHandler.ThrowError(response);
            _failure = failure;
            CloseWithoutLookAsync(failure, cancellationToken).Forget();
        }
    }

    /// <summary>
    /// Closes the view after the error if no look is known: a window that waits for the avatar would never open. A fatal error leads elsewhere
    /// itself, such as to the download, and closing would remove its notice.
    /// </summary>
    private async Task CloseWithoutLookAsync(ErrorHandleEntry shownError, CancellationToken cancellationToken)
    {
        var result = await shownError.WaitAsync(cancellationToken);
        if (result != ErrorHandleResult.FatalError && !_avatarSource.GetLatestSelectedParts().IsValid)
            _avatarPresenter.LeaveEmptyStage();
    }

    /// <summary>Puts the look on the avatar. If a part of it is broken, the avatar wears a new user's look instead.</summary>
    private async Task WearAsync(AvatarPartsWithInfo look, CancellationToken cancellationToken)
    {
        await _localAvatar.ReloadAvatarDirectAsync(look, cancellationToken);
        // If the user has cleared the downloaded content meanwhile, the avatar loads after the next download.
        if (_localAvatar.CharacterView is not null || App.Bundles.List is null)
            return;
        _errorHandler.ThrowClientError(ClientErrorCode.LookBroken, Localizer.GetString(Label.HomeLookBroken), showType: ShowType.Message);
        await _localAvatar.ReloadAvatarDirectAsync(
            ClosetUtil.GetDefaultByOriginal(ClosetUtil.GetOriginalFromParts(look.Parts!))[0],
            cancellationToken
        );
    }
}
