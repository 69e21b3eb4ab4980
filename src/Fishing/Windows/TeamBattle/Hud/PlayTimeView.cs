namespace Tesmira.Fishing;

/// <summary>The seconds left in a battle. Its clock runs by itself, and jumps ahead if the server's is later. Times are milliseconds.</summary>
public sealed class PlayTimeView : Component
{
    private const long Tick = 1000;

    [Inject]
    private readonly CutSceneController _cutSceneController;

    [Authored]
    private readonly TextGraphic _timer;
    private readonly Subject<Unit> _onStart = new();
    private readonly Subject<Unit> _onEnd = new();
    private long _startTime;
    private long _endTime;
    private long _localCurrentTime;
    private bool _isFinishCountDown;

    /// <summary>Fires every second from the start of the battle on.</summary>
    public Observable<Unit> OnStartObservable => _onStart;

    /// <summary>Fires every second from the end of the battle on.</summary>
    public Observable<Unit> OnEndObservable => _onEnd;

    public void Initialize() => _timer.Text = "--";

    public void SetupTimer(long startTime, long endTime, long currentTime)
    {
        _startTime = startTime;
        _endTime = endTime;
        _localCurrentTime = currentTime;
        SetTime(startTime);
        Observable.Interval(TimeSpan.FromMilliseconds(Tick)).Subscribe(_ => OnTick()).AddTo(this);
    }

    public void SetDgsTime(long dgsCurrentTime)
    {
        _localCurrentTime = Math.Max(dgsCurrentTime, _localCurrentTime);
        SetTime(_localCurrentTime);
    }

    /// <summary>The server ends the battle early: a sign says why, in place of the last seconds.</summary>
    public void EndWithoutRival()
    {
        if (_isFinishCountDown)
            return;
        _isFinishCountDown = true;
        _cutSceneController.PlayRivalLeftAsync().Forget();
    }

    private void SetTime(long time) => _timer.Text = $"{Math.Max(0, _endTime - time) / Tick}";

    private void OnTick()
    {
        _localCurrentTime += Tick;
        if (_localCurrentTime < _startTime)
            return;
        _onStart.OnNext(default);
        var left = _endTime - _localCurrentTime;
        // The clock ticks once a second, so less than four seconds means that three are left. The cut scene counts these down.
        if (left < Defines.ThreeMilliSecondsBeforeGameEnd && !_isFinishCountDown)
        {
            _isFinishCountDown = true;
            _cutSceneController.PlayTeamBattleFinishAsync().Forget();
        }
        if (left < 0)
            _onEnd.OnNext(default);
        if (left > Defines.EndGameTimeMilliSecond)
            SetTime(_localCurrentTime);
    }
}

/// <summary>The sounds of a battle's last seconds.</summary>
[Needs(typeof(AnimationEventReceiver))]
public sealed class TeamBattleCountDownUI : Component
{
    [Inject]
    private readonly SoundManager _soundManager;

    public void SetupEvent()
    {
        var events = Owner.Require<AnimationEventReceiver>();
        events.On("TeamBattleCountDown").Subscribe(_ => _soundManager.PlaySE(VodoSoundNames.SeBattle321)).AddTo(this);
        events.On("TeamBattleCountDownEnd").Subscribe(_ => _soundManager.PlaySE(VodoSoundNames.SeBattleFinish)).AddTo(this);
    }

    protected override void OnCreate() => SetupEvent();
}
