namespace Tesmira.Worlds;

/// <summary>Handles the owner's touches in build mode: a tap turns a piece, a hold picks it up, and a drag moves it in steps of the grid.</summary>
public sealed class RoomFurnitureMoveController : Component
{
    /// <summary>
    /// A finger that stays this long has tapped; a click may be as short as a touchpad makes it. After <see cref="MoveSeconds"/> the piece is picked up,
    /// as a mouse drag does at once.
    /// </summary>
    private const float SelectSeconds = 0.03f;
    private const float MoveSeconds = 0.23f;

    /// <summary>A finger that went further than this share of the screen's width has not tapped the piece, but looks around.</summary>
    private const float TapReach = 0.05f;

    /// <summary>How high a piece that stands on the floor is lifted while it is moved.</summary>
    private const float CarryHeight = 0.2f;

    /// <summary>The fingers of a pinch don't leave at once, and the last one must not take hold of a piece.</summary>
    private const float MultiTouchSeconds = 0.2f;

    private readonly RayHit[] _hits = new RayHit[16];
    private readonly ReactiveProperty<bool> _isMoving = new();
    private readonly Subject<RoomFurniture> _onSelect = new();
    private readonly Subject<(RoomFurniture, bool)> _onEndInput = new();

    [Authored]
    private readonly Camera _worldCamera;

    [Authored]
    private readonly RoomGrids _roomGrids;

    [Authored]
    private readonly SceneObject _arrowObject;

    [Authored]
    private readonly RoomDropItemArea _dropItemArea;

    [Inject]
    private readonly RoomPlacedFurnitureEntity _placed;

    [Inject]
    private readonly AvatarGesture _avatarGesture;

    private double _selectedAt;
    private Vector2 _pressedAt;
    private Vector2 _pointedAt;
    private double _multiTouchedAt = double.NegativeInfinity;
    private bool _isPlaceablePosition;

    public enum HoldStatus
    {
        None,
        Select,
        Move,
    }

    public RoomFurniture? SelectedFurniture { get; private set; }
    public HoldStatus FurnitureHoldStatus { get; private set; }

    /// <summary>Where the finger has grabbed the selected piece, and the offset from there to the piece's position.</summary>
    public (Vector3 Point, Vector3 Offset) Grip { get; private set; }
    public RoomCameraMode CurrentRoomCameraMode { get; set; }

    /// <summary>Switching it off drops the piece that is held.</summary>
    public bool IsInputEnable
    {
        get;
        set
        {
            field = value;
            if (value)
                return;
            App.Ui.ScenePointer = PointerShape.Arrow;
            if (SelectedFurniture != null)
                Release(isTap: false);
        }
    }

    public ReadOnlyReactiveProperty<bool> OnMovingFurniture => _isMoving;
    public Observable<RoomFurniture> OnSelect => _onSelect;

    /// <summary>Emits when a piece was released. It doesn't stay if it was dropped on the drop area, or if no position is free.</summary>
    public Observable<(RoomFurniture Furniture, bool Stays)> OnEndInput => _onEndInput;

    /// <summary>Moves the piece to the nearest free position, if there is one.</summary>
    public bool SearchAndSetEmptyPosition(RoomFurniture furniture)
    {
        if (RoomUtility.SearchEmptyPosition(furniture, _placed) is not { } position)
            return false;
        furniture.MoveTo(position);
        return true;
    }

    /// <summary>The running touch has brought this piece, and goes on moving it.</summary>
    public void TakeHold(RoomFurniture furniture)
    {
        if (!IsInputEnable || SelectedFurniture != null)
            return;
        Select(furniture, furniture.CurrentRoomItemPoint.Position);
        PickUp(furniture);
    }

    protected override void OnStart() =>
        _dropItemArea
            .IsInDropDownArea.Skip(1)
            .Where(_ => SelectedFurniture != null)
            .Subscribe(isInside => Resize(SelectedFurniture!, isInside ? 0.7f : 1, isInside ? 0.15f : 0.1f))
            .AddTo(this);

