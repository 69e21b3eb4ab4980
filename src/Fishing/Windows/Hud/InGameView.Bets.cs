/*
 * Connects the bet buttons, the bet manager and the displays. Presses only call BetManager; its
 * change events then drive the sounds, the avatar's motion and the numbers, so a bet changed by
 * other means looks the same. Bets of other players arrive as a separate event and appear for a
 * moment at their slot on the stage. BetSetup makes all these subscriptions and is to be called
 * once.
 */
namespace Tesmira.Fishing;

// The user's bet, and what the others choose.
public sealed partial class InGameView
{
    private const float OthersBetSeconds = 2;

    /// <summary>
    /// By slot, the token source of the bet shown there last.
    /// </summary>
    private readonly Dictionary<int, CancellationTokenSource> _shownBets = [];

    [Authored]
    private readonly BetSelectUI _betSelectUI;

    [Inject]
    private readonly BetManager _betManager;

    [Inject]
    private readonly CutSceneController _cutSceneController;

    [Authored]
    public BetSpeedUI BetSpeedUI { get; private set; }

    private void BetSetup()
    {
        _betSelectUI.OnMaxBet.Subscribe(_ => _betManager.MaxBet()).AddTo(this);
        _betSelectUI.OnUpBet.Subscribe(_ => _betManager.UpBet()).AddTo(this);
        _betSelectUI.OnDownBet.Subscribe(_ => _betManager.DownBet()).AddTo(this);
        _betManager.OnChangeBet.Skip(1).Subscribe(PlayBetEffects).AddTo(this);
        // The throttle stands before the filter for raises, so a lowered bet also starts the
        // second: a raise 0.3 seconds after it plays no motion.
        _betManager
            .OnChangeBet.Skip(1)
            .Where(_ => _fishingPresenter.CanPlay)
            .ThrottleFirst(TimeSpan.FromSeconds(1))
            .Where(bet => bet.IsUpBetCost && _playerManager.IsPlayer)
            .Subscribe(bet => ShowRodPower(bet).Forget())
            .AddTo(this);
        // Either source triggers a redraw, with the list from the stream and the bet read from the
        // manager at that moment.
        _betManager
            .BetListOfPlayer.CombineLatest(_betManager.OnChangeBet, (bets, _) => bets)
            .Subscribe(bets =>
            {
                _betSelectUI.ShowBet(bets, _betManager.CurrentBet.BetCost);
                BetSpeedUI.ShowRatio(bets, _betManager.CurrentBet.BossGaugeRatio);
            })
            .AddTo(this);
        _betManager.BetListOfPlayer.Subscribe(_ => BetSpeedUI.UISlideAnimation.Show().Forget()).AddTo(this);
        _betManager
            .OnChangeFreeBet.Subscribe(isFree =>
            {
                if (isFree)
                    _betSelectUI.SetFreeSpin();
                else
                    _betSelectUI.SetNormalSpin();
                BetSpeedUI.SetVisibleBetSelectUI(!isFree);
            })
            .AddTo(this);
        _betManager
            .OnChangeBetByOthers.Subscribe(other => ShowBetPlayer(_playerManager.GetPlayerSlotNum(other.PumloId), other.Bet).Forget())
            .AddTo(this);
    }

    private void PlayBetEffects(BetEntity bet)
    {
        // Checked first, so reaching the maximum plays its own sound and scene instead of the one
        // for a plain raise.
        if (bet.IsMaxBetCost)
        {
            _soundManager.PlaySE(VodoSoundNames.SeRodpowerMax01);
            _cutSceneController.PlayMaxPowerUp(Lifetime).Forget();
        }
        else if (bet.IsUpBetCost || bet.IsDownBetCost)
            _soundManager.PlaySE(bet.IsUpBetCost ? VodoSoundNames.SeRodpowerUp01 : VodoSoundNames.SeRodpowerDown01);
    }

    private async Task ShowRodPower(BetEntity bet)
    {
        var self = _playerManager.GetSelfVodoPlayerPumloId();
        var motion = bet.IsMaxBetCost ? VodoAnimationName.PowerMax : VodoAnimationName.PowerUp;
        await _avatars.PlayAnimationAsync(self, motion, forcePlay: false, isShare: true);
        await App.Frame.Delay(1, Lifetime);
        // After the motion and one more second the user may have cast, so idling starts only if
        // the avatar is ready.
        _fishingPresenter.PlayAvatarIdleAnimationIfReady(self);
    }

    private Task ShowBetPlayer(int memberIndex, BetEntity bet)
    {
        var slot = Math.Clamp(memberIndex, 0, _stage.PlayerBetUI.Count - 1);
        _soundManager.PlaySE(VodoSoundNames.SePopupWindow03);
        // Ends the earlier show before the label is reused. If a second bet comes after 1.5
        // seconds, the first one's two seconds would otherwise run out 0.5 seconds into it.
        _shownBets.GetValueOrDefault(slot)?.Cancel();
        _stage.PlayerBetUI[slot].SetUpBet(bet);
        // Set each time, so a lower bet also clears the effect left by an earlier maximum.
        _stage.CollabMaxBetEffect[slot].Active = bet.IsMaxBetCost;
        var shown = new CancellationTokenSource();
        _shownBets[slot] = shown;
        return _stage.PlayerBetUI[slot].Owner.ShowFor(OthersBetSeconds, shown.Token);
    }
}
