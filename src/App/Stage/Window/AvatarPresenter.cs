namespace Tesmira.Features;

/// <summary>
/// The window under all others: the stage with the user's avatar. There is one, which stays; the router resets it whenever it
/// begins anew with the windows above.
/// </summary>
public sealed class AvatarPresenter : AbstractPresenter
{
    /// <summary>How long the camera takes to step back when a live begins.</summary>
    private const float GlideSeconds = 0.9f;

    [Authored]
    private readonly AvatarModerator _localAvatar;

    /// <summary>Who is on air, for those who watch.</summary>
    [Authored]
    private readonly AvatarModerator _remoteAvatar0;

    [Authored]
    private readonly AvatarBackground _avatarBackground;

    [Authored]
    private readonly LocalAvatarSource _avatarSource;

    [Authored]
    private readonly CameraZoomer _cameraZoomer;

    [Authored]
    private readonly AvatarEmoteController _avatarEmoteController;

    [Inject]
    private readonly AvatarService _avatarService;

    [Inject]
    private readonly UserAvatarService _userAvatarService;

    [Inject]
    private readonly AvatarManagerService _avatarManagerService;

    [Inject]
    private readonly AvatarGesture _avatarGesture;

    [Inject]
    private readonly AppDataHolder _appDataHolder;

    [Inject]
    private readonly AppLifecycleService _appLifecycleService;

    [Inject]
    private readonly SignUpService _signUpService;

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

    private CameraPosition View =>
        _signUpService.IsSignUp ? CameraPosition.SignUpNear
        : _liveService.IsOnAir ? CameraPosition.LiveDefault
        : CameraPosition.Home;

    private AvatarModerator MainAvatar => _sarnetMotionSyncService.IsViewer ? _remoteAvatar0 : _localAvatar;

    private SceneObject? FocusTarget => MainAvatar.CharacterView.GetTransform(Bone.Head);

    /// <summary>Begins anew: the user's own avatar, in the look that is worn now, seen from the front. A viewer sees no own avatar.</summary>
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
        _avatarManagerService.Reset();
        _avatarManagerService.LocalAvatarSource = _avatarSource;
        _avatarBackground.SetTarget(MainAvatar.AvatarType);
        _localAvatar.SetSource(MainAvatar == _localAvatar ? _avatarSource : null);
        UpdateCameraZoom();
        if (MainAvatar == _localAvatar)
            FetchSelfInfoAsync(CancellationTokenSourceHelper.Recreate(ref _suspendCts)).Forget();
    }

    protected override void OnCreate() => _appLifecycleService.OnClosing.Subscribe(_ => Suspend()).AddTo(this);

    protected override void OnStart()
    {
        Observable.Merge(_localAvatar.OnAvatarConstructed, _remoteAvatar0.OnAvatarConstructed).Subscribe(_ => UpdateCameraZoom()).AddTo(this);
        _liveService.IsOnAirObservable.DistinctUntilChanged().Skip(1).Subscribe(_ => UpdateCameraZoom(GlideSeconds)).AddTo(this);
        _avatarGesture.EnableZoom.Skip(1).Subscribe(SetZoomEnabled).AddTo(this);
        _avatarStateHolders.Select(holder => holder.OnUpdated).Merge().Subscribe(_ => UpdateSelfAvatarState()).AddTo(this);
        UpdateSelfAvatarState();
        App.Graphics.PrepareAsync(Owner, Lifetime).Forget();
    }

    protected override void OnDestroy() => CancellationTokenSourceHelper.SafeRelease(ref _suspendCts);

    /// <summary>The content was replaced: nothing on stage may live on from the old one.</summary>
    private void ForgetContent()
    {
        _avatarService.LocalAvatarOnceConstructed.Value = false;
        _localAvatar.Release();
        UnifiedAssetBundleMemoryUnLoader.Shared.InvalidateAll();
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
        _localAvatar.SetVisibility(isLocalShown);
        _avatarEmoteController.Owner.Active = isLocalShown;
        _avatarBackground.SetVisibility(!Says(static holder => holder.ShouldHideBackground));
        if (isLocalShown || (!_isSuspended && Says(static holder => holder.IsSelfAvatarShown || holder.IsOtherAvatarShown)))
            _screenController.ChangeToTargetFrameRate();
        else
            _screenController.ChangeToUIFrameRate();
    }

    private bool Says(Func<IAvatarStateHolder, bool> answer) => _avatarStateHolders.Any(holder => holder.IsActive && answer(holder));

    /// <summary>A window that takes the avatar out of the user's hands shows it from the front.</summary>
    private void SetZoomEnabled(bool isEnabled)
    {
        if (!isEnabled)
        {
            _cameraZoomer.ResetAvatarRotationY();
            _cameraZoomer.ForceResetTargetCameraPosition(MainAvatar.Owner, FocusTarget);
        }
        _cameraZoomer.SetZoomEnabled(isEnabled && MainAvatar == _localAvatar, MainAvatar.Original, MainAvatar.Owner, FocusTarget);
    }

    private void UpdateCameraZoom(float seconds = 0)
    {
        var (original, root, focus) = (MainAvatar.Original, MainAvatar.Owner, FocusTarget);
        _cameraZoomer.SetZoomEnabled(MainAvatar == _localAvatar, original, root, focus);
        _cameraZoomer.ResetZoom(View, original, root, focus, seconds);
    }

    private async Task FetchSelfInfoAsync(CancellationToken cancellationToken)
    {
        using var loading = _localAvatar.WillReload();
        if (!_appDataHolder.IsPumloLogin)
            return;
        _localAvatar.ChangeOwner(_appDataHolder.PumloId);
        var response = await _userAvatarService.FetchUserAvatarsAsync(cancellationToken);
        if (!response.Ok)
            _errorHandler.ThrowError(response);
        else if (_userAvatarService.GetCurrentUserAvatar() is { } look)
            await WearAsync(look, cancellationToken);
    }

    /// <summary>Nobody stands half dressed: in place of a look with a broken part the avatar wears that of a new user.</summary>
    private async Task WearAsync(UserAvatar look, CancellationToken cancellationToken)
    {
        await _localAvatar.ReloadAvatarDirectAsync(look, cancellationToken);
        if (_localAvatar.CharacterView is not null)
            return;
        _errorHandler.ThrowClientError(ClientErrorCode.LookBroken, Localizer.GetString(Label.HomeLookBroken), showType: ShowType.Message);
        var body = look.BaseBody == nameof(Original.M001) ? Original.M001 : Original.F001;
        await _localAvatar.ReloadAvatarDirectAsync(ClosetUtil.GetDefaultByOriginal(body)[0], cancellationToken);
    }
}
