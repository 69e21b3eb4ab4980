namespace Tesmira.Features;

/// <summary>
/// A board that grows with its text. The owner writes on it and drags it by its handle; viewers only read. It stays where its owner has put it, and slips
/// aside only when a face or a game's card comes to rest behind it. In a viewer's window it also leaves hair, hats, comments and the stick free.
/// </summary>
public sealed class LiveWhiteBoardView : Component
{
    private const float MaxTextWidth = 250;

    /// <summary>Two lines. A longer text is written smaller, so that it leaves more of the people free.</summary>
    private const float MaxTextHeight = 53;
    private const float HandleWidth = 33;
    private static readonly Vector2 Padding = new(20, 16);

    /// <summary>What it may not cover has come to rest if it was there at two looks.</summary>
    private static readonly TimeSpan LookInterval = TimeSpan.FromSeconds(0.5);

    /// <summary>As a part of the window's height. A face that has moved less since the last look only breathes.</summary>
    private const float MaxSway = 0.012f;

    /// <summary>As a part of the window's height. In a narrow window it often stands close above a hat, which may sway a little behind its edge.</summary>
    private const float MaxGraze = 0.006f;

    /// <summary>What one misses of a covered body. Less than the edge of a hat: in a narrow window, the board often has to lie over clothes.</summary>
    private const float Body = 0.25f;

    /// <summary>In a viewer's narrow window, which several people fill, it is as large as comments.</summary>
    private const float NarrowScale = 0.75f;

    private const float PointedAtAlpha = 0.15f;
    private const float FadeTime = 0.2f;

    [Authored]
    private readonly TextGraphic _placeholder;

    [Authored]
    private readonly SceneObject _handle;

    private bool _isReceiver;

    /// <summary>Whether its owner has dragged it, also when the program ran before.</summary>
    private bool _isPlaced;

    /// <summary>What it may not cover, at the last look. Null if everything may have moved since.</summary>
    private List<Rect>? _seen;

    /// <summary>What it had to cover nevertheless. Null until it has looked for a free place.</summary>
    private List<Rect>? _covered;

    /// <summary>How many people were shown at the last look.</summary>
    private int _people;

    [Authored]
    public InputField InputField { get; private set; }

    [Authored]
    public Button CloseButton { get; private set; }

    public bool MessageAvailable => InputField.Text != "";

    public LiveWhiteBoardMessage Message => new(WantedPosition, InputField.Text);

    /// <summary>Where its owner has put it, for them and for the viewers. In this window it may have slipped aside.</summary>
    public Vector2 WantedPosition { get; private set; }

    /// <summary>Whether a game is on, whose cards stay free. After it, the board goes back to its place.</summary>
    public bool IsOverGame
    {
        private get;
        set
        {
            if (field != value)
                PutBack();
            field = value;
        }
    }

    /// <summary>Kept free around the board. The owner's close button stands this far out of its corner.</summary>
    private float Margin => _isReceiver ? 4 : 10;

    private PointerAim Aim => field ??= new PointerAim(Owner);

    /// <summary>Returns whether the board is shown now. It takes the focus when it opens, or keys would still steer the avatar behind it.</summary>
    public bool ToggleWhiteBoard()
    {
        Owner.Active = !Owner.Active;
        Resize();
        if (!Owner.Active)
            return false;
        App.Frame.Post(InputField.GoOn);
        if (!_isPlaced && !MessageAvailable)
            FindFirstPlaceAsync().Forget();
        return true;
    }

    /// <summary>Shows the board that the owner had when the program last ran.</summary>
    public void SetMessageSender(LiveWhiteBoardMessage message)
    {
        _isPlaced = true;
        InputField.SetWithoutNotice(message.Mes);
        WantedPosition = message.Pos;
        Resize();
        PutBack();
    }

    public void SetMessageReceiver(LiveWhiteBoardMessage message)
    {
        if (!_isReceiver)
            BecomeReceiver();
        var isNew = !Owner.Active;
        Owner.Active = message.Mes != "";
        InputField.SetWithoutNotice(message.Mes);
        Resize();
        // Its owner has a handle at the left of the text.
        var position = message.Pos + new Vector2(HandleWidth / 2, 0);
        if (!isNew && position == WantedPosition)
            return;
        WantedPosition = position;
        PutBack();
        if (isNew)
            Place(FindKept());
    }

    public void HideMessage() => Owner.Active = false;

    /// <summary>Makes the board as large as its text needs it.</summary>
    public void Resize()
    {
        // Photos and movies show what viewers see, who don't see an empty board.
        InputField.Owner.SetLayerRecursively(MessageAvailable ? LayerValue.ContentUILayer : LayerValue.UILayer);
        var text = MessageAvailable ? InputField.Text : _placeholder.Text;
        var width = MathF.Min(MathF.Ceiling(InputField.Label.LayoutOf(text).Size.X) + 2, MaxTextWidth);
        var lines = InputField.Label.LayoutOf(text, width, MaxTextHeight).Size;
        SetTextSize(new Vector2(MathF.Min(MathF.Ceiling(lines.X) + 2, width), lines.Y));
        Owner.Rect.Position = KeepInView(Owner.Rect.Position);
    }

    protected override void OnCreate() => WantedPosition = Owner.Rect.Position;

    protected override void OnStart()
    {
        Owner.Parent!.Rect.Changed.Subscribe(_ => PutBack()).AddTo(this);
        Owner.On(PointerAction.Drag).Subscribe(_ => Owner.Rect.Position = WantedPosition = KeepInView(Owner.Rect.Position)).AddTo(this);
        Owner.On(PointerAction.EndDrag).Subscribe(_ => Drop()).AddTo(this);
        Observable.Interval(LookInterval).Where(_ => Owner.ActiveInScene && !IsHidden()).Subscribe(_ => GiveWay()).AddTo(this);
    }

