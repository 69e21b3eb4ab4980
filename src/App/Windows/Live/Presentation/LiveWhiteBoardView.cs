namespace Tesmira.Features;

/// <summary>A board that grows with its text. The owner writes on it and drags it by its handle; viewers only read.</summary>
public sealed class LiveWhiteBoardView : Component
{
    private const float MaxTextWidth = 250;

    /// <summary>A longer text is written smaller, so that it leaves more of the people free.</summary>
    private const float UsualTextHeight = 110;

    /// <summary>Two small lines. In a narrow window they still fit above the heads, where a larger board would lie across the bodies.</summary>
    private const float SmallTextHeight = 36;
    private const float HandleWidth = 33;
    private static readonly Vector2 Padding = new(20, 16);

    private static readonly TimeSpan CheckInterval = TimeSpan.FromSeconds(0.5);

    /// <summary>In units of the interface. A face that has moved less since the last look only breathes.</summary>
    private const float MaxSway = 8;

    /// <summary>The owner's hand rests when no new position has come for so long.</summary>
    private const float RestSeconds = 0.5f;

    /// <summary>In units of the interface. A pointer that moves this near to the board is on its way to it.</summary>
    private const float PointerReach = 60;

    [Authored]
    private readonly TextGraphic _placeholder;

    [Authored]
    private readonly SceneObject _handle;

    private bool _isReceiver;

    /// <summary>Where it opens.</summary>
    private Vector2 _firstPosition;

    /// <summary>What was there to press and to read when nothing was last open over it. Null before the first look.</summary>
    private (List<Rect> Controls, List<Rect> Comments)? _overlay;

    /// <summary>Whether it had no other place.</summary>
    private bool _mayCoverComments;

    /// <summary>What a game showed at the last look.</summary>
    private List<Rect> _gameSigns = [];

    /// <summary>What it covered where it was before. Once that has closed, it goes back.</summary>
    private List<Rect> _madeWayFor = [];

    /// <summary>Where faces were in the picture at the last look.</summary>
    private List<Rect> _faces = [];

    /// <summary>Whether somebody or the view has moved since the board was last compared with the faces.</summary>
    private bool _facesHaveMoved;
    private Vector2 _pointer;

    /// <summary>When a viewer's board last followed its owner's hand. Null once it has looked for a free place since.</summary>
    private double? _followedAt;
    private float _maxTextHeight;

    [Authored]
    public InputField InputField { get; private set; }

    [Authored]
    public Button CloseButton { get; private set; }

    public bool IsDragging => Owner.Require<DraggableUiObject>().Dragging;
    public bool MessageAvailable => InputField.Text != "";

    /// <summary>With the place at which its owner sees it, and so do the viewers.</summary>
    public LiveWhiteBoardMessage Message => new(Owner.Rect.Position, InputField.Text);

    /// <summary>Where the owner has put it. For viewers, where it stands in the owner's window, perhaps one of another width.</summary>
    public Vector2 WantedPosition { get; private set; }

    /// <summary>Whether a game is on, whose texts and pictures stay free. A world's don't count: they follow what they point at.</summary>
    public bool IsOverGame
    {
        private get;
        set
        {
            field = value;
            // What it made way for during the game may be gone, also a face that has long been at rest.
            _facesHaveMoved = true;
        }
    }

    /// <summary>
    /// Whether its owner has dragged it, also when the program ran before. For viewers, whether it has room where it stands in the owner's window.
    /// </summary>
    private bool IsPlacedByOwner => _isReceiver ? KeepInView(WantedPosition) == WantedPosition : WantedPosition != _firstPosition;

    /// <summary>Kept free around the board. The owner's close button stands this far out of its corner.</summary>
    private float Margin => _isReceiver ? 4 : 10;

    private bool IsWhereOwnerWants => IsPlacedByOwner && Owner.Rect.Position == KeepInView(WantedPosition);

    /// <summary>Returns whether the board is shown now. It takes the focus when it opens, or keys would still steer the avatar behind it.</summary>
    public bool ToggleWhiteBoard()
    {
        Owner.Active = !Owner.Active;
        Place();
        if (Owner.Active)
            App.Frame.Post(InputField.GoOn);
        return Owner.Active;
    }

