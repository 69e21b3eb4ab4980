namespace Tesmira.Features;

/// <summary>
/// The whiteboard of a live's owner, who writes on it, drags it by its handle and closes it. It is docked until they put it elsewhere. Then it stays there, and
/// only slips aside while guests, gifts or another size of the window bring a face or a button there. It may lie over hair and hats, and over comments if its
/// owner has put it there in a window of this size.
/// </summary>
public sealed class LiveWhiteBoardView : WhiteBoardView
{
    /// <summary>At the left of the text.</summary>
    public const float WidthOfHandle = 33;

    /// <summary>The usual height of faces, as a part of the window's.</summary>
    private const float HeightOfFaces = 0.65f;

    /// <summary>With fewer letters left, a counter shows.</summary>
    private const int CountedRest = 50;

    /// <summary>Positions are stored without their fractions.</summary>
    private const float MaxRounding = 1.5f;

    /// <summary>Mostly, the camera has followed the window by then.</summary>
    private static readonly TimeSpan FirstLookTime = TimeSpan.FromSeconds(0.6);

    /// <summary>Within this time after somebody has come or gone, or a change of the window's size, all stand still and the camera shows them.</summary>
    private static readonly TimeSpan SettleTime = TimeSpan.FromSeconds(1.5);

    [Authored]
    private readonly TextGraphic _placeholder;

    [Authored]
    private readonly PlainText _counter;

    /// <summary>Where its owner has put it in each place of the live: elsewhere, people stand differently.</summary>
    private readonly Dictionary<int, Spot> _spots = [];

    /// <summary>Counts unless it is docked.</summary>
    private Spot _spot;

    /// <summary>How far it has slipped off what is at its place now.</summary>
    private Vector2 _aside;

    /// <summary>Where the board was when the program last ran, until the new window has a size.</summary>
    private Vector2? _restored;

    public LiveWhiteBoardView() => IsDocked = true;

    [Authored]
    public Button CloseButton { get; private set; }

    public bool MessageAvailable => InputField.Text != "";

    /// <summary>Where the board is, or would be if it hadn't slipped aside.</summary>
    public Vector2 Place => _restored ?? Owner.Rect.Position - _aside;

    public LiveWhiteBoardMessage Message => new(Place, InputField.Text);

    /// <summary>The close button stands this far out of the board's corner.</summary>
    protected override float Margin => 10;

    protected override float HandleWidth => WidthOfHandle;

    protected override string ShownText => MessageAvailable ? InputField.Text : _placeholder.Text;

    /// <summary>Returns whether the board is shown now. It takes the focus when it opens, or keys would still steer the avatar behind it.</summary>
    public bool ToggleWhiteBoard()
    {
        Owner.Active = !Owner.Active;
        if (IsDocked)
            Dock();
        Resize();
        if (Owner.Active)
            App.Frame.Post(InputField.GoOn);
        return Owner.Active;
    }

    /// <summary>The live has gone to another place, such as a room. There the board is where its owner has put it before, or docked.</summary>
    /// <param name="from">The id of its game; 0 for the studio.</param>
    /// <param name="to">The same of the new place.</param>
    public void ChangePlace(int from, int to)
    {
        if (!IsDocked)
            _spots[from] = _spot;
        IsDocked = !_spots.TryGetValue(to, out _spot);
        PlaceAgain();
    }

    /// <summary>Shows the board that the owner had when the program last ran.</summary>
    public void SetMessageSender(LiveWhiteBoardMessage message)
    {
        InputField.SetWithoutNotice(message.Mes);
        RestorePlaceAsync(message.Pos).Forget();
    }

    /// <summary>Makes the board as large as its text needs it.</summary>
    public void Resize()
    {
        // Photos and movies show what viewers see, who don't see an empty board.
        InputField.Owner.SetLayerRecursively(MessageAvailable ? LayerValue.ContentUILayer : LayerValue.UILayer);
        Arrange();
        ShowAtOnce();
    }

    protected override void OnStart()
    {
        base.OnStart();
        // No empty lines stay below the text.
        InputField.Ended.Subscribe(text => InputField.Text = text.TrimEnd('\n')).AddTo(this);
        Owner.On(PointerAction.Drag).Subscribe(_ => Drag()).AddTo(this);
        Owner.On(PointerAction.EndDrag).Subscribe(_ => Drop()).AddTo(this);
        App.Frame.Watch(() => InputField.Editing ? InputField.Text.Length : 0).Subscribe(Count).AddTo(this);
        var changes = Observable
            .Merge(
                App.Frame.Watch(CountPeopleOnStage).Skip(1).AsUnitObservable(),
                // A button asks who wears them.
                App.Frame.Watch(static () => App.Scene.GetAll<EquipGiftView>().Any(static view => view.HasGifts)).Skip(1).AsUnitObservable(),
                // The closet shows people elsewhere, and the window may have another size when it closes.
                App.Frame.Watch(() => IsShown).Skip(1).AsUnitObservable(),
                Owner.Parent!.Rect.Changed,
                InputField.Ended.AsUnitObservable()
            )
            .Share();
        Observable
            .Merge(changes.Debounce(FirstLookTime), changes.Debounce(SettleTime))
            .Where(_ => !IsDocked && IsShown && !InputField.Editing && !Owner.Require<DraggableUiObject>().Dragging)
            .Subscribe(_ => SlipAside())
            .AddTo(this);
    }

