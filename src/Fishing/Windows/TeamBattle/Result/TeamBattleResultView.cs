/*
 * Runs the result screen of a team battle and the presentation of newly opened spots. Initialize
 * wires the close and camera buttons; SetupTeamBattleResult fills one team's panel and
 * PlayDirectionAsync runs its scores. The active state of the camera blocker's object is the state
 * the camera code shares: active means that the results are showing, and its synchronized value
 * drives the panels as well. PlayLocationUnlockAsync hands its list to
 * TeamBattleResultEffectLocationUnlock, which works through it one spot at a time.
 */
namespace Tesmira.Fishing;

/// <summary>The screen after a battle. Its camera button hides the results, for viewers too, so that the boat can be seen.</summary>
public sealed class TeamBattleResultView : Component
{
    [Inject]
    private readonly PlayerManager _playerManager;

    [Inject]
    private readonly SoundManager _soundManager;

    [Inject]
    private readonly VodoAvatarController _avatars;

    [Inject]
    private readonly StageTimeLines _timelines;

    /// <summary>By <see cref="TeamType"/>.</summary>
    [Authored]
    private readonly List<TeamBattleResult> _teamBattleResults = [];

    [Authored]
    private readonly DirectingUI _directingUI;

    [Authored]
    private readonly GameButton _cameraButton;

    [Authored]
    private readonly SynchronizedEnable _cameraBlocker;

    [Authored]
    private readonly TeamBattleResultEffectLocationUnlock _effectLocationUnlock;
    private readonly Subject<Unit> _onClickCloseButton = new();

    public Observable<Unit> OnClickCloseButtonAsObservable => _onClickCloseButton;

    public void Initialize(bool isOwner)
    {
        // Players who don't own the battle get no close button, so OnClickCloseButtonAsObservable
        // emits on the owner's device alone.
        _directingUI.DirectingCloseButton.Owner.Active = isOwner;
        _directingUI.DirectingCloseButton.SetCallback(() => _onClickCloseButton.OnNext(default));
        _cameraButton.Owner.Active = _playerManager.IsPlayer;
        _cameraButton
            .Taps(_playerManager.IsPlayer)
            .Subscribe(_ =>
            {
                // The blocker's object serves as the mode flag: active means the results are
                // showing, so this tap turns to the camera, and the next one turns back.
                if (_cameraBlocker.Owner.Active)
                    FaceCameraMode();
                else
                    BackCameraMode();
            })
            .AddTo(this);
        _cameraBlocker.SetEnableBehaviour(_playerManager.GetGameRole());
        // SetCameraMode toggles the blocker's object, and this subscription passes the
        // synchronized value on to the panels, so a device where nobody tapped follows too.
        _cameraBlocker.EnableSynchronizedValueObservable.Subscribe(SetEnableResultUI).AddTo(this);
        // Take(1) limits the release to the first time the overlay becomes active; later
        // activations leave the avatars alone.
        _directingUI.Owner.Activated.Take(1).Subscribe(_ => ReleaseAvatars()).AddTo(this);
    }

    public void SetupTeamBattleResult(TeamType type, TeamBattleResultPoint? result)
    {
        // The team's number is the index into the list, so the authored order must match TeamType.
        // An index outside the list throws here, whereas PlayDirectionAsync skips a missing panel.
        _teamBattleResults[(int)type].InitializeTeamBattleResultScore();
        _teamBattleResults[(int)type].InitializeTeamBattleResult(result);
    }

    public Task PlayDirectionAsync(TeamType type, Dictionary<int, List<TeamBattleResultEntity?>>? resultEntityDict, CancellationToken ct)
    {
        // Without entities for this team, or without a panel at its index, there is nothing to
        // play, and the caller gets a finished task instead of an exception.
        if (resultEntityDict?.GetValueOrDefault((int)type) is not { } team || _teamBattleResults.ElementAtOrDefault((int)type) is not { } panel)
            return Task.CompletedTask;
        panel.SetTeamResultIcons(team);
        // WaitAsync ends the caller's wait when ct is cancelled; it doesn't by itself stop the
        // score animation that the panel has started.
        return panel.ApplyAllScoreAsync(team, isMyTeam: type == TeamType.Own).WaitAsync(ct);
    }

