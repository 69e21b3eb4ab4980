/*
 * Carries out what a fish does on entering a state. SetState cancels the token of the state being
 * left and calls Play, which moves the fish through Mover and drives effects, sounds and presenter
 * messages. Work that must end with the state is tied to the token, by awaiting with it or
 * registering on it. Some states lead on by themselves, as Hit does to Fight; others wait for a
 * server answer. _isFishOwner marks the device whose player got the bite: it sends the requests,
 * while other devices only show the fish.
 */
namespace Tesmira.Fishing;

// What each state looks and sounds like.
public sealed partial class FishBehaviour
{
    private const string NibbleTrigger = "float_tuttuku";
    private const int NibbleMilliseconds = 300;
    private static readonly Vector3 VortexOffset = new(0, 0.5f, -0.5f);

    /// <summary>High enough above a float that the water hides no part of the sign.</summary>
    private static readonly Vector3 CautionOffset = new(0, 0.5f, 0);

    /// <summary>Places the caution sign above the mark that pops up on a float at a nibble, and below the crew: before the boat's side.</summary>
    private static readonly Vector3 NibbleCautionOffset = new(0, 0.95f, 0);

    /// <summary>Offset from the point in front of the boat to which a fish is pulled. High enough that the water hides no part of the sign.</summary>
    private static readonly Vector3 PullCautionOffset = new(0, 0.8f, -1);

    /// <summary>
    /// The loop that PlaySplash started last, kept so that StopSplash can switch it off.
    /// </summary>
    private SceneObject? _splash;

    [Inject]
    private readonly EffectManager _effects;

    [Inject]
    private readonly SoundManager _soundManager;

    [Inject]
    private readonly AreaDataPresenter _areaDataPresenter;

    [Inject]
    private readonly LocationManager _locationManager;

    /// <summary>
    /// Null when the angler is unknown or has no float, so each state checks it before use.
    /// </summary>
    private SceneObject? Buoy => Angler?.GetBuoyPivotTransform();

    /// <summary>The fish has reached the user's float, and a tap would hook it.</summary>
    public bool IsNibbling { get; private set; }

    /// <summary>Hides the shadow without changing its state.</summary>
    public void ForceHide()
    {
        // The state stays, but CleanUp still gives up the bait, the signs and the float.
        Model.SetVisible(false, false, false);
        CleanUp();
    }

    /// <summary>Shows the damage immediately; the server's message about it is ignored.</summary>
    public void OnTeamBattleAttack()
    {
        var battle = _info.TeamBattleFishInfo ?? new();
        // A nonzero score in the hit answer wins; otherwise the damage is calculated from the
        // player's status, and without a status it is 0.
        var damage =
            _fishHit is { DamegeScore: not 0 } ? (long)_fishHit.DamegeScore
            : _presenter.GetPlayerStatus(_anglerId) is { } status ? TeamBattleFightUtility.CalcDamage(status, battle.Attribute, IsBoss)
            : 0;
        // With 100 Hp and 130 damage, 0 remains, though the full 130 is still sent and shown.
        var remaining = Math.Max(0, battle.Hp - damage);
        _presenter.SendTeamBattleFishDamage(Id, damage, _anglerId);
        OnTeamBattleFishDamage(
            new()
            {
                FishShadowId = Id,
                DiffDamage = -damage,
                MaxHp = battle.MaxHp,
                Hp = remaining,
                UserId = _anglerId,
            },
            isFromServer: false
        );
    }

