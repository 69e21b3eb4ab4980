namespace Tesmira.Features;

/// <summary>Three lanes, each for one banner at a time.</summary>
public sealed class GiftHighlightUiToolKitLayerView : Component
{
    private readonly HashSet<SceneObject> _taken = [];
    private readonly BehaviorSubject<Unit> _laneStatusChanged = new(Unit.Default);

    [Authored(Count = 3)]
    private readonly List<SceneObject> _lanes = [];

    [Authored]
    private readonly ObjectTemplate _giftHighlightTemplate;

    [Authored]
    private readonly Vector2 _usualPosition;

    [Authored]
    private readonly Vector2 _positionBelowFaces;

    [Inject]
    private readonly Container _container;

    public Observable<Unit> LaneStatusChanged => _laneStatusChanged;
    public bool IsEmptyLaneExists => _taken.Count < _lanes.Count;

    /// <summary>Where the lanes usually are, the back line of four people has its faces.</summary>
    public void MakeWayForBackLine(bool isThere) => Owner.Rect.Position = isThere ? _positionBelowFaces : _usualPosition;

    /// <summary>Banners go on playing while they are hidden.</summary>
    public void SetVisibility(bool isActive) => Owner.Require<CanvasGroup>().Alpha = isActive ? 1 : 0;

    /// <summary>Takes the first free lane at once; the icons come when they come.</summary>
    public async Task SlideInGiftHighlightAsync(GiftHighlight giftHighlight, CancellationToken cancellationToken)
    {
        var lane = _lanes.First(lane => !_taken.Contains(lane));
        _taken.Add(lane);
        try
        {
            var banner = _container.Instantiate(_giftHighlightTemplate, lane).Require<GiftHighlightItem>();
            _laneStatusChanged.OnNext(Unit.Default);
            await banner.PlayAnimationAsync(giftHighlight, cancellationToken);
        }
        finally
        {
            if (lane != null && !cancellationToken.IsCancellationRequested)
            {
                lane.DestroyChildren();
                _taken.Remove(lane);
                _laneStatusChanged.OnNext(Unit.Default);
            }
        }
    }
}
