namespace Tesmira.Features;

/// <summary>
/// The window under all others: the stage with the user's avatar. There is one, which stays; the router resets it whenever it
/// begins anew with the windows above.
/// </summary>
public sealed partial class AvatarPresenter : AbstractPresenter
{
    [Authored]
    private readonly AvatarModerator _localAvatar;

    [Authored]
    private readonly AvatarBackground _avatarBackground;

    [Authored]
    private readonly LocalAvatarSource _avatarSource;

    [Authored]
    private readonly AvatarTracker _tracker;

    [Authored]
    private readonly CameraZoomer _cameraZoomer;

    [Authored]
    private readonly AvatarEmoteController _avatarEmoteController;

    [Inject]
    private readonly AvatarService _avatarService;

    [Inject]
    private readonly UserAvatarService _userAvatarService;

    [Inject]
    private readonly PartsMasterService _partsMasterService;

    [Inject]
    private readonly AvatarEmoteService _avatarEmoteService;

    [Inject]
    private readonly AvatarManagerService _avatarManagerService;

    [Inject]
    private readonly AppDataHolder _appDataHolder;

    [Inject]
    private readonly AppLifecycleService _appLifecycleService;

    [Inject]
    private readonly LiveService _liveService;

    [Inject]
    private readonly SarnetMotionSyncService _sarnetMotionSyncService;

    [Inject]
    private readonly IScreenController _screenController;

    [Inject]
    private readonly ErrorHandler _errorHandler;

    [Inject]
    private readonly IReadOnlyList<IAvatarStateHolder> _avatarStateHolders;

    private CancellationTokenSource? _suspendCts;

    /// <summary>From the closing of the view until it is opened again.</summary>
    private bool _isSuspended;

    private bool IsProfileAvatar => ProfileAvatarLaunchOption.MatchType(_appDataHolder.LaunchOption);

    public AvatarTrackerHelper AvatarTrackerHelper => field ??= new AvatarTrackerHelper(_tracker, _screenController);

    /// <summary>Begins anew: the user's own avatar, in the look that is worn now. Viewers and profiles show somebody else's.</summary>
    public void Reset()
    {
        UnifiedAssetBundleMemoryUnLoader.Shared.UnloadUnusedAssets();
        _isSuspended = false;
        if (!_userAvatarService.Initialized)
            ForgetContent();
        _avatarSource.ResetParameter();
        _localAvatar.ResetPositionAndRotation();
        _userAvatarService.Initialize();
        UpdateSelfAvatarState();
        _avatarManagerService.Setup(_avatarSource);
        _multiGameAvatarService.Setup(_avatarSource);
        ResetCollab();
        ResetTalk();
        var isOwn = !_sarnetMotionSyncService.IsViewer && !IsProfileAvatar;
        _avatarBackground.SetTarget(isOwn ? AvatarType.Local : AvatarType.Remote0);
        _localAvatar.SetSource(isOwn ? _avatarSource : null);
        if (isOwn)
            UpdateCameraZoom();
        FetchSelfInfoAsync(reloadLocalAvatar: isOwn, CancellationTokenSourceHelper.Recreate(ref _suspendCts)).Forget();
    }

    protected override void OnCreate() => _appLifecycleService.OnClosing.Subscribe(_ => Suspend()).AddTo(this);

    protected override void OnStart()
    {
        StartCamera();
        StartGifts();
        StartGacha();
        StartCloset();
        StartCollab();
        StartTalk();
        StartGames();
        _avatarStateHolders.Select(holder => holder.OnUpdated).Merge().Subscribe(_ => UpdateSelfAvatarState()).AddTo(this);
        UpdateSelfAvatarState();
        BackKeyHelper
            .SubscribeForTutorial(() =>
            {
                if (!ScreenTouchBlock.IsAnyOpen)
                    LeaveEmptyStage();
            })
            .AddTo(this);
        App.Graphics.PrepareAsync(Owner, Lifetime).Forget();
    }

    protected override void OnDestroy() => CancellationTokenSourceHelper.SafeRelease(ref _suspendCts);

    /// <summary>The content was replaced: nothing on stage may live on from the old one.</summary>
    private void ForgetContent()
    {
        _avatarService.LocalAvatarOnceConstructed.Value = false;
        _localAvatar.Release();
        UnifiedAssetBundleMemoryUnLoader.Shared.InvalidateAll();
        _avatarEmoteService.Release();
        _avatarEmoteService.Initialize();
    }

    private void Suspend()
    {
        _isSuspended = true;
        UpdateSelfAvatarState();
        CancellationTokenSourceHelper.SafeRelease(ref _suspendCts);
        _localAvatar.CancelLoading();
    }