    public async Task PlayLocationUnlockAsync(List<LocationEntity>? locationEntity, CancellationToken ct)
    {
        if (locationEntity is null)
            return;
        // Hides only the controls, because the whole overlay includes the camera.
        var controls = _directingUI.Owner.Require<CanvasGroup>();
        controls.Alpha = 0;
        controls.TakesTouches = false;
        await _effectLocationUnlock.PlayAsync(locationEntity, ct);
        controls.Alpha = 1;
        controls.TakesTouches = true;
    }

    public void SetEnableResultUI(bool isEnable)
    {
        foreach (var panel in _teamBattleResults)
        {
            if (isEnable)
                panel.Show();
            else
                panel.Hide();
        }
    }

    public void FaceCameraMode() => SetCameraMode(true, VodoSoundNames.SeButtonOpen01, RotateImageChange.ImageSurface.Back);

    public void BackCameraMode() => SetCameraMode(false, VodoSoundNames.SeButtonClose01, RotateImageChange.ImageSurface.Front);

    private void SetCameraMode(bool isOn, string sound, RotateImageChange.ImageSurface surface)
    {
        _soundManager.PlaySE(sound);
        _cameraButton.Owner.Require<RotateImageChange>().SetSurface(surface);
        // The flag is the reverse of the mode: camera on means blocker off. The panels are then
        // set directly as well, so this device needn't wait for the synchronized value.
        _cameraBlocker.Owner.Active = !isOn;
        SetEnableResultUI(!isOn);
    }

    private void ReleaseAvatars()
    {
        // Binding an empty list takes the battle's avatars out of both timelines, before their
        // triggers are reset and their animation block is lifted below.
        CutSceneUtility.BindAvatarsToTimeline(_timelines.BattleWinTimeline, []);
        CutSceneUtility.BindAvatarsToTimeline(_timelines.BattleLoseTimeline, []);
        foreach (var id in _playerManager.GetFishingPlayersPumloIds())
        {
            _avatars.ResetTriggers(id, VodoAnimationName.Idle);
            _playerManager.EnableAnimationBlock(id, false);
        }
    }
}

/// <summary>Presents the spots that a battle has opened, each until a touch; for viewers it ends by itself, since the players go on.</summary>
public sealed class TeamBattleResultEffectLocationUnlock : Component
{
    private const float ViewerSeconds = 5;

    [Inject]
    private readonly PlayerManager _playerManager;

    [Inject]
    private readonly VodoResourceManager _vodoResourceManager;

    [Inject]
    private readonly GameBackKey _backKey;

    [Authored]
    private readonly Animator _locationUnlock;

    [Authored]
    private readonly LocationUnlockDirect _locationUnlockDirect;

    public async Task PlayAsync(List<LocationEntity>? entities, CancellationToken ct)
    {
        // Awaiting each spot before the next keeps them from sharing the one animator at the same
        // time. A null list counts as empty.
        foreach (var entity in entities ?? [])
            await PlaySingleAsync(entity, ct);
    }

    public async Task PlaySingleAsync(LocationEntity entity, CancellationToken ct)
    {
        // The sprite is awaited before the object is activated, so the animation doesn't start
        // with the previous spot's picture. The index is raised by one for the request: index 0
        // asks for sprite 1.
        _locationUnlockDirect.SetLocationDetail(
            entity,
            await _vodoResourceManager.GetLocationSprite(entity.AreaId, entity.AreaLocationIndex + 1, ct).NullOnTimeout(ct)
        );
        SetGameObjectActive(true);
        // Touches count only after the opening animation has finished, so an early tap can't skip
        // it.
        await GameUtility.WaitFinishStateTargetAnimatorAsync(_locationUnlock, ct);
        var isClosed = false;
        // The back key closes the spot just as a touch does, by setting the flag that the wait
        // below polls. Leaving the using block gives the key back, also when the wait is
        // cancelled.
        using (_backKey.Take(() => isClosed = true, () => _locationUnlock.Owner))
            await App.Frame.Until(
                () => isClosed || InputUtility.IsDoneTouchAction(),
                _playerManager.IsPlayer ? float.PositiveInfinity : ViewerSeconds,
                ct
            );
        SetGameObjectActive(false);
    }

    public void SetGameObjectActive(bool isActivate) => _locationUnlock.Owner.Active = isActivate;
}
