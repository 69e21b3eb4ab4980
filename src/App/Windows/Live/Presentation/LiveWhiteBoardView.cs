namespace Tesmira.Features;

/// <summary>A board that grows with its text. The owner writes on it and drags it by its handle; viewers only read.</summary>
public sealed class LiveWhiteBoardView : Component
{
    private const float MaxTextWidth = 250;

    /// <summary>A longer text is written smaller, so that it leaves more of the people free.</summary>
    private const float UsualTextHeight = 110;
    private const float HandleWidth = 33;

    /// <summary>How far the close button stands out of the board's corner. Viewers, who have none, see this as a margin.</summary>
    private const float CloseButtonOverhang = 10;
    private static readonly Vector2 Padding = new(20, 16);

    private const float GapToPeople = 8;

    private static readonly TimeSpan CheckInterval = TimeSpan.FromSeconds(1);

    [Authored]
    private readonly TextGraphic _placeholder;

    [Authored]
    private readonly SceneObject _handle;

    private bool _isReceiver;

    private Vector2 _usualPosition;

    /// <summary>Where the owner has put it, perhaps in a window of another width; null for a new board.</summary>
    private Vector2? _chosenPosition;

    [Authored]
    public InputField InputField { get; private set; }

    [Authored]
    public Button CloseButton { get; private set; }

    public bool IsDragging => Owner.Require<DraggableUiObject>().Dragging;
    public bool MessageAvailable => InputField.Text != "";
    public LiveWhiteBoardMessage Message => new(Owner.Rect.Position, InputField.Text);

    /// <summary>Returns whether the board is shown now. An empty board takes the focus when it opens.</summary>
    public bool ToggleWhiteBoard()
    {
        Owner.Active = !Owner.Active;
        RefreshTextViewSize();
        if (Owner.Active && !MessageAvailable)
            App.Frame.Post(() => App.Ui.Focus = InputField.Owner);
        return Owner.Active;
    }

    public void SetMessageSender(LiveWhiteBoardMessage message)
    {
        InputField.SetWithoutNotice(message.Mes);
        _chosenPosition = message.Pos;
        RefreshTextViewSize();
    }

    public void SetMessageReceiver(LiveWhiteBoardMessage message)
    {
        if (!_isReceiver)
            ShowOverChat();
        _isReceiver = true;
        Owner.Active = message.Mes != "";
        _handle.Active = false;
        CloseButton.Owner.Active = false;
        Owner.Require<CanvasGroup>().TakesTouches = false;
        SetMessageSender(message);
    }

    public void HideMessage() => Owner.Active = false;

    public void RefreshTextViewSize()
    {
        var text = MessageAvailable ? InputField.Text : _placeholder.Text;
        var width = MathF.Min(MathF.Ceiling(InputField.Label.LayoutOf(text).Size.X) + 2, MaxTextWidth);
        var size = new Vector2(width, InputField.Label.LayoutOf(text, width, UsualTextHeight).Size.Y) + Padding;
        InputField.Owner.Rect.SizeDelta = size;
        Owner.Rect.SizeDelta = size with { X = size.X + (_isReceiver ? 0 : HandleWidth) };
        Place();
    }

    protected override void OnCreate() => _usualPosition = Owner.Rect.Position;

    protected override void OnStart()
    {
        Owner.Parent!.Rect.Changed.Subscribe(_ => Place()).AddTo(this);
        Owner
            .On(PointerAction.Drag)
            .Subscribe(_ =>
            {
                _chosenPosition = KeepInView(Owner.Rect.Position, LiveLayout.FieldHeight);
                Owner.Rect.Position = _chosenPosition.Value;
            })
            .AddTo(this);
        // People move and walk. A viewer's board only follows when it must, so that it doesn't sway with them; the owner's stays.
        Observable
            .Interval(CheckInterval)
            .Where(_ => _isReceiver && Owner.ActiveInScene && FindBodies().Concat(FindFaces()).Any(one => Covers(one, Owner.Rect.Position, gap: 0)))
            .Subscribe(_ => Place())
            .AddTo(this);
    }

