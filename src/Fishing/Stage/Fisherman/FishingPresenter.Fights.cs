/*
 * Runs the exchange between fish, server and players from the first nibble to the end of a fight,
 * with its vibration and camera effects. A fish asks CanBite, then pick, hit and catch each have a
 * Send method for the server and an On method that applies the outcome. Fisherman states change
 * for any player, but medals, nibbles and shaking only for the user. The nibble subscription and
 * the vibration pattern each exist once, and a new one replaces the old.
 */
namespace Tesmira.Fishing;

// From the first nibble to the end of a fight.
public sealed partial class FishingPresenter
{
    private const int VibrationNockAmplitude = 65;

    /// <summary>
    /// Assigning a new subscription disposes the previous one, so the nibbles of only one fish are
    /// felt.
    /// </summary>
    private readonly SerialDisposable _nibbleSubscription = new();
    /// <summary>
    /// Belongs to the latest pattern; cancelling it ends that pattern at its current wait.
    /// </summary>
    private CancellationTokenSource? _vibration;

    public bool DbgPickOnlyBoss { get; set; }

    public float GetRandomPickRate() => FishingManager?.GetRandomPickRate() ?? 0;

    /// <summary>The fish at the user's float; 0 for none.</summary>
    public int GetBiteFishId() => Own?.BiteFishId ?? 0;

    public void SetBiteFishId(int fishId) => Own?.BiteFishId = fishId;

    public PlayerStatusEntity? GetPlayerStatus(string pumloId) => playerStatusManager.GetPlayerStatus(pumloId).CurrentValue;

    /// <summary>Tells the callback whether the fish may take the user's bait now; for a fish of low priority, at the end of the frame.</summary>
    public void CanBite(FishInfo fish, SceneObject mouth, Action<bool> answer)
    {
        // FishBehaviour is read only while DbgPickOnlyBoss is on, so in normal play a fish without
        // one gets through this check.
        if (Own is not { } own || (DbgPickOnlyBoss && !fish.FishBehaviour!.IsBoss))
            answer(false);
        else if (FishingManager!.IsHighPickPriority(GetPlayerStatus(GetPumloId()), fish))
            answer(own.CanBite(mouth));
        else
            AnswerAtFrameEnd(mouth, answer).Forget();
    }

    public void SendPick(int fishId) => gameServer.SendKeyValueParam("fish_pick", new { FishShadowId = fishId });

    public void OnPick(string pumloId, int fishId, bool success)
    {
        if (pumloId != GetPumloId())
            return;
        // A refused pick frees the float. An accepted one vibrates for the length each bite event
        // carries, until an event arrives when another fish is at the float or this one has left
        // the Pick state.
        if (!success)
            SetBiteFishId(0);
        else if (fishManager.GetFishInfo(fishId) is { FishShadowModel: { } shadow })
            _nibbleSubscription.Disposable = shadow
                .FishAnimationEventReceiver.OnReceiveBiteObservable.TakeWhile(_ =>
                    GetBiteFishId() == fishId && shadow.FishBehaviour.GetState() == FishBehaviour.State.Pick
                )
                .Subscribe(milliseconds => Vibrate(milliseconds, VibrationNockAmplitude));
    }

    public void SendHit(int fishId)
    {
        // If the fish or its behaviour is gone, nothing is sent and the fisherman keeps their
        // state.
        if (fishManager.GetFishInfo(fishId) is not { FishBehaviour: { } fish } || Own is not { } own)
            return;
        own.ChangeState(FishermanState.Fight);
        ShakeCamera(fish.IsBoss);
        Send().Forget();

        async Task Send() => gameServer.SendKeyValueParam("fish_hit", new { FishShadowId = fishId, BetId = await GetSendBetId() });
    }

    public void OnHit(string pumloId, int fishId, bool success)
    {
        if (!success)
        {
            // The stake goes back only to the user, but any refused player becomes ready with an
            // empty float.
            if (pumloId == GetPumloId())
                medalManager.RefundBetMedal();
            FishermanOf(pumloId)?.ChangeState(FishermanState.Ready);
            FishermanOf(pumloId)?.BiteFishId = 0;
        }
        else if (fishManager.GetFishInfo(fishId) is { FishBehaviour: { } fish })
            soundManager.PlayManagementSE(
                fish.IsBoss ? VodoSoundNames.SeFishBattlesplash02 : VodoSoundNames.SeFishBattlesplash01,
                isEnvironment: true,
                canMultiplePlay: true
            );
    }

    /// <summary>
    /// Takes the bet id as it stands, whereas SendHit may load it first.
    /// </summary>
    public void SendCatchFish(int fishId) =>
        gameServer.SendKeyValueParam("fish_catch", new { FishShadowId = fishId, BetId = betManager.CurrentBetId.CurrentValue });

    public void OnCatch(string pumloId)
    {
        ResetCameraIfSelf(pumloId);
        if (pumloId == GetPumloId())
            ShakeCamera(isBoss: false);
        FishermanOf(pumloId)?.ChangeState(FishermanState.Result);
    }

