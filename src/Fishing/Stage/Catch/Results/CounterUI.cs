/*
 * Counts a number up in a text label by a linear tween. Value and CountingDuration must be set
 * before Prepare or DoCount, which copies them, so a later change doesn't disturb a running count.
 */
namespace Tesmira.Fishing;

/// <summary>Counts the text on the same object up from 0, with a tick at intervals.</summary>
public sealed class CounterUI : Component
{
    private Tween? _count;

    [Authored]
    private readonly float _actionInterval = 1.2f;

    public long Value { get; set; }
    public float CountingDuration { get; set; } = 1;

    /// <summary>Shows where the count will begin.</summary>
    public void Prepare(string prefix) => Show(prefix, CountingDuration > 0 ? 0 : Value);

    public Tween DoCount(string prefix, Action? playingAction, float delay = 0)
    {
        _count?.Complete();
        Prepare(prefix);
        var value = Value;
        var seconds = CountingDuration;
        var interval = Math.Max(_actionInterval, 0.01f);
        var nextTick = interval;
        _count = Tween.Value(0, 1, seconds, Step).With(Ease.Linear).Delay(delay).Then(() => Show(prefix, value)).BoundTo(this);
        return _count;

        void Step(float progress)
        {
            // A float holds about seven digits, so the product is made in double to keep large
            // prizes exact.
            Show(prefix, (long)(value * (double)progress));
            // With 3 seconds and an interval of 1.2, ticks come at about 1.2 and 2.4, and none at
            // the end.
            if (progress >= 1 || progress * seconds < nextTick)
                return;
            nextTick = progress * seconds + interval;
            playingAction?.Invoke();
        }
    }

    private void Show(string prefix, long number) => Owner.Require<TextGraphic>().Text = $"{prefix}{number:N0}";
}