    public void SetMessageSender(LiveWhiteBoardMessage message)
    {
        InputField.SetWithoutNotice(message.Mes);
        WantedPosition = message.Pos;
        Place();
    }

    public void SetMessageReceiver(LiveWhiteBoardMessage message)
    {
        if (!_isReceiver)
            ShowOverChat();
        _isReceiver = true;
        // Its owner has a handle at the left of the text.
        var position = message.Pos + new Vector2(HandleWidth / 2, 0);
        if (Owner.Active && message.Mes != "" && message.Mes == InputField.Text)
        {
            Follow(position);
            return;
        }
        Owner.Active = message.Mes != "";
        _handle.Active = false;
        CloseButton.Owner.Active = false;
        Owner.Require<CanvasGroup>().TakesTouches = false;
        SetMessageSender(message with { Pos = position });
    }

    public void HideMessage() => Owner.Active = false;

    /// <summary>
    /// Viewers see it where it stands in the owner's window, perhaps smaller. If it has no room there, it looks for a place of its own, like the owner's.
    /// Where there is no room to cover nothing, it is written smaller. If that isn't enough, it covers bodies, then comments, and faces only if it would
    /// else hide controls or a game.
    /// </summary>
    public void Place() => Place(FindGameSigns());

    private void Place(List<Rect> gameSigns)
    {
        // Photos and movies show what viewers see, who don't see an empty board.
        InputField.Owner.SetLayerRecursively(MessageAvailable ? LayerValue.ContentUILayer : LayerValue.UILayer);
        var faces = FindFaces();
        var (controls, comments) = FindOverlay();
        List<Rect> signs = [.. controls, .. gameSigns];
        List<Rect> scene = _isReceiver ? [.. faces, .. gameSigns, .. comments] : [.. FindFaces(withHats: false), .. gameSigns];
        List<Rect> kept = _isReceiver ? [.. scene, .. controls] : scene;
        _mayCoverComments = false;
        if (TryOwnersPlace(UsualTextHeight, kept))
            return;
        // Where only a small text has room, its owner's window is as narrow as this one, and they have put it over the same controls.
        if (_isReceiver && TryOwnersPlace(SmallTextHeight, IsPlacedByOwner ? kept : scene))
            return;
        Resize(UsualTextHeight);
        var position = KeepInView(WantedPosition);
        // What stands beside people in the owner's window may lie across them in a narrower one.
        var bodies = IsPlacedByOwner && !_isReceiver ? [] : ToBoardUnits(FacesOnScreen.FindBodies(onStageToo: true));
        List<Rect> all = [.. faces, .. signs, .. comments, .. bodies];
        var besideComments = FindFree(all, position);
        if (besideComments is null)
        {
            Resize(SmallTextHeight);
            position = KeepInView(WantedPosition);
            besideComments = FindFree(all, position) ?? FindFree([.. faces, .. signs, .. comments], position);
        }
        _mayCoverComments = besideComments is null;
        Owner.Rect.Position = besideComments ?? FindFree([.. faces, .. signs], position) ?? FindFree(signs, position) ?? position;
    }

    protected override void OnCreate()
    {
        _firstPosition = Owner.Rect.Position;
        WantedPosition = _firstPosition;
    }

    protected override void OnStart()
    {
        Owner.Parent!.Rect.Changed.Subscribe(_ => Place()).AddTo(this);
        Owner.On(PointerAction.Drag).Subscribe(_ => Owner.Rect.Position = WantedPosition = KeepInView(Owner.Rect.Position)).AddTo(this);
        Owner.On(PointerAction.EndDrag).Subscribe(_ => Place()).AddTo(this);
        Observable
            .Interval(CheckInterval)
            .Where(_ => Owner.ActiveInScene && Owner.Parent!.Get<CanvasGroup>() is not { Alpha: 0 })
            .Subscribe(_ => GiveWay())
            .AddTo(this);
    }

    /// <summary>Only a board that rests looks for a free place. Else it would jump while it is dragged across people.</summary>
    private void Follow(Vector2 position)
    {
        if (position == WantedPosition)
        {
            // It is repeated every few seconds, and what was in the way may be gone. In a game that comes again.
            if (!IsOverGame && (!IsWhereOwnerWants || _maxTextHeight < UsualTextHeight))
                _followedAt ??= App.Time.Now;
            return;
        }
        WantedPosition = position;
        Owner.Rect.Position = KeepInView(position);
        _followedAt = App.Time.Now;
    }