    private async Task Play(State state, CancellationToken token)
    {
        // Miss needs the float where it is to place its sign. It then sets Escape or CanDelete,
        // which passes here again and cancels the movement.
        if (state is not (State.MissRefund or State.MissConsume or State.HitError))
            MoveCancel();
        switch (state)
        {
            case State.Hide or State.CanDelete:
                // Only Hide leaves the object active. CanDelete is final, as SetState refuses to
                // leave it until Initialize resets the fish. _wasHidden makes the next move start
                // from the server's position.
                CleanUp();
                Mover.ResetPosition();
                _wasHidden = true;
                Owner.Active = state == State.Hide;
                break;
            case State.Swim:
                ReleaseOwnBait();
                // Lets a fish that is already beside a float roll for a bite again, though not
                // before _nextRollAt.
                _isNearBuoy = false;
                _isFishOwner = false;
                Mover.StartSwim();
                break;
            case State.Pick:
                await Pick(token);
                break;
            case State.PreHit:
                PreHit();
                break;
            case State.Hit:
                // Play runs synchronously up to its first wait, so Fight is entered before
                // SetState(Hit) returns.
                SetState(State.Fight);
                break;
            case State.Fight:
                await Fight(token);
                break;
            case State.CatchUp:
                await CatchUp(token);
                break;
            case State.MissRefund or State.MissConsume or State.HitError:
                Miss(state);
                break;
            case State.Escape:
                StopSplash();
                EndCautions(EffectManager.EffectName.FisihngSplashPreCatchUp);
                ReleaseOwnBait();
                // The token stops the wait when another state takes over, such as CatchUp, which
                // would otherwise be cut short by CanDelete.
                await Mover.StartEscape().WaitAsync(token);
                SetState(State.CanDelete);
                break;
        }
    }

    private async Task Pick(CancellationToken token)
    {
        Angler?.ShowMissedCast(Model.EatPoint.Position);
        if (Buoy is not { } buoy)
        {
            SetState(State.CanDelete);
            return;
        }
        await Mover.StartPick(buoy, Model.EatPoint);
        // StartPick takes no token, so a state that was left meanwhile is noticed only here.
        // Without this check, an old pick would still show its sign and accept a tap.
        token.ThrowIfCancellationRequested();
        if (_isFishOwner)
        {
            IsNibbling = true;
            token.Register(() => IsNibbling = false);
            // Only the first tap counts. Strike changes the state, which cancels the token and so
            // clears IsNibbling, ends the sign and stops the wait below.
            _presenter.OnTap.Take(1).Subscribe(_ => Strike()).RegisterTo(token);
            _effects.PlayCautionEffect(buoy.Position + NibbleCautionOffset, EffectManager.EffectName.PullEffect, _anglerId, inScreen: true).Forget();
            token.Register(() => EndCautions(EffectManager.EffectName.PullEffect));
            _soundManager.PlaySE(VodoSoundNames.SeFishPull01);
            Model
                .FishAnimationEventReceiver.OnReceiveBiteObservable.Subscribe(milliseconds =>
                    _presenter.Vibrate(milliseconds, FishingPresenter.VibrationNockAmplitude)
                )
                .RegisterTo(token);
        }
        // The server sends a third of the time to tap.
        var remaining = (int)(_info.HitDuration * 3);
        // The float bobs in whole beats of 300 ms, at least once. A HitDuration of 350 gives 1050
        // ms, which takes four beats, or 1.2 seconds.
        do
        {
            Angler?.SyncBuoyAnimator(NibbleTrigger);
            await App.Frame.Delay(NibbleMilliseconds / 1000f, token);
            remaining -= NibbleMilliseconds;
        } while (remaining > 0);
        SetState(State.Escape);
    }

    private void Strike()
    {
        // Shows the hook at once, without waiting for the server. OnHit later leads on to Hit, or
        // to MissRefund if the attempt failed.
        SetState(State.PreHit);
        _presenter.SendHit(Id, IsBoss);
    }

    private void PreHit()
    {
        PlaySplash();
        if (Buoy is not { } buoy)
            return;
        EndCautions(EffectManager.EffectName.MissEffect, EffectManager.EffectName.PullEffect);
        ShowCaution(EffectManager.EffectName.HitEffect, buoy.Position + CautionOffset);
        _soundManager.PlaySE(VodoSoundNames.SeFishHit01);
        // Buoy is read through Angler, so having a float means that there is an angler.
        Angler!.SetBuoyRampageTarget(Model.EatPoint);
        Mover.StartPreHit(buoy);
    }

