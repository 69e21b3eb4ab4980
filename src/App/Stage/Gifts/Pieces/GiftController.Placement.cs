namespace Tesmira.Features;

/// <summary>Where a gift may appear, on the stage.</summary>
public sealed class GiftSpawnPosition
{
    [Authored]
    public Vector3 Position { get; set; }

    [Authored]
    public Vector3 Rotation { get; set; }
}

// Where a gift appears.
public sealed partial class GiftController
{
    [Authored]
    private readonly List<GiftSpawnPosition> _spawnPositions = [];

    /// <summary>Whether the position is random. If not, the positions take turns.</summary>
    [Authored]
    private readonly bool _spawnPositionsIsRandom = true;

    /// <summary>In a room the camera is farther away, so what is to fill the picture is larger there. Around people who walk in a world it is, too.</summary>
    [Authored]
    private readonly float _sizeInRoom = 1;

    /// <summary>How far its pieces are moved there.</summary>
    [Authored]
    private readonly Vector3 _shiftInRoom;

    [Inject]
    private readonly MainCameraService _mainCameraService;

    /// <summary>At this distance from the camera a card is readable. It is as large in the picture at others, up to <see cref="MaxCardScale"/>.</summary>
    private const float ReadableDistance = 1.6f;
    private const float MaxCardScale = 2.2f;

    /// <summary>With its frame and its badge.</summary>
    private static readonly Vector2 CardSize = new(0.46f, 0.2f);

    /// <summary>The width of the frame around a question, as a part of the height.</summary>
    private const float TextFrame = 0.2f;

    /// <summary>How far from the head towards the camera it is.</summary>
    private const float CardBeforeHead = 0.5f;
    private const float ChinBelowHead = 0.05f;

    /// <summary>In a world, what falls on a head slides off it forwards. Else it would vanish behind whoever sits on a sofa.</summary>
    private const float BeforeNeck = 0.06f;

    /// <summary>Of what stands on the stage's table. What has been on another stage is there at once.</summary>
    private const float HeightOnTable = 1.02f;

    private const float SecondsToVanish = 0.4f;

    /// <summary>Some hang for a day, and would hide the film in a cinema as long. On the stage and on a room's wall they are whole again.</summary>
    private const float SecondsBehindOwner = 20;

    /// <summary>In metres. What hangs nearer to the camera is hidden.</summary>
    private const float RoomAroundCamera = 0.8f;

    private Renderer[]? _hangingParts;

    /// <summary>Where the camera and the gift were when its parts were last hidden or shown.</summary>
    private (Vector3 Eye, Matrix4x4 Gift) _lastView;
    private Quaternion _virtualAvatarStageRotation = Quaternion.Identity;
    private float? _stopYPosition;
    private int _nowCount = -1;
    private bool _isEnlarged;

    public int SpawnPositionStatus { get; private set; } = -1;

    /// <summary>Whether it appears around the owner, wherever they are. All others are worn, fall on the owner, or find their place themselves.</summary>
    public bool StaysWithOwner => StandsAroundOwner || HangsBehindOwner;

    /// <summary>Whether it asks the owner something.</summary>
    public bool IsToBeRead => Status.Gift.MobileType == MobileGiftType.CardGroup;

    /// <summary>Boxes in render pixels around what is written on it, such as a question with the frame of its card.</summary>
    public IEnumerable<Rect> TextsOnScreen =>
        from board in Owner.GetAllBelow<Canvas>()
        let camera = FacesOnScreen.CameraOf(board.Owner)
        where camera != null && camera.IsInPicture(camera.ToScreen(board.Owner.Position))
        let text = board.Owner.Rect.OnScreen()
        let frame = IsToBeRead ? text.Height * TextFrame : 0
        select new Rect(text.X - frame, text.Y - frame, text.Width + 2 * frame, text.Height + 2 * frame);

    private bool FallsOnHead => Status.Gift.FallsOnHead;

