/*
 * Fills the sliding offer of the base class with the bank, and a tap on it moves the medals while
 * the menu closes. Prepare always reports an offer, so only the base class's own checks can keep
 * it from opening.
 */
namespace Tesmira.Fishing;

/// <summary>Offers to withdraw the medals in the bank.</summary>
public sealed class MedalQuickChargePresenter : MedalQuickPresenterBase
{
    [Authored]
    private readonly MedalChargeGeneratorView _bank;

    protected override Task<bool> Prepare()
    {
        _bank.Initialize();
        // Take(1) ends the subscription after one tap, so repeated taps can't start a second
        // withdrawal.
        _bank.Taps(PlayerManager.IsPlayer).Take(1).Subscribe(_ => OnPressWithdrawal().Forget()).AddTo(this);
        return Task.FromResult(true);
    }

    protected override void MarkAsOffered() => MedalManager.OpenedMedalQuickChargeView();

    /// <summary>The withdrawal continues after the screen has closed.</summary>
    private Task OnPressWithdrawal()
    {
        SoundManager.PlaySE(VodoSoundNames.SeBankWallet02);
        MedalManager.ChargedMedalFromGenerator();
        return Task.WhenAll(CloseMenu(), MedalManager.MoveMedalFromGeneratorToBringMedal());
    }
}
