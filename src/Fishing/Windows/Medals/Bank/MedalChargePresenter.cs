/*
 * Runs the modal screen for getting medals: a tap on the bank withdraws its medals, and two
 * buttons push the invitation and purchase views. OnInitialize wires everything and returns at
 * once, while the bank's update and the banner continue as forgotten tasks bound to Lifetime. The
 * flag _isWithdrawing ties the withdrawal to the rest: while it is set, further taps on the bank
 * are dropped and a late RefreshBank leaves the display alone.
 */
namespace Tesmira.Fishing;

/// <summary>The three ways to more medals: the bank, invitations and the shop.</summary>
public sealed class MedalChargePresenter : ModalManagePresenterBase
{
    [Inject]
    private readonly BannerManager _bannerManager;

    [Inject]
    private readonly InvitationManager _invitationManager;

    [Inject]
    private readonly MedalManager _medalManager;

    [Inject]
    private readonly VodoTesmiraCoinManager _coinManager;

    [Inject]
    private readonly MedalShower _medalShower;

    [Authored]
    private readonly MedalChargeGeneratorView _bank;

    [Authored]
    private readonly GameButton _buttonInvitation;

    [Authored]
    private readonly TextGraphic _textRemainingInvitationNumber;

    [Authored]
    private readonly GameButton _buttonBuyMedals;

    [Authored]
    private readonly TextGraphic _textTesmiraCoinSaving;

    private bool _isWithdrawing;

    public override string DisplayName => GameLocalizer.GetString("medal_replenishment_label_fishing_medal_replenishment");

    protected override Task OnInitialize(ModalBindData modalBindData)
    {
        _medalManager.QuickUpdateMedals();
        _bank.Initialize();
        RefreshBank().Forget();
        _coinManager.SendUpdateRequest();
        _bank.Taps(IsPlayer).Where(_ => !_isWithdrawing).Subscribe(_ => OnWithdrawalFromGenerator().Forget()).AddTo(this);
        _buttonInvitation.Taps(IsPlayer).Subscribe(_ => Push("InvitationTargetSelectView", new InvitationTargetSelectBindData(true))).AddTo(this);
        _buttonBuyMedals.Taps(IsPlayer).Subscribe(_ => Push("MedalPurchaseView", null)).AddTo(this);
        _invitationManager.RemainingInvitationNumber.Subscribe(left => _textRemainingInvitationNumber.Text = $"{left}").AddTo(this);
        _coinManager.TesmiraCoin.Subscribe(coins => _textTesmiraCoinSaving.Text = $"{VodoTesmiraCoinManager.CoinTag}{coins:N0}").AddTo(this);
        OpenLargeBannerView().Forget();
        return Task.CompletedTask;
    }

    private async Task RefreshBank()
    {
        await _medalManager.UpdateMedals().WaitAsync(Lifetime);
        // The flag is read after the wait, because a tap can start a withdrawal while the update
        // is pending. A refresh would then cut into the running animation; the withdrawal
        // refreshes the bank itself when it ends.
        if (!_isWithdrawing)
            _bank.Refresh();
    }

    private void Push(string viewName, object? bindData)
    {
        SoundManager.PlaySE(VodoSoundNames.SeButtonSelect01);
        SubjectOnPush.OnNext(new(viewName, bindData, VodoSoundNames.SeButtonOpen01, ModalHeadersButtonType.Back));
    }

    /// <summary>After a failure the bank shows its medals again.</summary>
    private async Task OnWithdrawalFromGenerator()
    {
        _isWithdrawing = true;
        SoundManager.PlaySE(VodoSoundNames.SeBankWallet02);
        _medalShower.Play(static stage => stage.MedalWithdrawalInMedalChargeView);
        try
        {
            // Animation and transfer start together and both must succeed before
            // ChargedMedalFromGenerator is called. An exception from either skips that call and
            // goes straight to the finally block.
            await Task.WhenAll(_bank.AnimationWithdrawal(), _medalManager.MoveMedalFromGeneratorToBringMedal());
            _medalManager.ChargedMedalFromGenerator();
        }
        finally
        {
            // Reset on failure too, or the bank would ignore taps for as long as this screen
            // lives.
            _isWithdrawing = false;
            // Neither awaited task takes Lifetime, so the screen may have closed by now.
            if (Alive)
                _bank.Refresh();
        }
    }

    private async Task OpenLargeBannerView()
    {
        const BannerDisplayPlace Place = BannerDisplayPlace.OpenMedalChargeView;
        if (await _bannerManager.GetDisplayableList(Place, Lifetime) is not { } banners)
            return;
        // The list can arrive before the screen is visible, so the banner waits for that.
        await App.Frame.Until(() => IsVisible, Lifetime);
        SubjectOnSuspend.OnNext(new("LargeBannerView", new BannerBindData(Place, banners), ButtonType: ModalHeadersButtonType.None));
    }
}
