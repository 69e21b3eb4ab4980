/*
 * Runs the harbour from arrival to departure. Initialize prepares the camera, sound and boats;
 * SetupMarinaUI opens the UI and subscribes to the host's choices; CompleteMarinaSetup, which
 * needs that UI, finally enables it. The start is a synchronized flag: when it turns true, every
 * device goes through OnCountDownRequest to the count-down, and the owner's device then asks for a
 * server. If that fails, the owner sets the flag back to false, and the same handler restores the
 * harbour.
 */
namespace Tesmira.Fishing;

/// <summary>Brings the harbour up, follows the owner's choice of a spot, and turns their start into the count-down and the trip.</summary>
[Needs(typeof(MarinaArrival))]
public sealed partial class MarinaPresenter : Component
{
    [Inject]
    private readonly SoundManager _soundManager;

    [Inject]
    private readonly SynchronizedViewManager _viewManager;

    [Inject]
    private readonly BoatManager _boatManager;

    [Inject]
    private readonly VodoAPIAdapter _apiAdapter;

    [Inject]
    private readonly PlayerManager _playerManager;

    [Inject]
    private readonly PlayerAvatars _playerAvatars;

    [Inject]
    private readonly LocationManager _locationManager;

    [Inject]
    private readonly MarinaDataRepository _repository;

    [Inject]
    private readonly HideViewReasonManager _hideViewReasonManager;

    [Inject]
    private readonly MultiGameService _multiGameService;

    [Inject]
    private readonly StageObjects _stage;

    [Inject]
    private readonly CommonDialog _commonDialog;

    [Inject]
    private readonly VodoAvatarController _avatars;

    [Authored]
    private readonly VodoCountDownUI _countDown;

    /// <summary>
    /// Null until SetupMarinaUI has opened the view, so code that can run earlier, such as a change
    /// of boats, has to check it.
    /// </summary>
    private MarinaUIPresenter _ui = null!;
    private bool _isSetUp;
    /// <summary>
    /// The last start request that was acted on. The subscription compares new values with it, and
    /// Arrival.Play reads it through a callback.
    /// </summary>
    private bool _isLeaving;
    /// <summary>
    /// Belongs to the latest fetch of an area's spots; recreated for each choice and released in
    /// OnDestroy.
    /// </summary>
    private CancellationTokenSource? _areaChange;

    private MarinaArrival Arrival => Owner.Require<MarinaArrival>();

    public void Initialize()
    {
        _repository.SetupMarinaDataRepository();
        // Gives the stage's main camera a lower priority, so that the harbour's own camera is used.
        _stage.MainCam.Priority = StageObjects.DefaultCameraPriority - 1;
        _boatManager.PlayMarina();
        _countDown.SetupEvents();
        _soundManager.PlayBGM(VodoSoundNames.BgmMarina01, crossFadeDuration: 0.5f).Forget();
        PlayAmbience();
        FollowBoatChanges();
    }

    /// <summary>Without a spot to go to, the game ends with a message.</summary>
    public async Task SetupMarinaUI()
    {
        try
        {
            _ui = (await _viewManager.OpenView(nameof(MarinaUIView))).Owner.Require<MarinaUIPresenter>();
            _ui.Initialize();
            // Only the owner loads the first area and spot. The other devices receive the choice
            // through synchronized values.
            if (_playerManager.IsOwner)
                await InitializeMarinaData();
        }
        // A maintenance has its own notice. A server that is merely unavailable brings none.
        catch (Exception error)
            when (Alive && error is not OperationCanceledException && !_hideViewReasonManager.IsActive(HideViewReason.OpenMaintenanceDialog))
        {
            // Cancellations, errors after destruction and errors during a maintenance are not
            // caught here and reach the caller as they are.
            App.Log.Warning($"The harbour cannot open: {error}");
            await _commonDialog.ShowErrorDialog(GameLocalizer.GetString("marina_message_cannot_open"), null, Lifetime);
            _multiGameService.StopMultiGame(forceQuit: false);
            // Ends the caller's setup as a cancellation, since the user has already seen the
            // message.
            throw new OperationCanceledException();
        }
        // Subscribed only once the setup above has succeeded. Spots are fetched by players only,
        // while the chosen index is followed on every device.
        Changes(_ui.OnAreaChangeAsObservable).Where(_ => _playerManager.IsPlayer).Subscribe(area => ChangeAreaAsync(area).Forget()).AddTo(this);
        Changes(_ui.OnLocationChangeAsObservable).Subscribe(_repository.SetLocationEntityByLocationIndex).AddTo(this);
        // A value equal to _isLeaving is dropped, so a false that arrives when no start is under
        // way doesn't trigger the restoring branch. A missing monitor player counts as no battle.
        Changes(_repository.SynchronizedIsWaitingCountDown)
            .AfterPurchase()
            .Where(leaves => leaves != _isLeaving && _playerManager.GetMonitorPlayer()?.GetBattleMode() is null or BattleMode.None)
            .Subscribe(OnCountDownRequest)
            .AddTo(this);
    }

