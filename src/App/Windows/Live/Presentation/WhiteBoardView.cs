namespace Tesmira.Features;

/// <summary>
/// A board that grows with its text. It stays where its owner has put it, and slips aside only when something that has to stay free comes to rest behind it.
/// </summary>
public abstract class WhiteBoardView : Component
{
    protected const float LongLine = 500;
    protected const float ShortLine = 250;

    /// <summary>More would reach out of the window, with the button that closes the board.</summary>
    private const int MaxLines = 10;

    private static readonly Vector2 Padding = new(20, 16);

    /// <summary>Between a board with long lines and the window's edges, as beside comments.</summary>
    private const float LineMargin = 16;

    /// <summary>Its letters are as large as those of comments, which nobody should have to read smaller.</summary>
    private const float LeastScale = 0.8f;

    /// <summary>The camera, hats and buttons follow those who come or go, and the window's new size, within this time.</summary>
    private const float SettleSeconds = 3;

    /// <summary>Tried in turn until it covers nothing that has to stay free.</summary>
    private static readonly Shape[] WideShapes = [new(LongLine, 1), new(ShortLine, 1), new(ShortLine, LeastScale), new(LongLine, LeastScale)];

    /// <summary>Several people fill a narrow window. Above or below their heads, a flat board has most room.</summary>
    private static readonly Shape[] NarrowShapes = [new(LongLine, LeastScale)];

    /// <summary>What has to stay free has come to rest if it was there at two looks.</summary>
    private static readonly TimeSpan LookInterval = TimeSpan.FromSeconds(0.5);

    /// <summary>As a part of the window's height. A face that has moved less since the last look only breathes.</summary>
    private const float MaxSway = 0.012f;

    /// <summary>As a part of the window's height. In a narrow window it often stands close above a hat, which may sway a little behind its edge.</summary>
    private const float MaxGraze = 0.006f;

    /// <summary>What had to stay free at the last look. Null if everything may have moved since.</summary>
    private List<Rect>? _seen;

    /// <summary>What it had to cover nevertheless. Null until it has found its place.</summary>
    private List<Rect>? _covered;

    /// <summary>How many people were shown at the last look.</summary>
    private int _people;

    private double _changedAt;

    private Shape _shape = WideShapes[0];
    private string _text = "";

    [Authored]
    public InputField InputField { get; private set; }

    /// <summary>Where its owner has put it, for them and for the viewers. In this window it may have slipped aside.</summary>
    public Vector2 WantedPosition { get; protected set; }

    /// <summary>Whether a game is on, whose cards stay free. After it, the board goes back to its place.</summary>
    public bool IsOverGame
    {
        protected get;
        set
        {
            if (field != value)
                PutBack();
            field = value;
        }
    }

    /// <summary>Kept free around the board.</summary>
    protected abstract float Margin { get; }

    /// <summary>Whether nothing has changed lately that makes it look for a new place.</summary>
    protected bool IsSettled => App.Time.Now - _changedAt > SettleSeconds;

    protected bool HasPlace => _covered != null;

    /// <summary>What the board has beside its text.</summary>
    protected virtual float HandleWidth => 0;

    /// <summary>Whether it makes way for something, with all that stands over the stage or alone.</summary>
    protected bool IsHidden => IsInvisible(Owner) || IsInvisible(Owner.Parent!);

    protected static bool IsWindowNarrow => App.Screen.Width < App.Screen.Height;

    private static Shape[] Shapes => IsWindowNarrow ? NarrowShapes : WideShapes;

    private PointerAim Aim => field ??= new PointerAim(Owner);

    protected override void OnCreate()
    {
        InputField.Filter = LimitLines;
        WantedPosition = Owner.Rect.Position;
        PutBack();
    }

    protected override void OnStart()
    {
        Owner.Parent!.Rect.Changed.Subscribe(_ => PutBack()).AddTo(this);
        Observable.Interval(LookInterval).Where(_ => Owner.ActiveInScene && !IsHidden).Subscribe(_ => GiveWay()).AddTo(this);
    }

    /// <summary>What has to stay free: bare faces, the stick and, in a game, its cards.</summary>
    protected virtual List<Rect> FindKept() =>
        [
            .. FacesOnScreen.FindBare(),
            .. App.Scene.GetAll<Joystick>().Select(static stick => stick.Owner.Rect.OnScreen()),
            .. IsOverGame ? GameSigns.Find() : [],
        ];