    protected override Vector2 FindPlace() => _spot.Edge * Owner.Parent!.Rect.Area.Height - EdgeFromMiddle(_spot.Growth) + _aside;

    protected override void PlaceAgain()
    {
        _aside = default;
        base.PlaceAgain();
    }

    /// <summary>Also banners of gifts, which would lie over its text.</summary>
    protected override IEnumerable<Rect> FindAtTop() =>
        FindButtons().Concat(App.Scene.GetAll<GiftHighlightUiToolKitLayerView>().Select(static banners => banners.UsualLaneOnScreen));

    private static int CountPeopleOnStage() => FacesOnScreen.FindAvatars().Count(static avatar => avatar.AvatarType != AvatarType.Other);

    private async Task RestorePlaceAsync(Vector2 position)
    {
        _restored = position;
        await App.Frame.Until(() => Owner.Parent!.Rect.Area.Width > 0, Lifetime);
        Dock();
        Resize();
        if (Vector2.Distance(Owner.Rect.Position, position) > MaxRounding)
        {
            IsDocked = false;
            Arrange();
            PutAt(position);
        }
        _restored = null;
    }

    /// <summary>The board's owner sees how much they have written when it is nearly full.</summary>
    private void Count(int written)
    {
        _counter.Text = $"{written}/{InputField.Limit}";
        _counter.Owner.Parent!.Active = written > InputField.Limit - CountedRest;
    }

    /// <summary>Puts the board back to its place, or beside what is there now.</summary>
    private void SlipAside()
    {
        PlaceAgain();
        var before = Owner.Rect.Position;
        MakeRoom();
        _aside = Owner.Rect.Position - before;
    }

    private void Drag()
    {
        PutAt(Owner.Rect.Position);
        ShowAtOnce();
    }

    private void Drop()
    {
        // It may have longer lines here than where it was docked.
        Arrange();
        MakeRoom();
        PutAt(Owner.Rect.Position);
    }

    private void PutAt(Vector2 position)
    {
        IsDocked = false;
        _aside = default;
        Owner.Rect.Position = KeepInView(position);
        var middle = Owner.Rect.OnScreen().Center;
        var faces = FacesOnScreen.Find().Select(static face => face.Center).DefaultIfEmpty(new Vector2(middle.X, HeightOfFaces * App.Screen.Height));
        var growth = faces.MinBy(face => Vector2.Distance(face, middle)).Y < middle.Y ? 1 : -1;
        var window = Owner.Parent!.Rect.Area.Size;
        _spot = new Spot((Owner.Rect.Position + EdgeFromMiddle(growth)) / window.Y, window, growth);
    }

    private Vector2 EdgeFromMiddle(int growth) => new(0, -growth * Owner.Rect.SizeDelta.Y * Owner.LocalScale.Y / 2);

    /// <summary>Off a face or a button, it slips to the nearest place beside buttons, texts and faces. Clothes and furniture may lie behind it.</summary>
    private void MakeRoom()
    {
        Rect[] comments = Owner.Parent!.Rect.Area.Size == _spot.Window ? [] : [.. FindComments()];
        if (FindButtons().Concat(FacesOnScreen.FindBare()).Concat(comments).Any(Covers))
            SeenThings.MakeRoom(
                Owner,
                Owner.Rect.Position,
                [.. SeenThings.FindAround(Owner, withBodies: false), .. comments.Select(static place => new SeenThing(place, SeenThings.Usual))],
                Margin
            );
    }

    /// <summary>Where its owner has put it.</summary>
    /// <param name="Edge">
    /// The middle of the edge next to people, from the middle of the window, as a part of the window's height. So it stays beside them, who are as large as the
    /// window is high, and while the text grows.
    /// </param>
    /// <param name="Window">The window's size at that time.</param>
    /// <param name="Growth">1 if the board grows upwards from there, -1 if downwards.</param>
    private readonly record struct Spot(Vector2 Edge, Vector2 Window, int Growth);
}