    private bool FacesCamera =>
        Status.Gift.MobileType is MobileGiftType.FrontFall or MobileGiftType.LikeBackFall or MobileGiftType.CardGroup or MobileGiftType.TowardCamera;

    private bool StandsAroundOwner => FacesCamera || _ownCloud != null;

    private bool IsInBackground =>
        Status.Gift.MobileType is MobileGiftType.BackGroupKakejiku or MobileGiftType.BackGroupKabegami or MobileGiftType.BackGroupStand;

    /// <summary>What hangs, since stands look for their own place.</summary>
    public bool HangsBehindOwner => IsInBackground && Status.Gift.MobileType != MobileGiftType.BackGroupStand;

    public bool IsInRoom { get; private set; }

    /// <summary>A room is a world, too.</summary>
    public bool IsInWorld => _manager!.IsRigidbodyStopYPositionAvailable;

    public Observable<Unit> OwnerRests => _manager!.OwnerRests;

    /// <summary>Turns a direction as seen from the camera into one of the stage, which faces the camera.</summary>
    public Vector3 ToStage(Vector3 vector) => Vector3.Transform(InverseAvatarStageVector(vector), _virtualAvatarStageRotation);

    /// <summary>For viewers who have joined later. For the owner, every gift is new.</summary>
    private float AgeOnArrival => SyncData.LifeTime > 0 ? LifeTime - SyncData.LifeTime : 0;

    public static Vector3 InverseAvatarStageVector(Vector3 vector) => new(-vector.X, vector.Y, -vector.Z);

    /// <summary>Puts a stand on the ground of a world instead of its slot. Viewers get this position with the stream.</summary>
    public void StandAt(Vector3 position)
    {
        Owner.LocalPosition = position;
        _maxVerticalVelocity = 0;
    }

    /// <summary>Puts a stand or a scroll on its slot of the booth or of the room, and gives all others their size there.</summary>
    public void UpdateTransform(bool isRoomMode)
    {
        IsInRoom = isRoomMode;
        Vector3? slot = Status.Gift.MobileType switch
        {
            MobileGiftType.BackGroupKakejiku => GiftGroupKakejikuUtil.GetPosition(TakeSlot(GiftGroupKakejikuUtil.Max), isRoomMode),
            MobileGiftType.BackGroupStand => GiftGroupStandUtil.GetEndPosition(
                TakeSlot(GiftGroupStandUtil.Max(isRoomMode, Status.Gift.MobileMaxExists)),
                isRoomMode
            ),
            _ => null,
        };
        Resize(IsInWorld, slot?.X ?? 0);
        if (slot is not { } place)
            return;
        Owner.LocalPosition = place;
        if (Status.Gift.MobileType == MobileGiftType.BackGroupStand)
            _stopYPosition = place.Y;
        SnapToNextPose();
    }

    /// <param name="x">Of its slot. Larger scrolls hang further apart, or the names of two would lie over each other.</param>
    private void Resize(bool isEnlarged, float x)
    {
        if (isEnlarged == _isEnlarged)
            return;
        _isEnlarged = isEnlarged;
        Owner.LocalScale *= isEnlarged ? _sizeInRoom : 1 / _sizeInRoom;
        var shift = _shiftInRoom + (_sizeInRoom - 1) * x * Vector3.UnitX;
        foreach (var piece in Owner.Children)
            piece.LocalPosition += (isEnlarged ? 1 : -1) * shift / _sizeInRoom;
    }

    private int TakeSlot(int slots)
    {
        SpawnPositionStatus = IsViewer ? SyncData[GiftAttribute.SpawnPosition] : (_nowCount - 1) % Math.Max(slots, 1);
        return SpawnPositionStatus;
    }

