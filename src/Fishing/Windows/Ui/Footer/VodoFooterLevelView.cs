/*
 * Connects the footer's level gauge to the season pass and fills in its figures. SetupView comes
 * first: it routes both the synchronized reward signal and a tap on the gauge to OnShowReward,
 * readies the gauge and shows the host's name to the audience alone. UpdateView then redraws the
 * experience figures.
 */
namespace Tesmira.Fishing;

/// <summary>The footer's level gauge; a tap on it opens the season pass.</summary>
public sealed class VodoFooterLevelView : Component
{
    [Authored]
    private readonly LevelGauge _levelGauge;

    [Authored]
    private readonly LevelInfoUI _levelInfoUI;

    /// <summary>Tells viewers whose level and medals these are.</summary>
    [Authored]
    private readonly TextGraphic _hostName;

    [Authored]
    private readonly float _rewardDisplayInterval = 2;

    [Inject]
    private readonly HideViewReasonManager _hideViewReasonManager;

    [Inject]
    private readonly PlayerManager _playerManager;

    [Inject]
    private readonly SynchronizedViewManager _viewManager;

    public void SetupView(VodoPlayer selfPlayer)
    {
        var shared = _levelInfoUI.GetSynchronizedEnable();
        shared.SetEnableBehaviour(selfPlayer.RoleType);
        shared.EnableSynchronizedValueObservable.Subscribe(OnShowReward).AddTo(this);
        _levelGauge.GaugeImage.AsButton(_playerManager.IsPlayer).Subscribe(_ => OnShowReward(true)).AddTo(this);
        _levelGauge.InitGauge();
        _hostName.Text = _playerManager.HostNickName;
        _hostName.Owner.Parent!.Active = _playerManager.IsAudience;
    }

    public void UpdateView(int prevLevel, int currentLevel, long userExp, long needExp)
    {
        // Experience beyond the need reads as 0, not as a negative number: 130 of 100 gives "0",
        // while 1,500 of 4,000 gives "2,500".
        _levelInfoUI.SetNextLevelExpText($"{Math.Max(0, needExp - userExp):#,0}");
        // A need of 0 gives an empty gauge instead of a division by zero; 30 of 120 gives 0.25.
        _levelGauge.UpdateGaugeAsync(prevLevel, currentLevel, needExp == 0 ? 0 : (float)userExp / needExp).Forget();
    }

    public void OnShowReward(bool isDisplay)
    {
        if (!_hideViewReasonManager.IsActiveIfIgnoreReasons())
            _viewManager.OpenModal("SeasonPassMainView", VodoSoundNames.SeButtonOpen01);
    }

    public Task SetRewardTextAsync(string text)
    {
        _levelInfoUI.SetNextRewardText(text);
        // The caller's await lasts as long as the text should stay up.
        return App.Frame.Delay(_rewardDisplayInterval, Lifetime);
    }
}