    /// <summary>Its owner may put it over anything but faces and what a game shows. Where that covers more for a viewer, theirs looks for another place.</summary>
    private bool TryOwnersPlace(float maxTextHeight, List<Rect> scene)
    {
        Resize(maxTextHeight);
        Owner.Rect.Position = KeepInView(WantedPosition);
        return IsPlacedByOwner && !scene.Exists(one => Covers(one, Owner.Rect.Position));
    }

    /// <summary>Moves only for what lasts: a face that has come to rest behind it, a comment, a button or a game's sign. Never under a finger.</summary>
    private void GiveWay()
    {
        var faces = FindFaces();
        var areAtRest = faces.Count == _faces.Count && faces.Zip(_faces).All(static face => IsNear(face.First, face.Second));
        _faces = faces;
        _facesHaveMoved |= !areAtRest;
        // What wasn't there at the last look may be passing by, like the number that rises after a tap.
        var gameSigns = FindGameSigns();
        var lastingSigns = gameSigns.FindAll(one => IsAmong(one, _gameSigns));
        _gameSigns = gameSigns;
        if (IsAimedAt() || App.Time.Now - _followedAt < RestSeconds)
            return;
        var hasSettled = _facesHaveMoved && areAtRest;
        // While a game goes on, what it shows comes and goes: the board would hop.
        var mayReturn = hasSettled && IsPlacedByOwner && !IsWhereOwnerWants && !IsOverGame;
        var (controls, comments) = FindOverlay();
        var isOwnersChoice = !_isReceiver && IsWhereOwnerWants;
        List<Rect> shown = [.. lastingSigns, .. IsWhereOwnerWants ? [] : controls, .. isOwnersChoice || _mayCoverComments ? [] : comments];
        var covered = shown.FindAll(one => Covers(one, Owner.Rect.Position));
        var hasClosed = !IsOverGame && _madeWayFor.Count > 0 && !_madeWayFor.Exists(one => IsAmong(one, [.. gameSigns, .. controls, .. comments]));
        // Faces count at once only in games: elsewhere they move for a while, as when a sheet opens.
        var kept = isOwnersChoice ? FindFaces(withHats: false) : faces;
        var isOverFace = (hasSettled || lastingSigns.Count > 0) && kept.Exists(one => Covers(one, Owner.Rect.Position));
        if (covered.Count > 0 || hasClosed)
            _madeWayFor = covered;
        if (_followedAt is not null || mayReturn || hasClosed || covered.Count > 0 || isOverFace)
            Place(lastingSigns);
        _followedAt = null;
        if (hasSettled)
            _facesHaveMoved = false;
    }

    private bool IsAimedAt()
    {
        var pointer = App.Input.HoverPosition;
        var hasMoved = pointer != _pointer;
        _pointer = pointer;
        var offset = Vector2.Abs(Owner.Rect.FromScreen(pointer) - Owner.Rect.Area.Center);
        var reach = Owner.Rect.SizeDelta / 2 + new Vector2(PointerReach);
        return App.Input.Touches.Count > 0 || (hasMoved && offset.X < reach.X && offset.Y < reach.Y);
    }

    /// <summary>A viewer's chat belongs to the host, whose controls lie over the window.</summary>
    private void ShowOverChat()
    {
        var canvas = InputField.Owner.Require<Canvas>();
        canvas.Layer = UiLayer.Controls;
        canvas.Order = 1;
    }

    private void Resize(float maxTextHeight)
    {
        _maxTextHeight = maxTextHeight;
        var text = MessageAvailable ? InputField.Text : _placeholder.Text;
        var width = MathF.Min(MathF.Ceiling(InputField.Label.LayoutOf(text).Size.X) + 2, MaxTextWidth);
        var lines = InputField.Label.LayoutOf(text, width, maxTextHeight).Size;
        var size = new Vector2(MathF.Min(MathF.Ceiling(lines.X) + 2, width), lines.Y) + Padding;
        InputField.Owner.Rect.SizeDelta = size;
        Owner.Rect.SizeDelta = size with { X = size.X + (_isReceiver ? 0 : HandleWidth) };
    }