    /// <summary>Plays what the arrival has brought.</summary>
    public Task CheckAndPlayDirecting() => Arrival.Play(() => _isLeaving);

    public Task SetupMarinaAvatar() => _viewManager.OpenView<MarinaAvatarPresenter>(false);

    public void CompleteMarinaSetup()
    {
        // Set even when the trip is already starting. If that start then fails, OnCountDownRequest
        // calls this method again and the rest is done.
        _isSetUp = true;
        if (_isLeaving)
            return;
        _ui.SetupAppealBanner(true);
        _ui.ForceEnableUI(true);
        _ui.SetVisibleMainUI(true);
        _playerManager.GetMarinaPlayersPumloIds().ForEach(id => _playerManager.EnableAnimationBlock(id, false));
        _ui.ShowRequestSendInviteRewardUp();
    }

    protected override void OnDestroy()
    {
        CancellationTokenSourceHelper.SafeRelease(ref _areaChange);
        _soundManager.StopManagementSE(VodoSoundNames.SeAreaMarina01, isRemove: true);
        // Initialize set the priority one below the default; this puts it one above, so that the
        // stage's camera wins again. The stage may be gone before the harbour.
        if (_stage != null)
            _stage.MainCam.Priority = StageObjects.DefaultCameraPriority + 1;
    }

    /// <summary>
    /// A reactive property emits its current value on subscription. Skipping that leaves only what
    /// changes from now on.
    /// </summary>
    private static Observable<T> Changes<T>(SynchronizedValue<T> value) => value.GetReactivePropertyOfHost().Skip(1);

    private void PlayAmbience() => _soundManager.PlayAmbience(VodoSoundNames.SeAreaMarina01);

    private async Task InitializeMarinaData()
    {
        _repository.SynchronizedIsWaitingCountDown.SetValue(false);
        var areas = _repository.CreateMarinaDataList(await _apiAdapter.GetAreaList(Lifetime));
        // The host's stage is kept if its area is still in the list. If it is missing or its area
        // has gone, the first area and its spot 0 are taken: with areas 1 and 2 open, a stage in
        // area 7 becomes area 1, spot 0. An empty list throws, which SetupMarinaUI turns into its
        // message.
        var stage = _repository.StageOfHost;
        if (!areas.Exists(area => area.AreaId == stage?.AreaId))
            stage = areas.Count > 0 ? new(areas[0].AreaId, 0) : throw new InvalidOperationException("No area is open.");
        // The list goes in before the index, which selects from it.
        _repository.SetLocationEntityList(await LoadLocationsAsync(stage!.AreaId, Lifetime));
        _repository.SetLocationEntityByLocationIndex(stage.LocationIndex);
    }

    /// <summary>A guest only follows the owner's choice, so they aren't asked to retry if it fails.</summary>
    private Task<List<LocationEntity>> LoadLocationsAsync(int areaId, CancellationToken cancel) =>
        (_playerManager.IsOwner ? _apiAdapter : _apiAdapter.Quietly).GetAreaLocationList(areaId, _playerManager.GetHostVodoPumloId(), cancel);

