namespace Tesmira.Features;

/// <summary>
/// The window under all others: the stage with the user's avatar. There is only one, which is never closed. The router resets it when it has closed
/// all windows above.
/// </summary>
public sealed class AvatarPresenter : AbstractPresenter
{
    private const float SecondsToCover = 0.3f;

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

    [Authored]
    private readonly StageCamera _stageCamera;

    [Authored]
    private readonly StageGuests _stageGuests;

    [Authored]
    private readonly OwnLook _ownLook;

    [Inject]
    private readonly AvatarService _avatarService;

    [Inject]
    private readonly UserAvatarService _userAvatarService;

    [Inject]
    private readonly AvatarEmoteService _avatarEmoteService;

    [Inject]
    private readonly AppDataHolder _appDataHolder;

    [Inject]
    private readonly AppLifecycleService _appLifecycleService;

    [Inject]
    private readonly SarnetMotionSyncService _sarnetMotionSyncService;

    [Inject]
    private readonly IScreenController _screenController;

    [Inject]
    private readonly LiveGifts _liveGifts;

    [Inject]
    private readonly VosselService _vosselService;

    [Inject]
    private readonly VosselAvatarService _vosselAvatarService;

    [Inject]
    private readonly IReadOnlyList<IAvatarStateHolder> _avatarStateHolders;

    private CancellationTokenSource? _suspendCts;

    /// <summary>True from the closing of the view until it is opened again.</summary>
    public bool IsSuspended { get; private set; }

    public AvatarTrackerHelper AvatarTrackerHelper => field ??= new AvatarTrackerHelper(_tracker, _screenController);

    public CollabHelper CollabHelper =>
        field ??= new CollabHelper(this, _cameraZoomer, _avatarSource, _appDataHolder.RemoteConfig.CurrentValue.AvailableNewCollabAngleForView);

    /// <summary>Resets the stage to the user's own avatar in its current look. Viewers and profiles show somebody else's.</summary>
    public void Reset()
    {
        UnifiedAssetBundleMemoryUnLoader.Shared.UnloadUnusedAssets();
        IsSuspended = false;
        if (!_userAvatarService.Initialized)
            ForgetContent();
        _avatarSource.ResetParameter();
        _userAvatarService.Initialize();
        UpdateSelfAvatarState();
        _stageGuests.Reset();
        _vosselAvatarService.Setup(_avatarSource);
        UpdateVosselStatus();
        var isOwn = !_sarnetMotionSyncService.IsViewer && !ProfileAvatarLaunchOption.MatchType(_appDataHolder.LaunchOption);
        _avatarBackground.SetTarget(isOwn ? AvatarType.Local : AvatarType.Remote0);
        _localAvatar.SetSource(isOwn ? _avatarSource : null);
        if (isOwn)
            _stageCamera.UpdateCameraZoom();
        _ownLook.FetchSelfInfoAsync(reloadLocalAvatar: isOwn, CancellationTokenSourceHelper.Recreate(ref _suspendCts)).Forget();
    }

    private bool IsStageEmpty => Router.Top is WindowType.None or WindowType.Loading && !Router.IsCloseState;

    /// <summary>Closes the view if no window is open, or only the Loading window, which has no button to return to the host.</summary>
    public void LeaveEmptyStage()
    {
        if (IsStageEmpty)
            Router.GoToVantorCloseState(startFromDownload: false);
    }

    public void CloseEmoteList() => _avatarEmoteController.CloseList();

    protected override void OnCreate() => _appLifecycleService.OnClosing.Subscribe(_ => Suspend()).AddTo(this);

