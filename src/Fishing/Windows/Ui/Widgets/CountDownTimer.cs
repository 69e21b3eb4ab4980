/*
 * Works out the time left from a fixed finish moment on every update instead of counting down, so
 * late frames add no drift. StartTimer sets that moment and the first signal; OnUpdate then
 * re-plans a due signal, refreshes the text and raises OnSpecifiedTime. UpdateText hands over to
 * Finish once nothing is left, which stops the timer and raises OnCountDownFinished. Stopping
 * records the moment, and the two resume methods differ in whether the pause counts as elapsed
 * time.
 */
using System.Globalization;

namespace Tesmira.Fishing;

/// <summary>Shows the time that is left until a moment, and signals at intervals counted back from it.</summary>
public sealed class CountDownTimer : Component
{
    private readonly Subject<Unit> _specifiedTime = new();
    private readonly Subject<Unit> _finished = new();
    private (string Running, string Completed) _formats = ("Remain {0}", "Finished");
    private string[] _spanFormats = ["s", @"m\:ss", @"h\:mm\:ss", @"d\.hh\:mm\:ss"];
    private DateTime _finishTime;
    private DateTime _nextSpecifiedTime;
    private DateTime _suspendTime;
    private int _intervalMilliseconds;
    /// <summary>
    /// Whole seconds in the current text, so that it is formatted only when they change. Null
    /// forces the next refresh to write.
    /// </summary>
    private long? _shownSeconds;
    private bool _isRunning;
    private string _text = "Not started yet.";

    [Authored]
    private readonly TextGraphic? _timerDisplayComponent;

    public Observable<Unit> OnSpecifiedTime => _specifiedTime;
    public Observable<Unit> OnCountDownFinished => _finished;
    public TimeSpan RemainTimeUntilCountDownEnd { get; private set; }

    public void Initialize(
        string stringFormatDefault,
        string stringFormatCompleted,
        string timeSpanFormatLessThanMinute,
        string timeSpanFormatLessThanHour,
        string timeSpanFormatLessThanDay,
        string timeSpanFormatDayAndMore
    )
    {
        _formats = (Unescaped(stringFormatDefault), Unescaped(stringFormatCompleted));
        _shownSeconds = null;
        _spanFormats = [timeSpanFormatLessThanMinute, timeSpanFormatLessThanHour, timeSpanFormatLessThanDay, timeSpanFormatDayAndMore];
        UpdateText();

        // Write fills in the time by plain replacement, so a doubled "{{0}}" has to become "{0}"
        // first.
        static string Unescaped(string format) => format.Replace("{{", "{").Replace("}}", "}");
    }

    /// <inheritdoc cref="StartTimer(DateTime, int)"/>
    public void StartTimer(TimeSpan duration, int specifiedTimeIntervalMilliSeconds) =>
        StartTimer(GameClock.Now + duration, specifiedTimeIntervalMilliSeconds);

    /// <summary>An interval of 0 or less sends no signals.</summary>
    public void StartTimer(DateTime countDownFinishTime, int specifiedTimeIntervalMilliSeconds)
    {
        // A moment already reached finishes inside this call, so subscribe before starting.
        if (countDownFinishTime <= GameClock.Now)
        {
            Finish();
            return;
        }
        _finishTime = countDownFinishTime;
        _intervalMilliseconds = specifiedTimeIntervalMilliSeconds;
        _isRunning = true;
        _shownSeconds = null;
        PlanSignal();
    }

    public void StopTimer()
    {
        _suspendTime = GameClock.Now;
        _isRunning = false;
    }

    /// <summary>
    /// Keeps the finish moment, so the pause counts as elapsed. If it ran out meanwhile, the timer
    /// finishes here.
    /// </summary>
    public void ResumeTimer()
    {
        _isRunning = true;
        UpdateText();
    }

    /// <summary>Goes on from what it showed when it was stopped.</summary>
    public void ResumeTimerFromDisplayValue()
    {
        if (_isRunning || _finishTime <= _suspendTime)
            return;
        // Moves the finish by the length of the pause: stopped with 20 s left and resumed 5
        // minutes later, it still has 20 s.
        _finishTime += GameClock.Now - _suspendTime;
        _isRunning = true;
        // The planned signal belongs to the old finish moment.
        PlanSignal();
    }

    public override string ToString() => _text;

    protected override void OnUpdate()
    {
        if (!_isRunning)
            return;
        var isDue = _intervalMilliseconds > 0 && GameClock.Now >= _nextSpecifiedTime;
        if (isDue)
            PlanSignal();
        UpdateText();
        // Sent after the text is current. On the last frame it therefore follows the finish
        // signal.
        if (isDue)
            _specifiedTime.OnNext(default);
    }

    private void PlanSignal()
    {
        if (_intervalMilliseconds <= 0)
            return;
        // The remainder leads to the next whole multiple before the end: with 10.5 s left and an
        // interval of 3000, it waits 1500 ms, until 9 s are left. With no remainder it waits a
        // full interval.
        var wait = (_finishTime - GameClock.Now).TotalMilliseconds % _intervalMilliseconds;
        _nextSpecifiedTime = GameClock.Now.AddMilliseconds(wait > 0 ? wait : _intervalMilliseconds);
    }

    private void UpdateText()
    {
        var remaining = _finishTime - GameClock.Now;
        RemainTimeUntilCountDownEnd = remaining;
        if (remaining <= TimeSpan.Zero)
        {
            Finish();
            return;
        }
        if (_shownSeconds == (long)remaining.TotalSeconds)
            return;
        _shownSeconds = (long)remaining.TotalSeconds;
        var format = _spanFormats[
            remaining.TotalMinutes < 1 ? 0
            : remaining.TotalHours < 1 ? 1
            : remaining.TotalDays < 1 ? 2
            : 3
        ];
        try
        {
            // One letter alone would name a standard format.
            Write(_formats.Running, remaining.ToString(format.Length == 1 ? "%" + format : format, CultureInfo.InvariantCulture));
        }
        catch (FormatException)
        {
            // An invalid format would fail again at each new second, so the timer stops and shows
            // the format itself.
            StopTimer();
            Write(_formats.Running, format);
        }
    }

    private void Finish()
    {
        // Stops before signalling, so that a subscriber can start the timer again from within the
        // signal.
        StopTimer();
        Write(_formats.Completed, "");
        _finished.OnNext(default);
    }

    private void Write(string format, string time)
    {
        _text = format.Replace("{0}", time);
        if (_timerDisplayComponent != null)
            _timerDisplayComponent.Text = _text;
    }
}
