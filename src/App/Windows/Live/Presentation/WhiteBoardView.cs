namespace Tesmira.Features;

/// <summary>
/// A board that grows with its text and stays where it is. Docked, it hangs at the top of the window, between the title and the buttons or right below the
/// title, and <see cref="WhiteBoardCamera"/> shows people below it.
/// </summary>
public abstract class WhiteBoardView : Component
{
    private const float LongLine = 500;

    /// <summary>More would reach out of the window, with the button that closes the board.</summary>
    private const int MaxLines = 10;

    /// <summary>In a narrow window its letters are as large as those of comments, which nobody should have to read smaller.</summary>
    private const float NarrowScale = 0.8f;

    /// <summary>Between a board with long lines and the window's edges, as beside comments.</summary>
    private const float LineMargin = 16;

    /// <summary>With less room between the title and the buttons, it hangs below the title.</summary>
    private const float MinDock = 320;

    /// <summary>As a part of the window's height. What begins above this line belongs to the title and the buttons beside it.</summary>
    private const float EndOfTitle = 0.75f;

    /// <summary>A control of this part of the window's height is no button, but the stage or what closes a menu.</summary>
    private const float MaxButton = 0.5f;

    /// <summary>Seconds after which it has come two thirds of the way to another place.</summary>
    private const float GlideTimeConstant = 0.12f;

    private static readonly Vector2 Padding = new(20, 16);

    /// <summary>What is behind the board at two looks hasn't only passed by.</summary>
    private static readonly TimeSpan LookInterval = TimeSpan.FromSeconds(0.5);

    /// <summary>All that one sees of the board.</summary>
    [Authored]
    private readonly SceneObject _sheet;

    private bool _isInTheWay;

    /// <summary>On its way to the board's position. Null where it is shown there at once.</summary>
    private Vector2? _sheetPosition;

    /// <summary>The free part of the window when the board was docked. It keeps its place while banners and buttons come and go beside it.</summary>
    private Rect _dock;

    [Authored]
    public InputField InputField { get; private set; }

    /// <summary>Whether it hangs at the top of the window, because its owner has put it nowhere else or other things are there.</summary>
    public bool IsDocked { get; protected set; }

    /// <summary>Whether it doesn't make way for anything at the moment, with all that stands over the stage or alone.</summary>
    public bool IsShown => Owner.ActiveInScene && !IsInvisible(Owner) && !IsInvisible(Owner.Parent!);

    /// <summary>Those that the user sees, in render pixels.</summary>
    public static IEnumerable<Rect> FindShown() =>
        App.Scene.GetAll<WhiteBoardView>().Where(static board => board.IsShown).Select(static board => board.Owner.Rect.OnScreen());

    /// <summary>Kept free around the board.</summary>
    protected abstract float Margin { get; }

    /// <summary>What the board has beside its text.</summary>
    protected virtual float HandleWidth => 0;

    /// <summary>What it shows, or how it invites to write.</summary>
    protected abstract string ShownText { get; }

    protected override void OnCreate() => InputField.Filter = LimitLines;

    protected override void OnStart()
    {
        Owner.Parent!.Rect.Changed.DebouncedByFrame().Subscribe(_ => PlaceAgain()).AddTo(this);
        Observable.Interval(LookInterval).Where(_ => Owner.ActiveInScene).Subscribe(_ => Look()).AddTo(this);
    }

    protected override void OnLate()
    {
        var position = Owner.Rect.Position;
        _sheetPosition = Vector2.Lerp(position, _sheetPosition ?? position, MathF.Exp(-App.Time.Delta / GlideTimeConstant));
        _sheet.Rect.Position = (_sheetPosition.Value - position) / Owner.LocalScale.X;
    }

    protected override void OnDisable() => ShowAtOnce();

    /// <summary>Call it when the board moves under a finger or with its text, and needn't glide.</summary>
    protected void ShowAtOnce() => _sheetPosition = null;

    /// <summary>Finds the board's place again: the window has another size now, or something has come there.</summary>
    protected virtual void PlaceAgain()
    {
        if (IsDocked)
            Dock();
        else
            Arrange();
    }

    /// <summary>Whether the board covers something for which it has to move.</summary>
    protected virtual bool IsInTheWay() => IsDocked && FindAtTop().Any(Covers);

    /// <summary>Moves the board if it covers something at two looks. While it makes way itself, nothing is in its way.</summary>
    protected virtual void Look()
    {
        var wasInTheWay = _isInTheWay;
        _isInTheWay = IsShown && IsInTheWay();
        if (wasInTheWay && _isInTheWay)
            PlaceAgain();
    }