    private async Task Fight(CancellationToken token)
    {
        // Needs the server's hit answer as well as an angler with a float; a device that lacks any
        // of them removes the fish.
        if (_fishHit is not { } hit || Angler is not { } angler || Buoy is not { } buoy)
        {
            SetState(State.CanDelete);
            return;
        }
        var isBattle = _presenter.IsTeamBattleMode;
        PlaySplash();
        angler.SyncBuoyAnimator(NibbleTrigger);
        // The angler is looked up again when the timer fires, and leaving the fight cancels the
        // timer.
        Observable.Timer(TimeSpan.FromSeconds(0.5)).Subscribe(_ => Angler?.PlayFightAnimation(IsBoss)).RegisterTo(token);
        // Only the owner's device changes the music: for a boss in either mode, for a medium fish
        // only outside team battles.
        if (_isFishOwner && (IsBoss || (Size == FishInfo.FishSizeType.Medium && !isBattle)))
            _soundManager.PlayBGM(_areaDataPresenter.CurrentAreaData!.GetBattleBGM(isBoss: true), 0, resumeBgm: false, 0).Forget();
        if (buoy.Position.Y > 0.1f)
            buoy.Position = buoy.Position with { Y = 0 };
        angler.SetBuoyRampageTarget(Model.EatPoint);
        var target = angler.GetBuoyRootPosition();
        var resistance = angler.GetResistancePosition();
        if (isBattle)
        {
            // A team battle has no fixed length: this method returns at once, and the state lasts
            // until a message or answer changes it.
            Mover.StartTeamBattleFight(target, resistance);
            if (_isFishOwner)
                _presenter.StartTeamBattleFight(OnTeamBattleAttack, token);
            return;
        }
        if (_isFishOwner)
        {
            ShowPullHint(target, token);
            angler.OnPull.Subscribe(_ => FeelPull()).RegisterTo(token);
        }
        await Mover.StartRampage(buoy, target, resistance, _info.ResistTimes, Id);
        // The movement is awaited without the token, so it can return after the fight has been
        // left.
        if (HasEnded())
            return;
        // The catch is requested before the surrender plays, so the answer may change the state
        // meanwhile; hence the second check below.
        if (_isFishOwner)
            _presenter.SendCatchFish(Id);
        if (hit.IsCatch)
            await Mover.StartSurrender();
        if (HasEnded())
            return;
        if (hit.IsCatch)
            _effects
                .PlayCautionEffect(Owner.Position + VortexOffset, EffectManager.EffectName.FisihngSplashPreCatchUp, _anglerId, inScreen: false)
                .Forget();
        if (_isFishOwner)
            _presenter.ResetCameraIfSelf(_anglerId);
        // From here SetFishInfoState ignores an Escape message while the fish is on the line,
        // leaving the result to OnCatch.
        _isFightEnd = _isFishOwner;
        ReleaseBuoy();

        // When the fish is removed, its movement ends before its state does, and nothing would stop the vortex.
        bool HasEnded() => token.IsCancellationRequested || !Owner.ActiveInScene;
    }

    /// <summary>The fight ends as the server has drawn, but every pull is seen and heard.</summary>
    private void FeelPull()
    {
        Mover.StartTug();
        PlaySplash();
        _soundManager.PlaySE(VodoSoundNames.SeRodCastsplash01);
    }

    /// <summary>Shows the pull sign after the hit sign, until the player pulls for the first time.</summary>
    private void ShowPullHint(Vector3 target, CancellationToken token)
    {
        Observable
            .Timer(TimeSpan.FromSeconds(1.2))
            .Subscribe(_ =>
            {
                _effects.PlayCautionEffect(target + PullCautionOffset, EffectManager.EffectName.PullEffect, _anglerId, inScreen: true).Forget();
                // Listens only once the sign is up, so earlier taps don't dismiss it.
                _presenter.OnTap.Take(1).Subscribe(_ => EndCautions(EffectManager.EffectName.PullEffect)).RegisterTo(token);
            })
            .RegisterTo(token);
        token.Register(() => EndCautions(EffectManager.EffectName.PullEffect));
    }

    private void OnTeamBattleFishDamage(DGSTeamBattleFishDamage damage, bool isFromServer)
    {
        // The owner's device accepts damage in any state, other devices only during the fight.
        if (damage.FishShadowId != Id || !(_isFishOwner || _state == State.Fight))
            return;
        _presenter.TeamBattleFishAttacked(damage);
        _presenter.ResetCameraIfSelf(_presenter.GetPumloId());
        // Zero Hp worked out on this device doesn't count as the end; only the server's does, and
        // once set the flag stays.
        _isFightEnd |= damage.Hp == 0 && isFromServer;
        if (damage.Hp == 0)
            return;
        Mover.TeamFightDamaged();
        if (!_isFishOwner)
            return;
        if (Buoy is not null)
            _soundManager.PlaySE(IsBoss ? VodoSoundNames.SeAttack02 : VodoSoundNames.SeAttack01);
        PlaySplash();
    }