    /// <summary>Shows who is to be seen, and draws as often as that needs.</summary>
    private void UpdateSelfAvatarState()
    {
        var isLocalShown = !_isSuspended && !Says(static holder => holder.ShouldHideLocalAvatar);
        var isSelfShown = isLocalShown || (!_isSuspended && Says(static holder => holder.IsSelfAvatarShown));
        var isAnyShown = isSelfShown || (!_isSuspended && Says(static holder => holder.IsOtherAvatarShown));
        _localAvatar.SetVisibility(isLocalShown);
        AvatarTrackerHelper.UpdateTrackingState(isSelfShown && !Says(static holder => holder.ShouldDisableTracker), isAnyShown);
        InitializeAvatarEmoteUI(isSelfShown && _avatarEmoteService.IsActive.Value);
        _avatarBackground.SetVisibility(!Says(static holder => holder.ShouldHideBackground));
    }

    private bool Says(Func<IAvatarStateHolder, bool> answer) => _avatarStateHolders.Any(holder => holder.IsActive && answer(holder));

    /// <summary>Emotes are offered once all of them can be played.</summary>
    private void InitializeAvatarEmoteUI(bool activate)
    {
        if (!activate)
            _avatarEmoteController.Deactivate();
        else if (_avatarEmoteService.GetSelectAvatarEmoteContainers().All(static emote => emote.IsActiveEmote))
            _avatarEmoteController.Activate(_appDataHolder.ExperimentalSettings.CurrentValue.HideGestureEmoteInputUi);
    }

    /// <summary>Until the result is disposed, the avatar counts as loading and does not follow the user's choices by itself.</summary>
    private IDisposable WillReloadAndStopAutoReload()
    {
        _avatarSource.StopAutoAvatarReload();
        return Disposable.Combine(_localAvatar.WillReload(), Disposable.Create(_avatarSource.StartAutoAvatarReload));
    }

    /// <summary>Asks until the user's looks are known: without one, home would wait for the avatar for good.</summary>
    private async Task FetchSelfInfoAsync(bool reloadLocalAvatar, CancellationToken cancellationToken)
    {
        var isRepeated = false;
        while (!await TryFetchSelfInfoAsync(reloadLocalAvatar, isRepeated, cancellationToken))
        {
            isRepeated = true;
            await App.Frame.Delay(NetworkUtil.DefaultBackgroundRetryDelay / 1000f, cancellationToken);
        }
    }

    private async Task<bool> TryFetchSelfInfoAsync(bool reloadLocalAvatar, bool isRepeated, CancellationToken cancellationToken)
    {
        using var loading = WillReloadAndStopAutoReload();
        if (!_appDataHolder.IsPumloLogin)
            return true;
        _localAvatar.ChangeOwner(_appDataHolder.PumloId);
        var response = await _userAvatarService.FetchUserAvatarsAsync(cancellationToken);
        if (!response.Ok && isRepeated)
            _errorHandler.LogError(response.Error);
        else if (!response.Ok)
            GiveUpAsync(_errorHandler.ThrowError(response), cancellationToken).Forget();
        if (!response.Ok && !_avatarSource.GetLatestSelectedParts().IsValid)
            return false;
        if (!reloadLocalAvatar)
            return true;
        await _partsMasterService.WaitLoadMasterAsync(cancellationToken);
        if (_avatarSource.GetLatestSelectedParts() is { IsValid: true } look)
            WearAsync(look, cancellationToken).Forget();
        return true;
    }

    /// <summary>
    /// A window that waits for the avatar would never come. The host can open it anew. A fatal error has its own way on, as to the
    /// download, and closing would take its notice away.
    /// </summary>
    private async Task GiveUpAsync(ErrorHandleEntry told, CancellationToken cancellationToken)
    {
        var result = await told.WaitAsync(cancellationToken);
        if (result != ErrorHandleResult.FatalError && !_avatarSource.GetLatestSelectedParts().IsValid)
            LeaveEmptyStage();
    }

    /// <summary>Without a window above, or with one that only waits, there is no button that leads back to the host.</summary>
    private void LeaveEmptyStage()
    {
        if (Router.Top is WindowType.None or WindowType.Loading && !Router.IsCloseState)
            Router.GoToVantorCloseState(startFromDownload: false);
    }

    /// <summary>Nobody stands half dressed: in place of a look with a broken part the avatar wears that of a new user.</summary>
    private async Task WearAsync(AvatarPartsWithInfo look, CancellationToken cancellationToken)
    {
        await _localAvatar.ReloadAvatarDirectAsync(look, cancellationToken);
        if (_localAvatar.CharacterView is not null)
            return;
        _errorHandler.ThrowClientError(ClientErrorCode.LookBroken, Localizer.GetString(Label.HomeLookBroken), showType: ShowType.Message);
        await _localAvatar.ReloadAvatarDirectAsync(
            ClosetUtil.GetDefaultByOriginal(ClosetUtil.GetOriginalFromParts(look.Parts!))[0],
            cancellationToken
        );
    }
}
