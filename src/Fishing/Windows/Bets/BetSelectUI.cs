/*
 * Turns the current bet into a text and a gauge, and offers the taps on its buttons as streams for
 * others to act on. ShowBet and SetFree each keep one condition in a field and then call
 * ShowButtons, which combines both with the player's role, so the two may be called in either
 * order.
 */
namespace Tesmira.Fishing;

/// <summary>Shows the bet and its rank among the spot's possible bets, with buttons to change it.</summary>
public sealed class BetSelectUI : Component
{
    private const float ThrottleSeconds = 0.5f;

    [Authored]
    private readonly GameButton _maxBetButton;

    [Authored]
    private readonly GameButton _upBetButton;

    [Authored]
    private readonly GameButton _downBetButton;

    [Authored]
    private readonly Image _normalGaugeFill;

    [Authored]
    private readonly TextGraphic _currentBetText;

    [Authored]
    private readonly SceneObject _powerGaugeRainbow;

    [Authored]
    private readonly SceneObject _freeTxtImage;

    [Authored]
    private readonly float _gaugeFillDuration = 0.2f;

    [Inject]
    private readonly PlayerManager _playerManager;

    private bool _isFree;
    private bool _hasChoice;

    /// <summary>
    /// The role is read when the property is read, not at each tap, so it has to be known before
    /// anyone subscribes.
    /// </summary>
    public Observable<Unit> OnMaxBet => _maxBetButton.Taps(_playerManager.IsPlayer);
    public Observable<Unit> OnUpBet => _upBetButton.Taps(_playerManager.IsPlayer, throttle: ThrottleSeconds);
    public Observable<Unit> OnDownBet => _downBetButton.Taps(_playerManager.IsPlayer, throttle: ThrottleSeconds);

    /// <summary>
    /// The third of four bets gives (2 + 1) / 4 = 0.75. A cost that isn't listed has index -1 and
    /// gives 0, as does an empty list; without a list the gauge is full.
    /// </summary>
    public static float GetGaugeFillByBet(List<Bet>? bets, long cost) =>
        bets is null ? 1 : (bets.FindIndex(bet => bet.Cost == cost) + 1f) / Math.Max(1, bets.Count);

    public Task Show() => Owner.Require<UISlideAnimation>().Show();

    public Task Hide() => Owner.Require<UISlideAnimation>().Hide();

    public void ShowBet(List<Bet>? bets, long cost)
    {
        _hasChoice = bets is { Count: > 1 };
        ShowButtons();
        _currentBetText.Text = $"{Defines.CoinTag}{cost:N0}";
        // Stops an earlier fill, so that the new one starts from wherever the gauge stands now.
        this.KillTweens();
        Tween
            .Value(_normalGaugeFill.FillAmount, GetGaugeFillByBet(bets, cost), _gaugeFillDuration, fill => _normalGaugeFill.FillAmount = fill)
            .With(Ease.InCirc)
            .BoundTo(this);
    }

    public void SetNormalSpin() => SetFree(false);

    public void SetFreeSpin() => SetFree(true);

    private void SetFree(bool isFree)
    {
        _isFree = isFree;
        _freeTxtImage.Active = isFree;
        _powerGaugeRainbow.Active = isFree;
        // ShowBet still writes the text while it is hidden, so the latest bet is there when normal
        // spins return.
        _currentBetText.Owner.Active = !isFree;
        ShowButtons();
    }

    /// <summary>Viewers read the bet, and a beginner has only one: buttons that do nothing would puzzle them.</summary>
    private void ShowButtons()
    {
        var canChange = !_isFree && _hasChoice && _playerManager.IsPlayer;
        _downBetButton.Owner.Active = canChange;
        _upBetButton.Owner.Active = canChange;
        _maxBetButton.Owner.Active = canChange;
    }
}