    private async Task CatchUp(CancellationToken token)
    {
        EndCautions(EffectManager.EffectName.FisihngSplashPreCatchUp);
        StopSplash();
        _effects.PlayEffect(
            EffectManager.GetSplashEffectNamesByFishSize(Size).Up,
            Owner.Parent!,
            Owner.Position with
            {
                Y = 0,
            },
            isLocal: false,
            user: _anglerId
        );
        // A celebrated catch skips this sound and movement and goes straight on to CanDelete. A
        // missing catch answer counts as not celebrated.
        if (_fishCatch?.FishInfo is not { IsCelebrated: true })
        {
            _soundManager.PlaySE(Size >= FishInfo.FishSizeType.Large ? VodoSoundNames.SeFishSuccess02 : VodoSoundNames.SeFishSuccess01);
            await Mover.StartCatchUp().WaitAsync(token);
        }
        if (_isFishOwner)
        {
            _locationManager.PlayFishingBGM();
            _presenter.SendReelUpBuoy(_anglerId, isMiss: false, toReady: false);
        }
        SetState(State.CanDelete);
    }

    private void Miss(State state)
    {
        Angler?.SyncBuoyAnimator("float_idle");
        if (_isFishOwner)
        {
            _locationManager.PlayFishingBGM();
            if (state != State.HitError && Buoy is { } buoy)
                ShowMiss(buoy);
            // Only MissConsume is reported as a miss; MissRefund and HitError just reel in the
            // float.
            _presenter.SendReelUpBuoy(_anglerId, isMiss: state == State.MissConsume, toReady: true);
        }
        ReleaseOwnBait();
        // After an error the fish vanishes at once; otherwise it is seen to swim off.
        SetState(state == State.HitError ? State.CanDelete : State.Escape);
    }

    private void ShowMiss(SceneObject buoy)
    {
        EndCautions(EffectManager.EffectName.HitEffect, EffectManager.EffectName.PullEffect);
        if (!_presenter.IsTeamBattleMode)
            ShowCaution(EffectManager.EffectName.MissEffect, buoy.Position + CautionOffset);
        _soundManager.PlaySE(_presenter.IsTeamBattleMode ? VodoSoundNames.SeFishMiss02 : VodoSoundNames.SeFishMiss01);
    }

    private void MoveCancel()
    {
        // Brings the fish back to swimming depth where it is, keeping X and Z.
        Owner.Position = Owner.Position with { Y = Defines.FishDepth };
        Angler?.ReleaseBuoyFrom(Model.EatPoint);
        Mover.MoveCancel();
    }

    private void CleanUp()
    {
        // Must come before ReleaseOwnBait, which clears the id that HoldsOwnBait compares. Signs
        // are ended by name and player, not by fish, so without the test a departing fish could
        // end the signs of the one on the line.
        if (HoldsOwnBait)
            EndCautions(EffectManager.EffectName.PullEffect, EffectManager.EffectName.HitEffect);
        ReleaseOwnBait();
        StopSplash();
        EndCautions(EffectManager.EffectName.FisihngSplashPreCatchUp);
        Angler?.ReleaseBuoyFrom(Model.EatPoint);
    }

    private void ShowCaution(string name, Vector3 position)
    {
        _effects.PlayCautionEffect(position, name, _anglerId, inScreen: true).Forget();
        _effects.StopCautionEffect(name, 1, _anglerId);
    }

    private void EndCautions(params ReadOnlySpan<string> names)
    {
        foreach (var name in names)
            _effects.EndCautionEffect(name, _anglerId);
    }

    private void PlaySplash() =>
        _splash = _effects.PlayEffect(
            EffectManager.GetSplashEffectNamesByFishSize(Size).Loop,
            Owner,
            -Vector3.UnitY * Defines.FishDepth,
            user: _anglerId
        );

    private void StopSplash()
    {
        // Leaves the effect alone if it no longer hangs on this fish, and forgets it in either
        // case.
        if (_splash != null && _splash.Parent == Owner)
            _splash.Active = false;
        _splash = null;
    }
}