    /// <summary>A viewer's chat belongs to the host, whose controls lie over the window.</summary>
    private void ShowOverChat()
    {
        var canvas = Owner.Add<Canvas>();
        canvas.Layer = UiLayer.Controls;
        canvas.Order = 1;
    }

    /// <summary>
    /// The owner has it where they have put it, even on a face, and so have their viewers, unless it would cover a face there.
    /// </summary>
    private void Place()
    {
        var position = _chosenPosition is { } chosen ? KeepInView(chosen, LiveLayout.FieldHeight) : KeepInView(_usualPosition, LiveLayout.ChatHeight);
        Owner.Rect.Position = position == _chosenPosition && !_isReceiver ? position : KeepOffPeople(position);
    }

    /// <summary>
    /// The nearest position at which the board, with its handle and close button, is inside the window and clear of the title and of what
    /// stands at the lower left.
    /// </summary>
    private Vector2 KeepInView(Vector2 position, float heightBelow)
    {
        var window = Owner.Parent!.Rect.Area.Size / 2;
        var half = Owner.Rect.SizeDelta / 2;
        var lowest = half - window + new Vector2(CloseButtonOverhang, 0);
        var highest = Vector2.Max(lowest, window - half - new Vector2(LiveLayout.ButtonsWidth, CloseButtonOverhang));
        position.X = Math.Clamp(position.X, lowest.X, highest.X);
        if (position.X - half.X < LiveLayout.LeftSideWidth - window.X)
        {
            lowest.Y += heightBelow;
            highest.Y = Math.Max(lowest.Y, highest.Y - (_isReceiver ? LiveLayout.ViewersTitleHeight : LiveLayout.TitleHeight));
        }
        return Vector2.Clamp(position, lowest, highest);
    }

    /// <summary>
    /// Where the board would cover people, it hangs above or below them, whichever is nearer. Where there is no room for that, it leaves the faces free.
    /// </summary>
    private Vector2 KeepOffPeople(Vector2 position)
    {
        var faces = FindFaces().ToList();
        return KeepOff([.. FindBodies(), .. faces], position) ?? KeepOff(faces, position) ?? position;
    }

    /// <returns>Null if there is no room above or below.</returns>
    private Vector2? KeepOff(List<Rect> people, Vector2 position)
    {
        if (!people.Exists(one => Covers(one, position, GapToPeople)))
            return position;
        var distance = Owner.Rect.SizeDelta.Y / 2 + GapToPeople;
        return people
            .SelectMany(one => (float[])[one.Max.Y + distance, one.Min.Y - distance])
            .OrderBy(y => MathF.Abs(y - position.Y))
            .Select(y => position with { Y = y })
            .Where(free => KeepInView(free, LiveLayout.FieldHeight) == free && !people.Exists(one => Covers(one, free, GapToPeople - 1)))
            .Select(static free => (Vector2?)free)
            .FirstOrDefault();
    }

    private bool Covers(Rect person, Vector2 position, float gap)
    {
        var distance = Vector2.Abs(person.Center - position);
        var reach = (person.Size + Owner.Rect.SizeDelta) / 2 + new Vector2(gap);
        return distance.X < reach.X && distance.Y < reach.Y;
    }

    private IEnumerable<Rect> FindFaces() => FacesOnScreen.Find().Select(ToBoardUnits);

    private IEnumerable<Rect> FindBodies() => FacesOnScreen.FindBodies().Select(ToBoardUnits);

    private Rect ToBoardUnits(Rect onScreen)
    {
        var window = Owner.Parent!.Rect;
        var corner = window.FromScreen(onScreen.Min) - window.Area.Center;
        var size = window.FromScreen(onScreen.Max) - window.Area.Center - corner;
        return new Rect(corner.X, corner.Y, size.X, size.Y);
    }
}
