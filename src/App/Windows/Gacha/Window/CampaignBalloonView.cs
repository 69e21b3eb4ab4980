/*
 * Fades in one of two coin campaign balloons after a short delay and later fades it out. A caller
 * stores a status with SetCoinCampaignStatus and then calls UpdateCampaignBalloonView, which hides
 * both balloons and starts ShowAsync for the one that fits. The running loop compares the status
 * in each round, so that a change ends it early.
 */
namespace Tesmira.Features;

/// <summary>Shows for 15 seconds the coin sale that the host reports: a ribbon, or a countdown to the end of a first-time sale.</summary>
public sealed class CampaignBalloonView : Component
{
    private const int Campaign = 1;
    private const int FirstTimeSale = 2;
    private const float BalloonSetActiveDuration = 0.3f;
    private const int BalloonActivationDelay = 1;
    private const int HideDelay = 15;

    private static readonly Vector2 HiddenPosition = new(0, -8);

    [Authored]
    private readonly CanvasGroup _countDownBalloon;

    /// <summary>The part that moves sideways to stay under the coins.</summary>
    [Authored]
    private readonly SceneObject _countDownDisplay;

    [Authored]
    private readonly TextGraphic _countDownText;

    [Authored]
    private readonly CanvasGroup _coinCampaignBalloon;

    [Inject]
    private readonly AppDataHolder _appDataHolder;

    [Inject]
    private readonly TimeHelper _time;

    /// <summary>
    /// Until a status is set, the one in the app state counts.
    /// </summary>
    private int? _status;

    private int Status => _status ?? _appDataHolder.State.CoinCampaignStatus;

    public void SetCoinCampaignStatus(int status) => _status = status;

    public void UpdateCampaignBalloonView(bool isShop)
    {
        var status = Status;
        // Cancels the loop of the former call, which would otherwise go on beside the new one and
        // fade out its balloon.
        var cancellationToken = this.AcquireExclusiveToken();
        // A shop has no tickets beside the coins, which therefore stand further to the right.
        var x = isShop ? -34 : -62;
        _countDownDisplay.Rect.Position = _countDownDisplay.Rect.Position with { X = x };
        Fade(_countDownBalloon, isIn: false);
        Fade(_coinCampaignBalloon, isIn: false);
        if (status == FirstTimeSale)
            ShowAsync(_countDownBalloon, _appDataHolder.State.CountDownCoinCampaignEndTime - _time.GetUnixTimestamp(), cancellationToken).Forget();
        else if (status == Campaign)
            ShowAsync(_coinCampaignBalloon, long.MaxValue, cancellationToken).Forget();
    }

    private static void Fade(CanvasGroup balloon, bool isIn)
    {
        if (isIn)
        {
            balloon.Owner.Active = true;
            balloon.Alpha = 0;
        }
        // Read after the reset above, so that a fade-in starts at 0 and a fade-out starts at the
        // present opacity, even in the middle of a fade.
        var from = balloon.Alpha;
        TweenUtil.ValueTo(balloon.Owner, BalloonSetActiveDuration, 0, Ease.OutQuad, Step, () => balloon.Owner.Active = isIn);

        void Step(float time)
        {
            balloon.Alpha = float.Lerp(from, isIn ? 1 : 0, time);
            // The balloon slides as it appears: alpha 0 puts its Y at -8, 0.25 at -6 and 1 at 0.
            balloon.Owner.Rect.Position = HiddenPosition * (1 - balloon.Alpha);
        }
    }

    /// <summary>A first-time sale ends with the first purchase.</summary>
    private async Task ShowAsync(CanvasGroup balloon, long secondsLeft, CancellationToken cancellationToken)
    {
        var status = Status;
        // Runs at most 16 rounds, 0 to 15, and fades the balloon in during round 1. With 3725
        // seconds left the first text is 01:02:04, as a second is taken off beforehand. With none
        // left, no round runs.
        for (var second = 0; second < BalloonActivationDelay + HideDelay && secondsLeft > 0 && Status == status; second++)
        {
            secondsLeft--;
            if (balloon == _countDownBalloon)
                _countDownText.Text = $"{secondsLeft / 3600:00}:{secondsLeft % 3600 / 60:00}:{secondsLeft % 60:00}";
            if (second == BalloonActivationDelay)
                Fade(balloon, isIn: true);
            await App.Frame.Delay(1, cancellationToken);
        }
        Fade(balloon, isIn: false);
    }
}