    /// <summary>Those that lie behind the board, also of a world. For viewers, the live's title is one of them.</summary>
    protected IEnumerable<Rect> FindButtons() =>
        from button in App.Scene.GetAll<Button>()
        where button.Owner.UiLayerOf() <= UiLayer.Controls && button.Owner.GetAbove<ScrollView>() == null && !button.Owner.IsBelow(Owner)
        select button.Owner.Rect.OnScreen();

    /// <summary>Makes the board as large as the text needs it.</summary>
    protected void FitTo(string text)
    {
        _text = text;
        FitToText();
        Owner.Rect.Position = KeepInView(Owner.Rect.Position);
        // A shorter text may have room in its usual shape.
        if (_shape != Shapes[0])
            LookAgain();
    }

    /// <summary>The longest line that fits into the window.</summary>
    protected float LimitLine(float width) =>
        MathF.Min(width, (Owner.Parent!.Rect.Area.Width - 2 * LineMargin) / Owner.LocalScale.X - HandleWidth - Padding.X);

    protected void SetTextSize(Vector2 text)
    {
        var size = text + Padding;
        InputField.Owner.Rect.SizeDelta = size;
        Owner.Rect.SizeDelta = size with { X = size.X + HandleWidth };
    }

    protected virtual void PutBack()
    {
        TakeShape(Shapes[0]);
        Owner.Rect.Position = KeepInView(WantedPosition);
        LookAgain();
    }

    /// <summary>It looks for a place once everything around it has come to rest.</summary>
    private void LookAgain()
    {
        _seen = null;
        _covered = null;
        _changedAt = App.Time.Now;
    }

    /// <summary>Its owner may have put it over a button or a text, but it doesn't slip onto one.</summary>
    protected virtual void Place(List<Rect> kept)
    {
        foreach (var shape in Shapes)
        {
            TakeShape(shape);
            PlaceInThisShape(kept);
            _covered = kept.FindAll(Covers);
            if (_covered.Count == 0)
                return;
        }
    }

    /// <summary>The nearest position at which the whole board is inside the window.</summary>
    protected Vector2 KeepInView(Vector2 position)
    {
        var farthest = Vector2.Max(
            Vector2.Zero,
            (Owner.Parent!.Rect.Area.Size - Owner.Rect.SizeDelta * Owner.LocalScale.X) / 2 - new Vector2(Margin)
        );
        return Vector2.Clamp(position, -farthest, farthest);
    }

    /// <summary>Moves it to the nearest place beside buttons, texts, faces and these things. Clothes and furniture may lie behind it.</summary>
    protected void MakeRoom(IEnumerable<SeenThing> things) =>
        SeenThings.MakeRoom(Owner, Owner.Rect.Position, [.. SeenThings.FindAround(Owner, withBodies: false), .. things], Margin);

    /// <summary>Beyond the last line, a line break becomes a space.</summary>
    private static char LimitLines(string around, int position, char character) =>
        character == '\n' && around.AsSpan().Count('\n') >= MaxLines - 1 ? ' ' : character;

    private void TakeShape(Shape shape)
    {
        _shape = shape;
        Owner.LocalScale = new Vector3(shape.Scale);
        FitToText();
    }

    private void FitToText()
    {
        var width = LimitLine(_shape.LineWidth);
        var lines = InputField.Label.LayoutOf(_text, width).Size;
        SetTextSize(new Vector2(MathF.Min(MathF.Ceiling(lines.X) + 2, width), lines.Y));
    }

    private void PlaceInThisShape(List<Rect> kept)
    {
        Owner.Rect.Position = KeepInView(WantedPosition);
        // Its owner's window is wider, and had nothing there.
        var hasNoSuchPlace = Owner.Rect.Position != WantedPosition;
        if (hasNoSuchPlace || kept.Exists(Covers))
            MakeRoom(kept.Select(static one => new SeenThing(one, SeenThings.Face)));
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
        LookAgain();
    }

    protected bool Covers(Rect one) => one.Overlaps(Owner.Rect.OnScreen(), -MaxGraze * App.Screen.Height);

    private static bool IsAmong(Rect one, List<Rect> others) =>
        others.Exists(other => Vector2.Distance(one.Min, other.Min) < MaxSway * App.Screen.Height);

    private static bool IsInvisible(SceneObject element) => element.Get<CanvasGroup>() is { Alpha: 0 };

    /// <param name="LineWidth">Of the longest line, in its own units.</param>
    private readonly record struct Shape(float LineWidth, float Scale);
}
