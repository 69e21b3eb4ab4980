/*
 * Takes the players from a touch to the end of a fight. Touches go to the user's own fisherman and
 * then to _taps, which also triggers the attacks of a team battle. The Send methods report to the
 * server, and OnHit, OnCatch and OnMiss apply an outcome to the fisherman of the player it names,
 * while medals and shaking concern only the user. Without a fisherman, as between trips, a call
 * that needs one does nothing or gives 0, false or a finished task.
 */
namespace Tesmira.Fishing;

// From the touch that casts to the end of the fight.
public sealed partial class FishingPresenter
{
    public const int VibrationNockAmplitude = 65;

    private readonly Subject<bool> _taps = new();

    public Observable<bool> OnTap => _taps;

    /// <inheritdoc cref="FishermanBehaviour.HasRunOnTaps"/>
    public bool HasRunOnTaps => Own is { HasRunOnTaps: true };

    public bool DbgPickOnlyBoss { get; set; }

    public void TouchActionDown(Vector2 touchPoint)
    {
        Own?.TouchActionDown(touchPoint);
        // Raised after the fisherman has handled the touch, so listeners see the state it led to.
        // It is raised even if the user has no fisherman.
        _taps.OnNext(true);
    }

    public void TouchAction() => Own?.TouchAction();

    public void TouchActionUp() => Own?.TouchActionUp();

    public float GetRandomPickRate() => FishingManager?.GetRandomPickRate() ?? 0;

    /// <summary>The fish at the user's float; 0 for none.</summary>
    public int GetBiteFishId() => Own?.BiteFishId ?? 0;

    public void SetBiteFishId(int fishId) => Own?.BiteFishId = fishId;

    public PlayerStatusEntity? GetPlayerStatus(string pumloId) => playerStatusManager.GetPlayerStatus(pumloId).CurrentValue;

    /// <summary>Tells the callback whether the fish may take the user's bait now; for a fish of low priority, at the end of the frame.</summary>
    public void CanBite(FishInfo fish, SceneObject mouth, Action<bool> answer)
    {
        // Past this check the manager can't be null: a trip creates it before the first fisherman,
        // and EndFishingGame clears the fishermen before it drops the manager.
        if (Own is not { } own || (DbgPickOnlyBoss && !fish.IsBoss))
            answer(false);
        else if (FishingManager!.IsHighPickPriority(GetPlayerStatus(GetPumloId()), fish))
            answer(own.CanBite(mouth));
        else
            AnswerAtFrameEnd(mouth, answer).Forget();
    }

    public void SendPick(int fishId) => gameServer.SendKeyValueParam("fish_pick", new { FishShadowId = fishId });

    public void SendHit(int fishId, bool isBoss)
    {
        if (Own is not { } own)
            return;
        // The fight starts before the server has answered; OnHit sets the state back to Ready if
        // the hit is refused.
        own.ChangeState(FishermanState.Fight);
        feedback.Shake(isBoss);
        // Not awaited, because GetSendBetId may have to load the bet first, and the fight doesn't
        // wait for that.
        Send().Forget();

        async Task Send() => gameServer.SendKeyValueParam("fish_hit", new { FishShadowId = fishId, BetId = await GetSendBetId() });
    }

    /// <summary>A player whose hit was refused gets the stake back, and can cast again.</summary>
    public void OnHit(string pumloId, bool success, bool isBoss)
    {
        if (success)
        {
            var splashing = isBoss ? VodoSoundNames.SeFishBattlesplash02 : VodoSoundNames.SeFishBattlesplash01;
            soundManager.PlayManagementSE(splashing, isEnvironment: true, canMultiplePlay: true);
            return;
        }
        // Only the user's stake is handled on this device, but the state below changes for
        // whichever player was refused.
        if (pumloId == GetPumloId())
            medalManager.RefundBetMedal();
        FishermanOf(pumloId)?.ChangeState(FishermanState.Ready);
        FishermanOf(pumloId)?.BiteFishId = 0;
    }

    public void SendCatchFish(int fishId) =>
        gameServer.SendKeyValueParam("fish_catch", new { FishShadowId = fishId, BetId = betManager.CurrentBetId.CurrentValue });

