/*
 * Passes the medal balance to the footer and decides when the view blinks or offers its button.
 * OnStart launches SetUp, which waits for the medal manager before it draws the first count and
 * subscribes to changes. A new balance then goes through Count, which _isUpdating can hold back,
 * while a new bet goes straight to Blink.
 */
namespace Tesmira.Fishing;

/// <summary>Keeps the footer's medals in step with those at hand, and makes them blink when few casts are left.</summary>
public sealed class VodoFooterMedalPresenter : Component
{
    private const int LowCastCount = 3;

    private bool _isUpdating = true;

    [Authored]
    private readonly VodoFooterMedalView _view;

    [Inject]
    private readonly BetManager _betManager;

    [Inject]
    private readonly MedalManager _medalManager;

    [Inject]
    private readonly PlayerManager _playerManager;

    [Inject]
    private readonly HideViewReasonManager _hideViewReasonManager;

    [Inject]
    private readonly SynchronizedViewManager _viewManager;

    [Inject]
    private readonly VodoFooter _footer;

    private long Medals => _medalManager.CurrentBringMedal.CurrentValue;

    public void SetFishResultMedalNum(long medalNum) => _medalManager.SetResultForFishing(medalNum);

    public void MedalCountUpComplete() => _footer.SetMedalNum(Medals, true);

    /// <summary>Pauses or resumes the count, which a result holds back until its medals have flown.</summary>
    public void SetActiveUpdateFooterMedal(bool isActive)
    {
        if (isActive == _isUpdating)
            return;
        _isUpdating = isActive;
        // On resuming, this catches up with the changes skipped during the pause. On pausing it
        // does nothing, because the flag is already false.
        Count();
    }

    public void SetActiveMedalButton(bool isActive) => _view.SetActiveMedalButton(isActive);

    protected override void OnStart() => SetUp().Forget();

    private async Task SetUp()
    {
        await App.Frame.Until(() => _medalManager.IsInitialized, Lifetime);
        _view.Initialize(_playerManager.IsPlayer);
        MedalCountUpComplete();
        // Skip(1) drops the value that arrives on subscribing, since the line above has just shown
        // it.
        _medalManager.CurrentBringMedal.Skip(1).Subscribe(_ => Count()).AddTo(this);
        _medalManager.OnApplied.Subscribe(_ => SetActiveUpdateFooterMedal(true)).AddTo(this);
        _betManager.OnChangeBet.Subscribe(_ => Blink()).AddTo(this);
        _playerManager.PlayerEndFishingSubject.Subscribe(_ => _view.SetTextBlink(false)).AddTo(this);
        if (!_playerManager.IsPlayer)
            return;
        // The filter stands before the throttle, so a press on a disabled button doesn't use up
        // the one second in which further presses are ignored.
        _view
            .OnPressMedalImage.Where(_ => _view.IsEnableMedalButton)
            .ThrottleFirst(TimeSpan.FromSeconds(1))
            .Subscribe(_ => _viewManager.OpenModal("MedalChargeView", VodoSoundNames.SeButtonOpen01))
            .AddTo(this);
        _hideViewReasonManager.OnChanged.Subscribe(SetActiveMedalButton).AddTo(this);
    }

    private void Count()
    {
        if (!_isUpdating)
            return;
        _footer.SetMedalNum(Medals, false);
        Blink();
    }

    /// <summary>
    /// With a bet cost of 100 the limit is 300: 299 medals blink, 300 don't.
    /// </summary>
    private void Blink() => _view.SetTextBlink(Medals < LowCastCount * _betManager.CurrentBet.BetCost);
}