    protected override void OnDisable() => App.Ui.ScenePointer = PointerShape.Arrow;

    protected override void OnUpdate()
    {
        if (!IsInputEnable)
            return;
        var touches = App.Input.Touches;
        var now = App.Time.UnscaledNow;
        if (touches.Count > 1)
            _multiTouchedAt = now;
        if (now - _multiTouchedAt < MultiTouchSeconds)
            return;
        if (SelectedFurniture == null)
        {
            if (touches is [{ Phase: TouchPhase.Began, TakenByUi: false } first])
                TrySelect(first.Position);
            else if (_isMoving.Value)
                EndHold();
            else if (App.Input.HoverPosition != _pointedAt)
                ShowPointerAt(App.Input.HoverPosition);
        }
        else if (touches is not [{ Phase: not (TouchPhase.Ended or TouchPhase.Cancelled) } touch])
        {
            FollowToEnd(SelectedFurniture, touches);
            var isLongEnough = touches is [{ IsMouse: true }] || now - _selectedAt >= SelectSeconds;
            Release(isTap: FurnitureHoldStatus != HoldStatus.Move && isLongEnough && HasStayed(touches));
        }
        else if (FurnitureHoldStatus == HoldStatus.Move)
            Drag(SelectedFurniture, _worldCamera.RayThrough(touch.Position));
        else if (now - _selectedAt >= MoveSeconds || (touch.IsMouse && !HasStayed(touches)))
            PickUp(SelectedFurniture);
        else if (now - _selectedAt >= SelectSeconds)
            FurnitureHoldStatus = HoldStatus.Select;
    }

    private void ShowPointerAt(Vector2 screenPoint)
    {
        _pointedAt = screenPoint;
        App.Ui.ScenePointer = FindAt(screenPoint) is null ? PointerShape.Arrow : PointerShape.Move;
    }

    /// <summary>Neither a pinch nor a swipe that began on the piece is a tap.</summary>
    private bool HasStayed(IReadOnlyList<Touch> touches) =>
        _multiTouchedAt < _selectedAt && touches.All(touch => Vector2.Distance(touch.Position, _pressedAt) < TapReach * App.Screen.ColumnWidth);

    private static void Resize(RoomFurniture furniture, float scale, float seconds)
    {
        furniture.Owner.KillTweens();
        furniture.Owner.ScaleTo(new(scale), seconds);
    }

    private static void Raise(RoomFurniture furniture, float height)
    {
        furniture.KillTweens();
        Tween.To(() => furniture.Lift, lift => furniture.Lift = lift, height, 0.12f).With(Ease.OutQuad).BoundTo(furniture);
    }

    /// <summary>Of the pieces under the finger, the one that is hit highest: the lamp, not its table.</summary>
    private (RoomFurniture Piece, Vector3 Point)? FindAt(Vector2 screenPoint)
    {
        (RoomFurniture Piece, Vector3 Point)? found = null;
        var ray = _worldCamera.RayThrough(screenPoint);
        foreach (var hit in _hits.AsSpan(0, App.Physics.CastAll(ray, _hits, float.MaxValue, RoomSettings.FurnitureLayers)))
            if (
                hit.Collider.Owner.GetAbove<RoomFurniture>() is { } piece
                && piece.Surface == CurrentRoomCameraMode
                && (found is not { } highest || hit.Point.Y > highest.Point.Y)
            )
                found = (piece, hit.Point);
        return found;
    }

    private void TrySelect(Vector2 screenPoint)
    {
        if (FindAt(screenPoint) is not var (piece, point))
            return;
        _pressedAt = screenPoint;
        Select(piece, point);
    }

    private void Select(RoomFurniture piece, Vector3 point)
    {
        SelectedFurniture = piece;
        Grip = (point, piece.CurrentRoomItemPoint.Position - point);
        _selectedAt = App.Time.UnscaledNow;
        _isPlaceablePosition = true;
        _onSelect.OnNext(piece);
    }