    /// <summary>The nearest position at which the board, with its close button, is inside the window.</summary>
    private Vector2 KeepInView(Vector2 position)
    {
        var farthest = Vector2.Max(Vector2.Zero, (Owner.Parent!.Rect.Area.Size - Owner.Rect.SizeDelta) / 2 - new Vector2(Margin));
        return Vector2.Clamp(position, -farthest, farthest);
    }

    private Vector2? FindFree(List<Rect> taken, Vector2 position)
    {
        var window = Owner.Parent!.Rect.Area.Size - new Vector2(2 * Margin);
        return position + FreePlace.FindShift(BoxAt(position), taken, Box(Vector2.Zero, window), Margin);
    }

    private bool Covers(Rect one, Vector2 position) => FreePlace.Overlap(one, BoxAt(position));

    private Rect BoxAt(Vector2 position) => Box(position, Owner.Rect.SizeDelta);

    private static Rect Box(Vector2 center, Vector2 size) => new(center.X - size.X / 2, center.Y - size.Y / 2, size.X, size.Y);

    private static bool IsNear(Rect one, Rect other) => Vector2.Distance(one.Min, other.Min) < MaxSway;

    private static bool IsAmong(Rect one, List<Rect> others) => others.Exists(other => IsNear(one, other));

    /// <param name="withHats">
    /// Also with what is written on gifts, such as names on stands above the heads. In a world that moves with the view, and a scroll only says who is
    /// on stage.
    /// </param>
    private List<Rect> FindFaces(bool withHats = true)
    {
        if (!withHats)
            return ToBoardUnits(FacesOnScreen.Find());
        var gifts = App.Scene.Get<GiftManager>()?.GetAllGiftControllers() ?? [];
        var texts = gifts.Where(static gift => !gift.IsInWorld && !gift.HangsBehindOwner).SelectMany(static gift => gift.TextsOnScreen);
        return ToBoardUnits(FacesOnScreen.Find(withHats: true).Concat(texts));
    }

    /// <summary>
    /// The controls that a finger could reach if the board weren't there, and the comments. What is opened over them for a while doesn't count, nor does
    /// what stands in a world: it moves with the view, and beside the camera it would seem to fill the window.
    /// </summary>
    private (List<Rect> Controls, List<Rect> Comments) FindOverlay()
    {
        var group = Owner.Require<CanvasGroup>();
        var takesTouches = group.TakesTouches;
        group.TakesTouches = false;
        var controls = ((IEnumerable<Component>)[.. App.Scene.GetAll<Control>(), .. App.Scene.GetAll<Joystick>()])
            .Select(static control => control.Owner)
            .Where(static control => control.UiLayerOf() != null && control.GetAbove<Canvas>() is not { Place: CanvasPlace.World })
            .ToList();
        var isCovered = controls.Exists(static control => IsOpenOver(control) && control.IsInReach());
        if (_overlay == null || !isCovered)
        {
            // The first text may come while a viewer chooses a gift: then it is the buttons behind the sheet that count.
            var free = controls.Where(control => isCovered ? !IsOpenOver(control) && control.TakesTouches() : control.IsInReach());
            var comments = App.Scene.GetAll<ChatUiToolKitLayerView>().Select(static chat => chat.CommentsOnScreen).OfType<Rect>();
            _overlay = (ToBoardUnits(free.Select(static control => control.Rect.OnScreen())), ToBoardUnits(comments));
        }
        group.TakesTouches = takesTouches;
        return _overlay.Value;
    }

    /// <summary>A photo shows the board, so the dial that counts down to it may not push the board before the owner.</summary>
    private static bool IsOpenOver(SceneObject control) =>
        control.UiLayerOf() is UiLayer.Panel or UiLayer.Dialog or UiLayer.Host || control.GetAbove<SelfTimer>() != null;

    private List<Rect> FindGameSigns() => IsOverGame ? ToBoardUnits(GameSigns.Find()) : [];

    private List<Rect> ToBoardUnits(IEnumerable<Rect> onScreen) => [.. onScreen.Select(ToBoardUnits)];

    private Rect ToBoardUnits(Rect onScreen)
    {
        var window = Owner.Parent!.Rect;
        var corner = window.FromScreen(onScreen.Min) - window.Area.Center;
        var size = window.FromScreen(onScreen.Max) - window.Area.Center - corner;
        return new Rect(corner.X, corner.Y, size.X, size.Y);
    }
}
