/*
 * Plays a gift banner from start to end in PlayAnimationAsync, whose task completes once the
 * banner has slid out. The steps run strictly in turn, while the fades run beside the slides.
 * Cancelling stops it at the current step and leaves the banner as it is then.
 */
namespace Tesmira.Features;

/// <summary>One banner: it slides in, counts its gifts, rests and leaves.</summary>
public sealed class GiftHighlightItem : Component
{
    private const float SlideInDuration = 0.8f;
    private const float SlideInFadeDuration = 0.2f;
    private const float SlideInAfterDelay = 0.08f;
    private const float CountUpInterval = 0.2f;
    private const float CountUpEffectDuration = 0.08f;
    private const float CountUpAfterDelayCommon = 1;
    private const float CountUpAfterDelayHighTier = 3;
    private const float SlideOutDuration = 0.2f;

    /// <summary>How much wider a banner becomes for long names. Then it still ends beside the buttons of a narrow window.</summary>
    private const float MaxExtraWidth = 50;

    [Authored]
    private readonly WebPicture _userIcon;

    [Authored]
    private readonly WebPicture _giftIcon;

    [Authored]
    private readonly TextGraphic _userName;

    [Authored]
    private readonly TextGraphic _giftName;

    [Authored]
    private readonly TextGraphic _comboCount;

    [Authored]
    private readonly SceneObject _backgroundCommon;

    [Authored]
    private readonly SceneObject _backgroundHighTier;

    public async Task PlayAnimationAsync(GiftHighlight highlight, CancellationToken cancel)
    {
        // Any positive priority gets the other background and rests 3 seconds instead of 1 after
        // the count.
        var isHighTier = highlight.Priority > 0;
        var group = Owner.Require<CanvasGroup>();
        var rect = Owner.Rect;
        _backgroundCommon.Active = !isHighTier;
        _backgroundHighTier.Active = isHighTier;
        _userName.Text = highlight.Nickname;
        _giftName.Text = highlight.GiftName;
        _userIcon.Show(highlight.UserIconUrl);
        _giftIcon.Show(highlight.GiftIconUrl);

        // Needs both names set, as it measures them. If they lack 12 and 70, the banner grows by
        // 50, the limit; if both fit, by 0. The extra is added to the present width, so the banner
        // has to start at its authored size.
        rect.SizeDelta += new Vector2(Math.Clamp(Math.Max(MissingWidth(_userName), MissingWidth(_giftName)), 0, MaxExtraWidth), 0);
        // Starts one full width to the left, and so has to follow the widening.
        rect.Position = new Vector2(-rect.SizeDelta.X, 0);
        group.Alpha = 0;
        group.FadeTo(1, SlideInFadeDuration);
        await rect.MoveTo(Vector2.Zero, SlideInDuration).With(Ease.OutExpo).Finished(cancel);
        // An amount of 3 shows ×1, ×2 and ×3, with pauses of 0.08, 0.2 and 0.2 seconds before
        // them. An amount of 0 skips the count and leaves its text alone.
        for (var count = 1; count <= highlight.Amount; count++)
        {
            await App.Frame.Delay(count == 1 ? SlideInAfterDelay : CountUpInterval, cancel);
            _comboCount.Text = $"×{count}";
            // The second run goes back, so each pulse ends at the size where it began.
            await _comboCount
                .Owner.ScaleTo(new Vector3(1.3f), CountUpEffectDuration)
                .With(Ease.Linear)
                .Repeat(2, backAndForth: true)
                .Finished(cancel);
        }
        await App.Frame.Delay(isHighTier ? CountUpAfterDelayHighTier : CountUpAfterDelayCommon, cancel);
        // Not awaited: it takes as long as the move below, which is.
        group.FadeTo(0, SlideOutDuration);
        await rect.MoveTo(new Vector2(0, 8), SlideOutDuration).With(Ease.Linear).Finished(cancel);
    }

    /// <summary>
    /// Negative when the name fits. A text 120.3 wide in a field of 100 gives 121 + 1 - 100 = 22.
    /// </summary>
    private static float MissingWidth(TextGraphic name) => MathF.Ceiling(name.LayoutOf(name.Text).Size.X) + 1 - name.Owner.Rect.Area.Width;
}