    private bool SetupPosition(bool isWorldMode, bool isRoomMode)
    {
        var code = Status.Gift.MobileType;
        if (Status.IsEquipGift)
            return SetupEquipPosition(code);
        if (_spawnPositions.Count == 0)
            _spawnPositions.Add(new() { Position = new(0, 2, 0.2f) });
        if (isWorldMode && StandsAroundOwner)
            SetupVirtualAvatarStage();
        if (isWorldMode && HangsBehindOwner)
            ShowBehindOwner(isRoomMode);
        SetupCommonPosition();
        UpdateTransform(isRoomMode);
        if (IsToBeRead)
            HoldBeforeChest();
        // The stage's slots are all in the picture, wherever the owner makes room for guests. Large gifts would stick out of it beside them.
        if (FallsOnHead || (_ownCloud != null && isWorldMode))
            _manager!.BesideOwner.Take(Owner, Keep.World);
        if (isWorldMode && _ownCloud != null)
            PutOnCloud(_ownCloud);
        if (code == MobileGiftType.BackGroupStand)
        {
            // A stand comes down to its slot at a steady speed, without physics.
            Owner.LocalPosition += Vector3.UnitY * GiftGroupStandUtil.SpawnYOffset;
            Owner.Get<RigidBody>()?.DestroyNow();
        }
        if (Status.HasMoved && RestsOnTable && !isWorldMode)
            Owner.LocalPosition = Owner.LocalPosition with { Y = HeightOnTable };
        if (!FallsOnHead)
            return true;
        if (FindBone("Head") is not { } head)
            return false;
        // In a world the avatar may stand higher than the stage, or ride on a cloud.
        var ground = isWorldMode ? Target!.Owner.Position.Y - AvatarStage.Position.Y : 0;
        var beforeNeck = isWorldMode ? BeforeNeck * Target!.Owner.Forward : Vector3.Zero;
        Owner.Position = (head.Position + beforeNeck) with { Y = Owner.Position.Y + ground };
        return true;
    }

    /// <summary>
    /// Who looks elsewhere than at a room's front wall would miss what hangs there, so it is shown behind the owner first. Other worlds have no wall for it.
    /// Who joins later sees it there no longer than those who were there. A rainbow is large, and would be cut off on the wall: it stays behind the owner.
    /// </summary>
    private void ShowBehindOwner(bool hasWall)
    {
        if (hasWall && Status.Gift.MobileType == MobileGiftType.BackGroupKabegami)
        {
            _manager!.BehindOwner.Take(Owner, Keep.Local);
            return;
        }
        var age = AgeOnArrival;
        if (hasWall && age >= SecondsBehindOwner)
            return;
        _manager!.BehindOwner.Take(Owner, Keep.Local);
        if (age >= SecondsBehindOwner)
            Owner.LocalScale = Vector3.Zero;
        else
            Observable.Timer(TimeSpan.FromSeconds(SecondsBehindOwner - age)).Subscribe(_ => LeaveOwner(hasWall)).AddTo(this);
    }

    private void LeaveOwner(bool hasWall)
    {
        var size = Owner.LocalScale;
        var vanishing = Owner.ScaleTo(Vector3.Zero, SecondsToVanish);
        if (hasWall)
            vanishing.Then(() =>
            {
                Owner.SetParent(AvatarStage, Keep.Local);
                Owner.ScaleTo(size, SecondsToVanish);
            });
    }

    private bool SetupEquipPosition(string code)
    {
        _maxVerticalVelocity = 0;
        if (Target == null || Target.Owner.FindDeep(code, includeInactive: true) is not { } locator)
            return false;
        GiftCollisionHelper.Attach(Owner, locator);
        return true;
    }

    private void SetupCommonPosition()
    {
        var slot = !IsViewer && _spawnPositionsIsRandom ? App.Random.Range(0, _spawnPositions.Count) : TakeSlot(_spawnPositions.Count);
        SpawnPositionStatus = slot >= 0 && slot < _spawnPositions.Count ? slot : 0;
        Owner.LocalPosition = _spawnPositions[SpawnPositionStatus].Position;
        Owner.LocalAngles = _spawnPositions[SpawnPositionStatus].Rotation;
    }

