/*
 * Slides a label and a number from their origin to an offset while the number counts up from zero,
 * and slides them back while they fade out. Show and Hide both end in Move, which replaces the
 * sequence kept in _playing, and the tasks callers get come from that sequence.
 */
namespace Tesmira.Fishing;

/// <summary>A label and a number that rise and count up: a bet, or medals won. The last call wins.</summary>
public sealed class BetUI : Component
{
    private Sequence? _playing;

    [Authored]
    private readonly TextGraphic _labelText;

    [Authored]
    private readonly TextGraphic _valueText;

    [Authored]
    private readonly Vector2 _rise = new(0, 24);

    [Authored]
    private readonly float _betShowTime = 0.3f;

    [Authored]
    private readonly float _betHideTime = 0.2f;

    [Authored]
    private readonly float _increaseCoinShowTime = 0.8f;

    [Authored]
    private readonly float _increaseCoinShowLabelDelayTime = 0.1f;

    [Authored]
    private readonly float _increaseCoinHideTime = 0.2f;

    private CanvasGroup Group => Owner.Require<CanvasGroup>();

    public Task ShowBet(int betNum) => Show("BET", betNum, _betShowTime, Ease.Linear, labelDelay: 0, fromAlpha: 0);

    /// <summary>
    /// The label starts later but moves for as long, so with the default times the number arrives
    /// after 0.8 seconds and the label after 0.9.
    /// </summary>
    public Task ShowIncreaseCoin(int num) => Show("+ ", num, _increaseCoinShowTime, Ease.OutElastic, _increaseCoinShowLabelDelayTime, fromAlpha: 1);

    public Task HideBet() => Hide(_betHideTime);

    public Task HideIncreaseCoin() => Hide(_increaseCoinHideTime);

    private Task Show(string label, int number, float seconds, Ease ease, float labelDelay, float fromAlpha)
    {
        Owner.Active = true;
        Group.Alpha = fromAlpha;
        _labelText.Text = label;
        _valueText.Text = "0";
        _labelText.Owner.Rect.Position = default;
        _valueText.Owner.Rect.Position = default;
        // Stays linear because an elastic ease overshoots 1 and would show more than the number.
        // The product is a double, as a float cannot hold every int above 16,777,216. The cast
        // drops fractions: 25 at half time shows 12.
        var count = Tween.Value(0, 1, seconds, part => _valueText.Text = $"{(long)(number * (double)part):N0}").With(Ease.Linear);
        return Move(_rise, 1, seconds, ease, labelDelay).Insert(0, count).Finished();
    }

    private Task Hide(float seconds) => Move(default, 0, seconds, Ease.Linear, 0).Then(() => Owner.Active = false).Finished();

    private Sequence Move(Vector2 position, float alpha, float seconds, Ease ease, float labelDelay)
    {
        // Ends a show or hide still under way, which would otherwise pull the same texts and alpha
        // towards its own goal.
        _playing?.Kill();
        _playing = new Sequence();
        _playing.BoundTo(this);
        return _playing
            .Insert(0, _valueText.Owner.Rect.MoveTo(position, seconds).With(ease))
            .Insert(labelDelay, _labelText.Owner.Rect.MoveTo(position, seconds).With(ease))
            .Insert(0, Group.FadeTo(alpha, seconds).With(Ease.Linear));
    }
}
