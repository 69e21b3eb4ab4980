namespace Tesmira.Features;

/// <summary>Three lanes, each for one banner at a time.</summary>
public sealed class GiftHighlightUiToolKitLayerView : Component
{
    private const float LaneDistance = 40;
    private const float GapToPanel = 8;
    private const float GapToFace = 8;

    private readonly HashSet<SceneObject> _taken = [];
    private readonly ReactiveProperty<Unit> _laneStatusChanged = new(Unit.Default, equalityComparer: null);

    [Authored(Count = 3)]
    private readonly List<SceneObject> _lanes = [];

    [Authored]
    private readonly ObjectTemplate _giftHighlightTemplate;

    [Authored]
    private readonly Vector2 _usualPosition;

    /// <summary>Over the title and the chips: in a room, people begin right below them.</summary>
    [Authored]
    private readonly Vector2 _positionAbovePeople;

    /// <summary>In a wide window, where the comments and the display of a game take the side.</summary>
    [Authored]
    private readonly Vector2 _positionBesideTitle;

    /// <summary>Where faces end, as a part of the window's height: in a higher window, people stand lower.</summary>
    [Authored]
    private readonly float _endOfFaces;

    [Authored]
    private readonly Vector2 _positionBelowWorldComments;

    [Inject]
    private readonly Container _container;

    private bool _isBelowFaces;
    private bool _isOverPanel;
    private bool _isInRoom;
    private bool _isOverGame = true;
    private ChatUIType _comments = ChatUIType.BottomMode;

    public Observable<Unit> LaneStatusChanged => _laneStatusChanged;

    /// <summary>Whether a banner lies where the live's title is.</summary>
    public bool IsOverTitle => _isOverPanel ? _taken.Contains(_lanes[1]) : IsAbovePeople && _taken.Contains(_lanes[0]);

    /// <summary>The same for the chips below the title.</summary>
    public bool IsOverInfoChips => _isOverPanel ? _taken.Contains(_lanes[2]) : IsAbovePeople && _taken.Contains(ChipsLane);

    /// <summary>Where a single banner comes, also while there is none. In render pixels.</summary>
    public Rect UsualLaneOnScreen => UsualLane.Rect.OnScreen();

    /// <summary>In the closet, only one has room between the buttons and the face. The others wait; the comments tell of them at once.</summary>
    public bool IsEmptyLaneExists => _taken.Count < (IsInCloset ? 1 : _lanes.Count);

    private bool HasRoomBesideScene => ChatPlace.HasRoomBesideScene(Owner.Parent!.Rect.Area);
    private SceneObject ChipsLane => _lanes[1];
    private bool IsInCloset => _comments == ChatUIType.DressingMode && !HasRoomBesideScene;
    private bool IsAbovePeople => _isInRoom && !IsInCloset && !HasRoomBesideScene;

    /// <summary>A single banner leaves the title readable.</summary>
    private SceneObject UsualLane => IsAbovePeople ? ChipsLane : _lanes[0];

    /// <summary>Moves the lanes down when their usual position is taken: by the faces of the back line, or by the theme of a party game.</summary>
    public void KeepBelowFaces(bool isOn)
    {
        // Placed again, a banner that is being read would follow every nod.
        if (isOn == _isBelowFaces)
            return;
        _isBelowFaces = isOn;
        Place();
    }

    /// <summary>Moves the lanes below the comments, which take their usual position in worlds and games.</summary>
    public void MoveBelowComments(ChatUIType comments, bool isInRoom, bool isOverGame)
    {
        _comments = comments;
        _isInRoom = isInRoom;
        _isOverGame = isOverGame;
        Place();
    }

    /// <summary>Takes the first free lane at once, without waiting for the icons.</summary>
    public async Task SlideInGiftHighlightAsync(GiftHighlight giftHighlight, CancellationToken cancellationToken)
    {
        // Meanwhile, people may have come, or have changed their height.
        if (_taken.Count == 0)
            Place();
        var lane = _taken.Contains(UsualLane) ? _lanes.First(lane => !_taken.Contains(lane)) : UsualLane;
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

    protected override void OnStart() =>
        Observable
            .Merge(Owner.Parent!.Rect.Changed.AsUnitObservable(), App.Frame.Watch(static () => StageArea.Panel).AsUnitObservable())
            .Subscribe(_ => Place())
            .AddTo(this);

    private void Place()
    {
        // They lie behind what a game shows, and in front of the window's title and the whiteboard.
        Owner.Require<Canvas>().Layer = _isOverGame ? UiLayer.Game : UiLayer.Window;
        Owner.Rect.Position =
            IsInCloset ? _positionAbovePeople - new Vector2(0, LaneDistance)
            : IsAbovePeople ? _positionAbovePeople
            : HasRoomBesideScene ? _positionBesideTitle
            : _comments == ChatUIType.WorldMode ? _positionBelowWorldComments
            : _isBelowFaces ? _usualPosition with { Y = -MathF.Round(FindEndOfFaces()) }
            : _usualPosition;
        LiftOverPanel();
    }

    /// <summary>From the window's top. The face of somebody short, beside somebody tall, ends lower than usual.</summary>
    private float FindEndOfFaces()
    {
        var window = Owner.Parent!.Rect;
        var usual = _endOfFaces * window.Area.Height;
        var size = _lanes[0].Rect.SizeDelta;
        var banner = new Rect(window.Area.X + _usualPosition.X, window.Area.Max.Y - usual - size.Y, size.X, size.Y);
        return FacesOnScreen
            .FindBare()
            .Select(window.BoxFromScreen)
            .Where(face => face.Overlaps(banner, GapToFace))
            .Select(face => window.Area.Max.Y - face.Y + GapToFace)
            .DefaultIfEmpty(usual)
            .Max();
    }

    /// <summary>
    /// Above a panel, such as that of the settings, people stand higher. The first banner then lies right above it, and others that come at the same time
    /// lie over the title: between them are the faces.
    /// </summary>
    private void LiftOverPanel()
    {
        var lanes = Owner.Rect;
        var window = Owner.Parent!.Rect;
        var panel = StageArea.Panel;
        var end = window.FromScreen(panel.Max).Y + GapToPanel - window.Area.Max.Y;
        _isOverPanel =
            !_isOverGame
            && _comments is ChatUIType.BottomMode or ChatUIType.WorldMode
            && !HasRoomBesideScene
            && StageArea.BesidePanel is not null
            && panel.X < lanes.OnScreen().Max.X;
        if (_isOverPanel)
            lanes.Position = lanes.Position with { Y = end + _lanes[0].Rect.SizeDelta.Y };
        var overTitle = _positionAbovePeople.Y - lanes.Position.Y;
        for (var i = 0; i < _lanes.Count; i++)
            _lanes[i].Rect.Position = new Vector2(0, (_isOverPanel && i > 0 ? overTitle + LaneDistance : 0) - LaneDistance * i);
    }
}