    public void OnCatch(string pumloId)
    {
        // The reset comes first; after the shake it could cut the shake off.
        ResetCameraIfSelf(pumloId);
        if (pumloId == GetPumloId())
            feedback.Shake(isBoss: false);
        FishermanOf(pumloId)?.ChangeState(FishermanState.Result);
    }

    public void OnMiss(string pumloId)
    {
        // Closes the bet without paying it back, so a later RefundBetMedal finds nothing to
        // refund.
        if (pumloId == GetPumloId())
            medalManager.ReleaseBetMedal();
        FishermanOf(pumloId)?.ChangeState(FishermanState.ResultMiss);
    }

    public Task RaiseRodAction(string pumloId, bool isCatch) => FishermanOf(pumloId)?.RaiseRodAction(isCatch) ?? Task.CompletedTask;

    public void SendReelUpBuoy(string pumloId, bool isMiss, bool toReady)
    {
        if (FishermanOf(pumloId) is not { } fisherman)
            return;
        if (pumloId == GetPumloId())
            fisherman.SendPlayerReelUpBuoy(isMiss, toReady);
        // A miss and the return to ready are independent of each other, and both count for other
        // players too.
        if (isMiss)
            FishingManager?.OnFightEnd(pumloId);
        if (toReady)
            fisherman.SetCastingCoolDownTime(Defines.CoolTimeCasting);
    }

    /// <summary>Makes the user ready to cast again if the fish on their line no longer exists.</summary>
    private void ForceReadyIfFishIsGone()
    {
        if (_fishermen.Count == 0 || Own is not { } own || (own.BiteFishId != 0 && fishManager.GetFishInfo(own.BiteFishId) is not null))
            return;
        // If fish 7 is at the float but no longer exists, a fight ends here, while outside a fight
        // only the id is cleared. With id 0, a fight goes on as long as the fought fish exists.
        if (own.IsFighting && (own.BiteFishId != 0 || fishManager.GetFishInfo(own.FoughtFishId) is null))
            ForceReady();
        own.BiteFishId = 0;
    }

    public void SendTeamBattleFishDamage(int fishId, long damagePoint, string targetPumloId)
    {
        gameServer.SendKeyValueParam(
            "team_battle_fish_damage",
            new
            {
                FishShadowId = fishId,
                Damage = damagePoint,
                UserId = targetPumloId,
            }
        );
        feedback.ShakeLightly();
    }

    public void TeamBattleFishAttacked(DGSTeamBattleFishDamage fishDamage) => FishingManager?.OnAttacked(fishDamage);

    /// <summary>Taps attack the fish, but only once per cool-down.</summary>
    public void StartTeamBattleFight(Action onAttack, CancellationToken cancellationToken)
    {
        var canAttack = false;
        // Subscribed before the taps, so a value that arrives at once already counts. In a
        // campaign CanAttack is empty, and no tap attacks.
        FishingManager!.CanAttack(GetPumloId()).Subscribe(can => canAttack = can).RegisterTo(cancellationToken);
        _taps
            .Where(_ => canAttack)
            .Subscribe(_ =>
            {
                // Cleared before the attack, so a true raised during onAttack isn't overwritten.
                canAttack = false;
                onAttack();
            })
            .RegisterTo(cancellationToken);
    }

    public void Vibrate(int milliSeconds, int amplitude) => feedback.Vibrate(milliSeconds, amplitude);

    /// <inheritdoc cref="FightFeedback.Vibrate(int[], int, int)"/>
    public Task Vibrate(int[] pattern, int delayMilliSeconds, int loopNum) => feedback.Vibrate(pattern, delayMilliSeconds, loopNum);

    public void VibrateStop() => feedback.VibrateStop();

    private async Task AnswerAtFrameEnd(SceneObject mouth, Action<bool> answer)
    {
        // By this stage, fish of high priority have had their turn in the frame. The fisherman may
        // be gone after the wait, so it is looked up again, and without one the callback isn't
        // called.
        await App.Frame.Yield(Stage.PreLate, Trip);
        if (Own is { } own)
            answer(own.CanBite(mouth));
    }
}
