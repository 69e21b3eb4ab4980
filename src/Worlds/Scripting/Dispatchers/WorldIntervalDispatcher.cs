/*
 * Adds up frame time and runs its chain when the sum reaches the interval. Restart alone starts
 * and stops the timer: at the start, and when the pause value or the permission changes. It puts
 * the interval's subscription and the frame ticks into one disposable, so they begin and end
 * together.
 */
namespace Tesmira.Worlds;

/// <summary>Runs a chain of actions at intervals. After a pause it counts from zero.</summary>
public sealed class WorldIntervalDispatcher : WorldActionDispatcher
{
    private readonly SerialDisposable _timer = new();

    [Authored]
    private readonly WorldAction? _action;

    [Authored]
    private readonly WorldAssignableIntProperty _outCurrentCount = new();

    [Authored]
    private readonly WorldAssignableFloatProperty _outDeltaTime = new();

    [Authored]
    private readonly WorldBoolProperty _pause = new();

    [Authored]
    private readonly WorldFloatProperty _intervalSeconds = new();

    [Authored]
    private readonly bool _useFixedUpdate;

    private int _currentCount;
    private float _elapsedTime;
    private float _intervalSecondsCache;

    protected override void OnInitialize()
    {
        _timer.AddTo(this);
        using var scope = CreateVariableScope();
        _pause.OnValueChanged(scope.Context).Subscribe(_ => Restart()).AddTo(this);
        Restart();
    }

    protected override void OnIsAllowedChanged(bool isAllowed) => Restart();

    private void Restart()
    {
        _timer.Disposable = null;
        _currentCount = 0;
        _elapsedTime = 0;
        using var scope = CreateVariableScope();
        // Prepend makes ReadInterval run before the ticks are subscribed, so the first tick
        // doesn't compare with an old interval.
        if (IsAllowed && !_pause.GetValue(scope.Context))
            _timer.Disposable = Disposable.Combine(
                _intervalSeconds.OnValueChanged(scope.Context).Prepend(Unit.Default).Subscribe(_ => ReadInterval()),
                App.Frame.Each(_useFixedUpdate ? Stage.Fixed : Stage.Update).Subscribe(_ => Tick())
            );
    }

    private void ReadInterval()
    {
        using var scope = CreateVariableScope();
        _intervalSecondsCache = _intervalSeconds.GetValue(scope.Context);
    }

    private void Tick()
    {
        _elapsedTime += App.Time.Delta;
        // An interval of zero or less runs the chain on every tick.
        if (_elapsedTime < _intervalSecondsCache)
            return;

        var elapsed = _elapsedTime;
        // The excess is dropped, not carried over. With an interval of 1 and ticks of 0.75, the
        // chain runs at 1.5 and counting resumes from 0, not 0.5.
        _elapsedTime = 0;
        using var scope = CreateVariableScope();
        // The first run after a restart gets 0. The count rises even if the chain can't run.
        _outCurrentCount.SetValueIfAssignable(scope.Context, _currentCount++);
        _outDeltaTime.SetValueIfAssignable(scope.Context, elapsed);
        Core.Dispatch(_action, scope.Context);
    }
}