    protected void Dock()
    {
        IsDocked = true;
        _dock = FindDock();
        Arrange();
    }

    /// <summary>Where a board of the present size belongs that isn't docked.</summary>
    protected abstract Vector2 FindPlace();

    /// <summary>Makes the board as large as its text needs it, and puts it where it belongs.</summary>
    protected void Arrange()
    {
        var scale = App.Screen.Width < App.Screen.Height ? NarrowScale : 1;
        var window = Owner.Parent!.Rect.Area;
        var dock = IsDocked ? _dock : window;
        var room = dock.Width - 2 * (IsDocked ? Margin : LineMargin);
        var width = MathF.Min(LongLine, room / scale - HandleWidth - Padding.X);
        var lines = InputField.Label.LayoutOf(ShownText, width).Size;
        var size = new Vector2(MathF.Min(MathF.Ceiling(lines.X) + 2, width), lines.Y) + Padding;
        InputField.Owner.Rect.SizeDelta = size;
        Owner.Rect.SizeDelta = size with { X = size.X + HandleWidth };
        Owner.LocalScale = new Vector3(scale);
        Owner.Rect.Position = KeepInside(IsDocked ? new Vector2(-window.Width, window.Height) : FindPlace(), dock);
    }

    /// <summary>The nearest position at which the whole board is inside the window.</summary>
    protected Vector2 KeepInView(Vector2 position) => KeepInside(position, Owner.Parent!.Rect.Area);

    /// <summary>Those that lie behind the board, also of a world, and fields to write in. For viewers, the live's title is one of them.</summary>
    protected IEnumerable<Rect> FindButtons() =>
        from control in App.Scene.GetAll<Button>().Concat<Control>(App.Scene.GetAll<InputField>())
        where control.Owner.UiLayerOf() <= UiLayer.Controls && control.Owner.GetAbove<ScrollView>() == null && !control.Owner.IsBelow(Owner)
        let area = control.Owner.Rect.OnScreen()
        where area.Height < MaxButton * App.Screen.Height
        select area;

    /// <summary>Where the next comment comes. The board may lie over older ones, rather than over people.</summary>
    protected static IEnumerable<Rect> FindComments() =>
        App.Scene.GetAll<ChatUiToolKitLayerView>().Select(static chat => chat.PlaceOfNext).OfType<Rect>();

    /// <summary>What a docked board leaves free at the top of the window.</summary>
    protected virtual IEnumerable<Rect> FindAtTop() => FindButtons();

    protected bool Covers(Rect one) => one.Overlaps(Owner.Rect.OnScreen());

    /// <summary>The free part of the window below or beside the title.</summary>
    private Rect FindDock()
    {
        var window = Owner.Parent!.Rect;
        var area = window.Area;
        // In line with the title.
        var inset = LineMargin - Margin;
        var left = area.X + inset;
        var right = area.Max.X;
        var bottom = area.Max.Y;
        foreach (var thing in FindAtTop().Where(static thing => thing.Y > EndOfTitle * App.Screen.Height))
        {
            if (thing.Center.X > App.Screen.Width / 2f)
            {
                right = Math.Min(right, window.FromScreen(thing.Min).X);
                continue;
            }
            left = Math.Max(left, window.FromScreen(thing.Max).X);
            bottom = Math.Min(bottom, window.FromScreen(thing.Min).Y);
        }
        return right - left > MinDock
            ? new Rect(left, area.Y, right - left, area.Height - inset)
            : new Rect(area.X + inset, area.Y, right - area.X - inset, bottom - area.Y);
    }

    private Vector2 KeepInside(Vector2 position, Rect area)
    {
        var half = Owner.Rect.SizeDelta * Owner.LocalScale.X / 2 + new Vector2(Margin);
        var middle = Owner.Parent!.Rect.Area.Center;
        var lowest = area.Min + half - middle;
        return Vector2.Clamp(position, lowest, Vector2.Max(lowest, area.Max - half - middle));
    }

    private static bool IsInvisible(SceneObject element) => element.Get<CanvasGroup>() is { Alpha: 0 };

    /// <summary>Beyond the last line, a line break becomes a space.</summary>
    private static char LimitLines(string around, int position, char character) =>
        character == '\n' && around.AsSpan().Count('\n') >= MaxLines - 1 ? ' ' : character;
}