    protected override void OnStart()
    {
        _liveGifts.Follow(Lifetime);
        _vosselService.Vossel.Subscribe(_ => UpdateVosselStatus()).AddTo(this);
        _avatarStateHolders.Select(holder => holder.OnUpdated).Merge().Subscribe(_ => UpdateSelfAvatarState()).AddTo(this);
        UpdateSelfAvatarState();
        // The back key acts a moment after its press. Ignored if a window was open then: the press was meant for that window.
        var wasStageEmptyAtPress = false;
        App.Input.Keys.Where(static press => press is { Key: Key.Escape, Repeated: false })
            .Subscribe(_ => wasStageEmptyAtPress = IsStageEmpty)
            .AddTo(this);
        BackKeyHelper
            .SubscribeForTutorial(() =>
            {
                if (wasStageEmptyAtPress && !ScreenTouchBlock.IsAnyOpen)
                    LeaveEmptyStage();
            })
            .AddTo(this);
        App.Graphics.PrepareAsync(Owner, Lifetime).Forget();
    }

    protected override void OnDestroy() => CancellationTokenSourceHelper.SafeRelease(ref _suspendCts);

    /// <summary>Releases everything on stage that was loaded from the old content, after a download has replaced it.</summary>
    private void ForgetContent()
    {
        _avatarService.LocalAvatarOnceConstructed.Value = false;
        _localAvatar.Release();
        _avatarBackground.ForgetContent();
        UnifiedAssetBundleMemoryUnLoader.Shared.InvalidateAll();
        _avatarEmoteService.Release();
        _avatarEmoteService.Initialize();
    }

    private void Suspend()
    {
        IsSuspended = true;
        UpdateSelfAvatarState();
        _localAvatar.CancelLoading();
        HideAvatarAsync(CancellationTokenSourceHelper.Recreate(ref _suspendCts)).Forget();
    }

    /// <summary>The avatar stays until the host's page has covered the stage, or until the view opens again, as it does after the sign-up.</summary>
    private async Task HideAvatarAsync(CancellationToken cancellationToken)
    {
        await App.Frame.Delay(SecondsToCover, cancellationToken);
        _localAvatar.SetVisibility(false);
    }

    /// <summary>Updates the avatars of a talk's members, which stand beside the stage.</summary>
    private void UpdateVosselStatus()
    {
        if (IsSuspended)
            return;
        if (_vosselService.IsActive)
            _vosselAvatarService.UpdateStatus(_vosselService.Vossel.CurrentValue);
        else
            _vosselAvatarService.Clear();
    }

    /// <summary>Shows and hides the avatars as the active features require, and adapts tracking and frame rate.</summary>
    private void UpdateSelfAvatarState()
    {
        var isLocalShown = !IsSuspended && !AnyActiveHolder(static holder => holder.ShouldHideLocalAvatar);
        var isSelfShown = isLocalShown || (!IsSuspended && AnyActiveHolder(static holder => holder.IsSelfAvatarShown));
        var isAnyShown = isSelfShown || (!IsSuspended && AnyActiveHolder(static holder => holder.IsOtherAvatarShown));
        if (!IsSuspended)
            _localAvatar.SetVisibility(isLocalShown);
        AvatarTrackerHelper.UpdateTrackingState(isSelfShown && !AnyActiveHolder(static holder => holder.ShouldDisableTracker), isAnyShown);
        InitializeAvatarEmoteUI(isSelfShown && _avatarEmoteService.IsActive.Value);
        _avatarBackground.SetVisibility(!AnyActiveHolder(static holder => holder.ShouldHideBackground));
    }

    private bool AnyActiveHolder(Func<IAvatarStateHolder, bool> answer) => _avatarStateHolders.Any(holder => holder.IsActive && answer(holder));

    /// <summary>Emotes are offered once all of them can be played.</summary>
    private void InitializeAvatarEmoteUI(bool activate)
    {
        if (!activate)
            _avatarEmoteController.Deactivate();
        else if (_avatarEmoteService.GetSelectAvatarEmoteContainers().All(static emote => emote.IsActiveEmote))
            _avatarEmoteController.Activate(_appDataHolder.ExperimentalSettings.CurrentValue.HideGestureEmoteInputUi);
    }
}