    /// <summary>In a world the slots stand around the avatar and face the camera.</summary>
    private void SetupVirtualAvatarStage()
    {
        if (Target == null || _mainCameraService.GetMainCamera() is not { } camera)
            return;
        var center = (FindBone("Spine1") ?? Target.Owner).Position with { Y = Target.Owner.Position.Y };
        var from = AvatarStage.Forward;
        var to = camera.Owner.Position - center;
        var turn = Quaternion.CreateFromAxisAngle(Vector3.UnitY, MathF.Atan2(to.X, to.Z) - MathF.Atan2(from.X, from.Z));
        _virtualAvatarStageRotation = turn;
        var origin = Vector3.Transform(center, AvatarStage.WorldToLocal);
        foreach (var slot in _spawnPositions)
        {
            slot.Position = origin + Vector3.Transform(slot.Position, turn);
            slot.Rotation = (turn * Rotations.FromAngles(slot.Rotation)).ToAngles();
        }
    }

    /// <summary>
    /// Whoever is on air may tilt their view, and in a world every device has its own camera. Each holds the card before the chest of whom it asks:
    /// large enough to be read, below the chin as seen from there, and within what panels leave of the picture. It stays where it is while they are lost
    /// from a world.
    /// </summary>
    private void HoldBeforeChest()
    {
        if (_manager!.IsHostOnTheWay || FindBone("Head") is not { } head || _mainCameraService.GetMainCamera() is not { } camera)
            return;
        var eye = camera.Owner.Position;
        var toEye = (eye - head.Position) with { Y = 0 };
        var distance = toEye.Length();
        if (distance <= CardBeforeHead)
            return;
        var position = head.Position + toEye * (CardBeforeHead / distance);
        var scale = Math.Min(Vector3.Distance(eye, position) / ReadableDistance, MaxCardScale);
        var chin = head.Position.Y - ChinBelowHead;
        position.Y = eye.Y + (chin - eye.Y) * (1 - CardBeforeHead / distance) - scale * CardSize.Y / 2;
        var halfWidth = Vector3.Cross(Vector3.UnitY, toEye / distance) * (scale * CardSize.X / 2);
        var middle = camera.ToScreen(position).X;
        var half = camera.ToScreen(position + halfWidth).X - middle;
        var free = StageArea.BesidePanel ?? new Rect(0, 0, camera.PixelSize.X, camera.PixelSize.Y);
        var margin = Math.Min(Math.Abs(half), free.Width / 2);
        // By half its width at most: if the owner is out of the picture, the card is, too.
        position += halfWidth * Math.Clamp((Math.Clamp(middle, free.X + margin, free.Max.X - margin) - middle) / half, -1, 1);
        Owner.Position = position;
        Owner.Rotation = Quaternion.CreateFromAxisAngle(Vector3.UnitY, MathF.Atan2(toEye.X, toEye.Z));
        Owner.LocalScale = new Vector3(scale);
    }

    /// <summary>Whoever turns the view in a room may get with the camera into what hangs there, which would fill the picture.</summary>
    private void HideAroundCamera()
    {
        if (_mainCameraService.GetMainCamera() is not { } camera)
            return;
        var eye = camera.Owner.Position;
        var view = (eye, Owner.LocalToWorld);
        if (view == _lastView)
            return;
        _lastView = view;
        var isAtEdge = Owner.Parent != AvatarStage && _manager!.BehindOwner.IsAtEdge;
        var around = new Bounds(eye - new Vector3(RoomAroundCamera), eye + new Vector3(RoomAroundCamera));
        _hangingParts ??= [.. Owner.GetAllBelow<Renderer>()];
        foreach (var part in _hangingParts)
            part.Enabled = isAtEdge || !part.Bounds.Touches(around);
    }

    private SceneObject? FindBone(string name) => Target == null ? null : Target.CharacterView.GetTransform(name);
}
