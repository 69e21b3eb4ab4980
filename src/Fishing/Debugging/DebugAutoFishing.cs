/*
 * Plays the fishing game unattended. `Create` puts one instance below the cast target in place of
 * any earlier one. Two independent paths then run: the timers from `OnStart` look once a second
 * for close buttons and reward views and close them after a delay, while `OnUpdate` reads the
 * fishing state each frame and sends taps or forces a touch. The forced touch is static state on
 * `InputUtility`, so it outlives the component unless it is cleared.
 */
namespace Tesmira.Fishing;

/// <summary>Fishes by itself: it casts, taps, and closes results, celebrations and the rewards of a new level.</summary>
public sealed class DebugAutoFishing : Component
{
    private const string CastTargetObjectName = "BuoyFloor";
    private static readonly string[] Rewards = ["RewardAcquisitionPerformanceView", "RewardItemListView"];
    private static readonly Vector3 Aim = new(-1.57f, 0, -4);

    private FishermanState _lastState;
    private double _stateSince;
    private double _nextTapAt;

    [Inject]
    private readonly FishingPresenter _presenter;

    [Inject]
    private readonly SynchronizedViewManager _viewManager;

    [Inject]
    private readonly Camera _camera;

    public static void Create()
    {
        // A former instance goes first, since two of them would both tap.
        DestroyAll();
        Container
            .Of(App.Scene.Get<GameInstaller>()!.Owner)
            .Add<DebugAutoFishing>(new SceneObject(nameof(DebugAutoFishing), App.Scene.Find(CastTargetObjectName)));
    }

    public static void DestroyAll() => App.Scene.Get<DebugAutoFishing>(inactiveToo: true)?.Owner.Destroy();

    protected override void OnStart()
    {
        var seconds = Observable.Interval(TimeSpan.FromSeconds(1));
        seconds
            .Select(_ => App.Scene.Get<DirectingCloseButton>())
            .WhereNotNull()
            .Delay(TimeSpan.FromSeconds(3))
            .Subscribe(button => button.InvokeCallback())
            .AddTo(this);
        // The display, and with it the next cast, waits until these are closed.
        seconds
            .SelectMany(_ => Rewards.ToObservable())
            .Select(_viewManager.GetView)
            .WhereNotNull()
            .Delay(TimeSpan.FromSeconds(3))
            .Subscribe(_viewManager.CloseView)
            .AddTo(this);
    }

    protected override void OnUpdate()
    {
        var state = _presenter.GetFishingState(_presenter.GetPumloId());
        // Both delays count from the change of state: if `Sea` begins at 10 s, the first tap comes
        // at 11 s and the next about a second later.
        if (state != _lastState)
        {
            _lastState = state;
            _stateSince = App.Time.Now;
            _nextTapAt = App.Time.Now + 1;
        }
        InputUtility.ForceTouchActionForDebug = state == FishermanState.Result && App.Time.Now >= _stateSince + 3;
        // `Ready` taps on every frame until the state changes; `Sea` alone waits for `_nextTapAt`.
        if (state != FishermanState.Ready && (state != FishermanState.Sea || App.Time.Now < _nextTapAt))
            return;
        _nextTapAt = App.Time.Now + 1;
        _presenter.TouchActionDown(_camera.ToScreen(Aim).AsVector2());
    }

    protected override void OnDisable() => InputUtility.ForceTouchActionForDebug = false;
}
