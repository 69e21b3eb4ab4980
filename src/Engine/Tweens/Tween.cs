namespace Engine;

/// <summary>A change over time. It starts in the frame in which it is made and moves after the components' updates.</summary>
public abstract class Tween
{
    private float _delay;
    private int _times = 1;
    private bool _backAndForth;
    private Ease _ease = Ease.Default;
    private EngineObject? _owner;
    private bool _bound;
    private Action? _then;
    private List<TaskCompletionSource>? _waiting;
    private double _time;
    private int _round;
    private bool _begun;
    private bool _killed;
    private bool _atEnd;

    private protected Tween(float seconds)
    {
        Seconds = Math.Max(seconds, 0);
        AppHost.Current.Tweens.Add(this);
    }

    /// <summary>Calls the step with values from one number to another.</summary>
    public static Tween Value(float from, float to, float seconds, Action<float> step) =>
        new TweenFrom<float>(() => from, Between(step, to), seconds);

    /// <summary>
    /// Changes a value to the target from what it is when the tween begins. Works for float, Vector2, Vector3,
    /// Quaternion and Color.
    /// </summary>
    public static Tween To<T>(Func<T> read, Action<T> write, T target, float seconds)
        where T : struct => new TweenFrom<T>(read, Between(write, target), seconds);

    /// <summary>Until it completes or is killed.</summary>
    public bool IsPlaying => !_killed && !_atEnd;

    // How it runs; each method returns the tween

    public Tween With(Ease ease)
    {
        _ease = ease;
        return this;
    }

    public Tween Delay(float seconds)
    {
        _delay = Math.Max(seconds, 0);
        return this;
    }

    /// <summary>Runs this many times in all; -1 is for ever. Back and forth runs every second time in reverse.</summary>
    public Tween Repeat(int times, bool backAndForth = false)
    {
        _times = times;
        _backAndForth = backAndForth;
        return this;
    }

    public Tween Follow(Clock clock)
    {
        Clock = clock;
        return this;
    }

    /// <summary>Ends the tween without completion when the object is destroyed.</summary>
    public Tween BoundTo(EngineObject owner)
    {
        _owner = owner;
        _bound = true;
        return this;
    }

    /// <summary>Adds an action for the moment it completes.</summary>
    public Tween Then(Action action)
    {
        _then += action;
        return this;
    }

    // How it ends

    /// <summary>Stops where it is; the actions of <see cref="Then"/> do not run.</summary>
    public void Kill()
    {
        _killed = true;
        KillParts();
        CompleteWaiters();
    }

    /// <summary>Jumps to its end and completes; one that repeats for ever ends with its current run.</summary>
    public void Complete()
    {
        if (!IsPlaying)
            return;
        if (_times < 0)
            _times = _round + 1;
        Seek(Length);
    }

    /// <summary>Completes when the tween completes or is killed; cancelling kills the tween.</summary>
    public Task Finished(CancellationToken cancel = default)
    {
        if (!IsPlaying)
            return cancel.IsCancellationRequested ? Task.FromCanceled(cancel) : Task.CompletedTask;
        var source = new TaskCompletionSource();
        _waiting ??= [];
        _waiting.Add(source);
        return cancel.CanBeCanceled ? KillAtCancel(source, cancel) : source.Task;
    }

    internal Clock Clock { get; private set; }

    /// <summary>Whether a sequence moves it, instead of the frame.</summary>
    internal bool InSequence { get; private set; }

    /// <summary>From its start to its end, delay and repetitions included.</summary>
    internal double Length => _times < 0 ? double.PositiveInfinity : _delay + Seconds * _times;

    /// <summary>Length of one run.</summary>
    private protected double Seconds { get; set; }

    internal void Advance(double seconds)
    {
        _time += seconds;
        Seek(_time);
    }

    /// <summary>
    /// Moves the tween to this time after its start. A sequence also moves it backwards; a negative time is before
    /// its start.
    /// </summary>
    internal void Seek(double time)
    {
        if (_bound && _owner == null)
            Kill();
        if (_killed || (!_begun && time < _delay))
            return;
        if (!_begun)
            Begin();
        _begun = true;
        var runs =
            time < _delay ? 0
            : Seconds > 0 ? (time - _delay) / Seconds
            : Math.Max(_times, 1);
        var round = (int)Math.Min(runs, _times < 0 ? int.MaxValue : _times - 1);
        ChangeRound(round);
        Apply(At((float)Math.Min(runs - round, 1)));
        if (time < Length)
            _atEnd = false;
        else if (!_killed)
            End();
    }

    /// <summary>Kills it if it is bound to exactly this object.</summary>
    internal virtual void KillIfBoundTo(EngineObject owner)
    {
        if (ReferenceEquals(_owner, owner))
            Kill();
    }

    /// <summary>Called when a sequence takes it over. If it repeats for ever it runs only once there, or the sequence would never end.</summary>
    internal void EnterSequence()
    {
        InSequence = true;
        _times = Math.Max(_times, 1);
    }

    /// <summary>Kills the tweens inside it, so that code that awaits one of them doesn't wait for ever.</summary>
    private protected virtual void KillParts() { }

    /// <summary>Reads the value from which it starts.</summary>
    private protected abstract void Begin();

    /// <summary>Sets the value for this progress, which goes below 0 or above 1 with easings that overshoot.</summary>
    private protected abstract void Apply(float progress);

    /// <summary>Goes back to before its start, for the next run.</summary>
    private protected virtual void Rewind() => Apply(0);

    private float At(float part)
    {
        if (_backAndForth && _round % 2 == 1)
            part = 1 - part;
        return _ease.At(part);
    }

    /// <summary>Plays repetitions that a long frame has skipped to their end too, so that a sequence makes its calls in each of them.</summary>
    private void ChangeRound(int round)
    {
        for (; _round < round; _round++)
        {
            Apply(At(1));
            if (!_backAndForth)
                Rewind();
        }
        _round = round;
    }

    private void End()
    {
        if (_atEnd)
            return;
        _atEnd = true;
        _then?.Invoke();
        CompleteWaiters();
    }

    private void CompleteWaiters()
    {
        var waiting = _waiting;
        _waiting = null;
        foreach (var source in waiting ?? [])
            source.TrySetResult();
    }

    private async Task KillAtCancel(TaskCompletionSource source, CancellationToken cancel)
    {
        using var registration = cancel.UnsafeRegister(_ => AppHost.Current.Frame.RunOrPost(Cancel), null);
        await source.Task;

        void Cancel()
        {
            _waiting?.Remove(source);
            Kill();
            source.TrySetCanceled(cancel);
        }
    }

    private static Action<T, float> Between<T>(Action<T> write, T target)
    {
        var between = Interpolation<T>.Between;
        return (from, progress) => write(between(from, target, progress));
    }
}
