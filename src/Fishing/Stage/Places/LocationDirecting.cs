namespace Tesmira.Fishing;

/// <summary>Something that happens in the scenery now and then, such as a whale's leap. The owner's device decides, and all devices play it.</summary>
[Needs(typeof(TimelinePlayer))]
public sealed class LocationDirecting : Component
{
    [Inject]
    private readonly SynchronizeCommunicator? _live;

    private readonly SerialDisposable _timer = new();
    private SynchronizedValue<int>? _playCount;
    private bool _isEnable = true;

    [Authored]
    private readonly List<PhaseCategory> _executePhase = [PhaseCategory.FirstHalf];

    /// <summary>The maximum number of random draws in a phase. Each draw decides whether the timeline plays.</summary>
    [Authored]
    private readonly int _emitTime = 1;

    /// <summary>The chance that it plays at each draw, in percent. With 0 it still plays one time in a hundred.</summary>
    [Authored]
    private readonly int _probability;

    [Authored]
    private readonly int _delayTime;

    [Authored]
    private readonly int _intervalTime;

    [Authored]
    private readonly List<LocationTarget> _targetLocation = [];

    /// <summary>The timeline doesn't start while one of these is playing.</summary>
    [Authored]
    private readonly List<TimelinePlayer>? _notSyncDirection;

    public bool IsActiveLocation => _targetLocation.Exists(target => target.Owner.ActiveInScene);
    public bool IsActiveNotSyncDirection => _notSyncDirection?.Exists(other => other.IsPlaying) ?? false;

    private TimelinePlayer Player => Owner.Require<TimelinePlayer>();

    public void SetSubjectIfNeed(PhaseCategory newPhase)
    {
        if (PlaysIn(newPhase))
            _timer.Disposable ??= Observable
                .Timer(TimeSpan.FromSeconds(_delayTime + _intervalTime), TimeSpan.FromSeconds(_intervalTime))
                .Where(_ => _isEnable)
                .Take(_emitTime)
                .Where(_ => IsActiveLocation && !IsActiveNotSyncDirection)
                .Subscribe(_ => CheckProbabilityAndExecute(), _ => _timer.Disposable = null);
    }

    public void DisposeSubjectIfNeed(PhaseCategory newPhase)
    {
        if (PlaysIn(newPhase))
            return;
        StopTimeLine();
        _timer.Disposable = null;
    }

    public void CheckProbabilityAndExecute()
    {
        if (_probability < App.Random.Range(0, 100))
            return;
        if (_playCount is null)
            ExecuteTimeline(isReset: false);
        else
            _playCount.SetValue(_playCount.GetReactivePropertyOfHost().CurrentValue + 1);
    }

    public void ExecuteTimeline(bool isReset)
    {
        if (isReset)
            Player.Time = 0;
        Player.Play();
    }

    public void StopTimeLine()
    {
        if (Player.IsPlaying)
            Player.Time = Player.Timeline!.Length;
    }

    public void SetEnableExecute(bool enable)
    {
        _isEnable = enable;
        if (!enable)
            StopTimeLine();
    }

    protected override void OnStart()
    {
        // A developer's scene has no live to share with.
        if (_live is null)
            return;
        _playCount = new("synchronized_location_direct_" + Owner.Name, isRemained: false, allowViewerSending: false, 0);
        _playCount.GetReactivePropertyOfHost().Skip(1).Subscribe(_ => ExecuteTimeline(isReset: false)).AddTo(this);
    }

    protected override void OnDestroy() => _timer.Dispose();

    private bool PlaysIn(PhaseCategory phase) => IsActiveLocation && _executePhase.Contains(phase);
}

/// <summary>Starts and stops the directings below it.</summary>
public sealed class LocationDirectingController : Component
{
    [Inject]
    private readonly ScreenTransitionManager? _screens;

    private Found<LocationDirecting> Directings => Owner.GetAllBelow<LocationDirecting>(inactiveToo: true);

    public async Task ChangePhaseDirecting(PhaseCategory newPhase)
    {
        await App.Frame.Until(() => _screens is not { IsDoingSlide: true }, Lifetime);
        foreach (var directing in Directings)
        {
            directing.DisposeSubjectIfNeed(newPhase);
            directing.SetSubjectIfNeed(newPhase);
        }
    }

    public void SetEnableLocationExecute(bool enable)
    {
        foreach (var directing in Directings)
            directing.SetEnableExecute(enable);
    }
}