    /// <summary>A newer choice ends the wait for the spots of the one before.</summary>
    private async Task ChangeAreaAsync(int areaId)
    {
        _ui.View.EnableUIBlockIfOwner(true, _playerManager.IsOwner);
        // Recreating the source cancels the fetch before it. The cancelled call stops here and
        // doesn't lift the block, which the newer call does after its own fetch.
        var locations = await LoadLocationsAsync(areaId, CancellationTokenSourceHelper.Recreate(ref _areaChange));
        _ui.View.EnableUIBlockIfOwner(false, _playerManager.IsOwner);
        _repository.SetLocationEntityList(locations);
        // Read after the wait, so that it is the host's index of this moment; 0 if there is no
        // stage.
        _repository.SetLocationEntityByLocationIndex(_repository.StageOfHost?.LocationIndex ?? 0);
    }

    private void OnCountDownRequest(bool leaves)
    {
        _isLeaving = leaves;
        if (leaves)
        {
            _hideViewReasonManager.Add(HideViewReason.NowCountDownInMarina, () => !Alive);
            OpenCountDownOrReadyForTransition().Forget();
            return;
        }
        // The trip could not start.
        _hideViewReasonManager.Remove(HideViewReason.NowCountDownInMarina);
        // Undoes what the start has changed, including the ambience that was stopped for the
        // count-down. If the arrival is still in progress, the UI is left for CompleteMarinaSetup
        // to enable later.
        _countDown.Hide();
        _ui.OnStartFailed();
        PlayAmbience();
        if (_isSetUp)
            CompleteMarinaSetup();
    }

    private async Task OpenCountDownOrReadyForTransition()
    {
        await _ui.OnStartLocation();
        _repository.SynchronizedIsSelectingLocation.SetValue(false);
        _soundManager.StopManagementSE(VodoSoundNames.SeAreaMarina01, isRemove: true);
        // If the harbour is destroyed during the count-down, the count ends without emitting anything.
        var isCounted = _playerManager.GetExistingPlayers().Count <= 1 || await _countDown.PlayCountDown().AnyAsync(Lifetime);
        // Someone alone skips the count-down, since the check of the number of players already
        // makes this true. An audience sees the count but takes no part in the departure.
        if (isCounted && _playerManager.IsPlayer)
            await ReadyForTransition();
    }

    private async Task ReadyForTransition()
    {
        Arrival.End();
        var self = _playerManager.GetSelfVodoPlayerPumloId();
        var leave = VodoAnimationName.GetUniqueMarinaLeaveAnimationNameAtRandom(_playerAvatars.GetAnimationType(self), []);
        _avatars.PlayAnimation(self, leave, forcePlay: true, isShare: true);
        await App.Frame.Delay(1, Lifetime);
        // Every player plays the leave animation, but only the owner requests the server, so there
        // is one request per trip. A location must be selected by now.
        if (_playerManager.IsOwner)
            await LocationStartEvent(_repository.GetLocationEntityByIndex(_repository.CurrentLocation.CurrentValue!.AreaLocationIndex)!);
    }

    private async Task LocationStartEvent(LocationEntity location)
    {
        try
        {
            // Cancelling Lifetime ends the wait, not the request itself.
            var server = await _apiAdapter.PostDedicatedGameServerAllocate().WaitAsync(Lifetime);
            _playerManager.GetMonitorPlayer()!.AreaId = location.AreaId;
            _locationManager.SetLocationEntity(location);
            await _playerManager.StartFishing(server.Address!, server.Port, location);
        }
        catch (Exception error)
        {
            // The user has been told by the request's own dialog.
            App.Log.Warning($"The trip cannot start: {error.Message}");
            // Reaches every device through the subscription in SetupMarinaUI, where
            // OnCountDownRequest(false) brings the harbour back.
            if (Alive)
                _repository.SynchronizedIsWaitingCountDown.SetValue(false);
        }
    }
}