    /// <summary>The piece lands where the mouse button is released, also when a slow frame holds much of the way, or all of it.</summary>
    private void FollowToEnd(RoomFurniture furniture, IReadOnlyList<Touch> touches)
    {
        if (touches is not [{ Phase: TouchPhase.Ended } touch])
            return;
        if (FurnitureHoldStatus != HoldStatus.Move && touch.IsMouse && !HasStayed(touches))
            PickUp(furniture);
        if (FurnitureHoldStatus == HoldStatus.Move)
            Drag(furniture, _worldCamera.RayThrough(touch.Position));
    }

    private void PickUp(RoomFurniture furniture)
    {
        FurnitureHoldStatus = HoldStatus.Move;
        _dropItemArea.Owner.Active = true;
        _isMoving.Value = true;
        _roomGrids.Show(furniture, isFree: true);
        if (furniture.Surface == RoomCameraMode.Floor)
            Raise(furniture, CarryHeight);
    }

    /// <summary>The point by which the piece was grabbed stays under the finger.</summary>
    private void Drag(RoomFurniture furniture, Ray ray)
    {
        var surface = furniture.Surface;
        if (RoomUtility.Intersect(ray, Grip.Point, surface) is not { } touchedPoint)
            return;
        var (threshold, grid) =
            furniture.ParentFurniture != null ? (RoomSettings.MoveThresholdPutOn, RoomSettings.GridSizePutOn)
            : surface is RoomCameraMode.Floor or RoomCameraMode.FrontWall ? (RoomSettings.MoveThresholdXZ, RoomSettings.GridSize)
            : (RoomSettings.MoveThresholdOther, RoomSettings.GridSize);
        var current = furniture.CurrentRoomItemPoint.GetPointAsVector2();
        var wantedPosition = RoomUtility.ConvertEffectivePosition(
            touchedPoint + Grip.Offset,
            RoomUtility.GetPlaceLocationPatternByBuildMode(surface)
        );
        var target = RoomUtility.ClampTargetPosition(
            RoomUtility.GetClosestItemPosition(current, wantedPosition, threshold, grid),
            surface,
            furniture.GetItemScale()
        );
        if (Vector2.DistanceSquared(target, current) < 0.01f)
            return;
        _isPlaceablePosition = _placed.MoveTo(furniture, target);
        _roomGrids.Show(furniture, _isPlaceablePosition);
    }

    private void Release(bool isTap)
    {
        var furniture = SelectedFurniture!;
        var stays = !_dropItemArea.IsInDropDownArea.CurrentValue && (_isPlaceablePosition || SearchAndSetEmptyPosition(furniture));
        // A short hold is a tap as well, which would hide the interface.
        _avatarGesture.RequestToggleCancel.OnNext(default);
        EndHold();
        Resize(furniture, 1, 0.2f);
        Raise(furniture, 0);
        if (isTap && furniture.PlacementType == PlacementType.FurnitureFloor)
            RotateCenter(furniture);
        _onEndInput.OnNext((furniture, stays));
    }

    private void EndHold()
    {
        SelectedFurniture = null;
        FurnitureHoldStatus = HoldStatus.None;
        _isMoving.Value = false;
        _roomGrids.Owner.Active = false;
        _dropItemArea.Owner.Active = false;
    }

    private void RotateCenter(RoomFurniture furniture)
    {
        furniture.Turn();
        furniture.Owner.KillTweens();
        furniture.Owner.ScaleTo(new(1.05f), 0.2f).With(Ease.InQuad).Then(() => furniture.Owner.ScaleTo(Vector3.One, 0.1f));
        var model = furniture.Model;
        var reach = furniture.CurrentRoomItemPoint.Scale.Z * RoomSettings.GridSize;
        _arrowObject.KillTweens();
        _arrowObject.Active = true;
        _arrowObject.Position = model.Position + model.Forward * reach;
        _arrowObject.Rotation = model.Rotation;
        _arrowObject.MoveTo(model.Position + model.Forward * reach * 1.2f, 0.5f).Then(() => _arrowObject.Active = false);
    }
}