    public void OnMiss(string pumloId)
    {
        // A miss costs the stake: the bet is closed, not refunded.
        if (pumloId == GetPumloId())
            medalManager.ReleaseBetMedal();
        FishermanOf(pumloId)?.ChangeState(FishermanState.ResultMiss);
    }

    public Task RaiseRodAction(string pumloId, bool isCatch) => FishermanOf(pumloId)?.RaiseRodAction(isCatch) ?? Task.CompletedTask;

    public void SendReelUpBuoy(string pumloId, bool isMiss, bool toReady)
    {
        // Without a fisherman the end of the fight isn't announced either.
        if (FishermanOf(pumloId) is not { } fisherman)
            return;
        if (pumloId == GetPumloId())
            fisherman.SendPlayerReelUpBuoy(isMiss, toReady);
        if (isMiss)
            FishingManager?.OnFightEnd(pumloId);
        if (toReady)
            fisherman.SetCastingCoolDownTime(Defines.CoolTimeCasting);
    }

    /// <summary>Makes the user ready to cast again if the fish on their line no longer exists.</summary>
    public void ForceReadyIfFishIsGone()
    {
        if (Own is not { } own || (own.BiteFishId != 0 && fishManager.GetFishInfo(own.BiteFishId) is not null))
            return;
        // A non-zero id here means that its fish has vanished. With id 0, the fought fish decides:
        // while it exists, the fight goes on.
        if (own.IsFighting && (own.BiteFishId != 0 || fishManager.GetFishInfo(own.FoughtFishId) is null))
            ForceReady();
        // Comes last because the condition above still needs the old id.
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
        cutScenes.SetCameraEnable(stage.ShakeCameraNormal);
    }

    public void TeamBattleFishAttacked(DGSTeamBattleFishDamage fishDamage) => FishingManager?.OnAttacked(fishDamage);

    /// <summary>Taps attack the fish, but only once per cool-down.</summary>
    public void StartTeamBattleFight(Action onAttack, CancellationToken cancellationToken)
    {
        var canAttack = false;
        FishingManager!.CanAttack(GetPumloId()).Subscribe(can => canAttack = can).RegisterTo(cancellationToken);
        _taps
            .Where(_ => canAttack)
            .Subscribe(_ =>
            {
                // Two taps after a single true from CanAttack give one attack; the second waits
                // for the next true.
                canAttack = false;
                onAttack();
            })
            .RegisterTo(cancellationToken);
    }

    public void Vibrate(int milliSeconds, int amplitude)
    {
        // Patterns pass through here too, so switching vibration off silences a running pattern,
        // though its timing goes on.
        if (config.VibrationMode == VibrationMode.VibrationOn)
            deviceUtil.Vibrate(milliSeconds, amplitude);
    }

    /// <param name="pattern">Triples of length, amplitude and pause.</param>
    /// <param name="loopNum">Below 0 it goes on until it is stopped.</param>
    public async Task Vibrate(int[] pattern, int delayMilliSeconds, int loopNum)
    {
        VibrateStop();
        _vibration = new();
        // Kept in a local because a later call replaces _vibration, and this loop must still obey
        // its own source.
        var stop = _vibration.Token;
        await App.Frame.Delay(delayMilliSeconds / 1000f, stop);
        // Without a whole triple there is no pause, and an endless repetition would never yield.
        if (pattern.Length < 3)
            return;
        // A loopNum of 0 or 1 plays the pattern once, 3 plays it three times.
        for (var round = 0; loopNum < 0 || round < Math.Max(1, loopNum); round++)
        {
            // An incomplete triple at the end is skipped: of 7 values, only the first 6 are
            // played.
            for (var i = 0; i + 2 < pattern.Length; i += 3)
            {
                Vibrate(pattern[i], pattern[i + 1]);
                // The wait covers the pulse and its pause: length 200 and pause 100 give 0.3
                // seconds.
                await App.Frame.Delay((pattern[i] + pattern[i + 2]) / 1000f, stop);
            }
        }
    }

    /// <summary>
    /// Does nothing before the first pattern, and may be called repeatedly.
    /// </summary>
    public void VibrateStop() => _vibration?.Cancel();

    private void ShakeCamera(bool isBoss)
    {
        // The effect lasts twice as long for a boss, 0.6 instead of 0.3 seconds.
        cutScenes.SetCameraEnable(isBoss ? stage.ShakeCameraBoss : stage.ShakeCameraNormal);
        (isBoss ? stage.HitEffectBoss : stage.HitEffectNormal).ShowFor(isBoss ? 0.6f : 0.3f, stage.Lifetime).Forget();
    }

    private async Task AnswerAtFrameEnd(SceneObject mouth, Action<bool> answer)
    {
        // Ends with the trip, so a fish that is still waiting then gets no answer.
        await App.Frame.Yield(Stage.PreLate, Trip);
        if (Own is { } own)
            answer(own.CanBite(mouth));
    }
}