    /// <summary>Where it slips to when it is let go is where its owner wants it.</summary>
    private void Drop()
    {
        _isPlaced = true;
        Place(FindKept());
        WantedPosition = Owner.Rect.Position;
    }

    /// <summary>Near its place in the template, where two lines cover least. The menu that opens the board has to close first.</summary>
    private async Task FindFirstPlaceAsync()
    {
        await App.Frame.Until(() => !IsHidden(), Lifetime);
        SetTextSize(new Vector2(MaxTextWidth, MaxTextHeight));
        SeenThings.MakeRoom(Owner, WantedPosition, [.. SeenThings.FindAround(Owner), .. FindBodies(1)]);
        WantedPosition = Owner.Rect.Position;
        Resize();
    }

    private void PutBack()
    {
        Owner.LocalScale = new Vector3(_isReceiver && App.Screen.Width < App.Screen.Height ? NarrowScale : 1);
        Owner.Rect.Position = KeepInView(WantedPosition);
        _seen = null;
        _covered = null;
    }

    /// <summary>Slips aside for what has come to rest behind it. Never under a finger.</summary>
    private void GiveWay()
    {
        LookWhoIsHere();
        var before = _seen;
        _seen = FindKept();
        if (Aim.Look() || before == null)
            return;
        var resting = _seen.FindAll(one => IsAmong(one, before));
        if (_covered == null || resting.Exists(one => Covers(one) && !IsAmong(one, _covered)))
            Place(resting);
    }

    /// <summary>Who comes or goes changes the whole picture. Once that rests, its owner's place may be free again.</summary>
    private void LookWhoIsHere()
    {
        var people = FacesOnScreen.FindAvatars().Count();
        if (people == _people)
            return;
        _people = people;
        _seen = null;
        _covered = null;
    }

    /// <summary>Its owner may have put it over a button or a text, but it doesn't slip onto one.</summary>
    private void Place(List<Rect> kept)
    {
        Owner.Rect.Position = KeepInView(WantedPosition);
        // Its owner's window is wider, and had nothing there.
        var hasNoSuchPlace = Owner.Rect.Position != WantedPosition;
        if (hasNoSuchPlace || kept.Exists(Covers))
            SeenThings.MakeRoom(
                Owner,
                Owner.Rect.Position,
                [.. SeenThings.FindAround(Owner), .. kept.Select(static one => new SeenThing(one, SeenThings.Face)), .. FindBodies(Body)],
                Margin
            );
        _covered = kept.FindAll(Covers);
    }

    /// <summary>
    /// Bare faces and, in a game, its cards. Owners may put it over hair and hats, and over their own comments. Viewers can't move it, and their window may
    /// lack the free space in which it stands for its owner.
    /// </summary>
    private List<Rect> FindKept() =>
        [
            .. FacesOnScreen.FindBare(),
            .. IsOverGame ? GameSigns.Find() : [],
            .. _isReceiver ? FacesOnScreen.Find(withHats: true) : [],
            .. _isReceiver ? App.Scene.GetAll<ChatUiToolKitLayerView>().Select(static chat => chat.CommentsOnScreen).OfType<Rect>() : [],
            .. _isReceiver ? App.Scene.GetAll<Joystick>().Select(static stick => stick.Owner.Rect.OnScreen()) : [],
        ];

    private static IEnumerable<SeenThing> FindBodies(float weight) =>
        FacesOnScreen.FindBodies(onStageToo: true).Select(body => new SeenThing(body, weight));

    private bool IsHidden() => Owner.Parent!.Get<CanvasGroup>() is { Alpha: 0 };

    /// <summary>A viewer's chat belongs to the host, whose controls lie over the window.</summary>
    private void BecomeReceiver()
    {
        _isReceiver = true;
        _handle.Active = false;
        CloseButton.Owner.Active = false;
        var group = Owner.Require<CanvasGroup>();
        group.TakesTouches = false;
        // Viewers can't move it, but see what they point at behind it.
        App.Frame.Watch(() => Owner.Rect.OnScreen().Contains(App.Input.HoverPosition))
            .Subscribe(isPointedAt => group.FadeTo(isPointedAt ? PointedAtAlpha : 1, FadeTime))
            .AddTo(this);
        var canvas = InputField.Owner.Require<Canvas>();
        canvas.Layer = UiLayer.Controls;
        canvas.Order = 1;
    }

    private void SetTextSize(Vector2 text)
    {
        var size = text + Padding;
        InputField.Owner.Rect.SizeDelta = size;
        Owner.Rect.SizeDelta = size with { X = size.X + (_isReceiver ? 0 : HandleWidth) };
    }

    /// <summary>The nearest position at which the board, with its close button, is inside the window.</summary>
    private Vector2 KeepInView(Vector2 position)
    {
        var farthest = Vector2.Max(
            Vector2.Zero,
            (Owner.Parent!.Rect.Area.Size - Owner.Rect.SizeDelta * Owner.LocalScale.X) / 2 - new Vector2(Margin)
        );
        return Vector2.Clamp(position, -farthest, farthest);
    }

    private bool Covers(Rect one) => one.Overlaps(Owner.Rect.OnScreen(), _isReceiver ? -MaxGraze * App.Screen.Height : 0);

    private static bool IsAmong(Rect one, List<Rect> others) =>
        others.Exists(other => Vector2.Distance(one.Min, other.Min) < MaxSway * App.Screen.Height);
}
