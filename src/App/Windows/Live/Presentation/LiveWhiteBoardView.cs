namespace Tesmira.Features;

/// <summary>The whiteboard of a live's owner, who writes on it, drags it by its handle and closes it. They may put it over hair, hats and comments.</summary>
public sealed class LiveWhiteBoardView : WhiteBoardView
{
    /// <summary>At the left of the text.</summary>
    public const float WidthOfHandle = 33;

    /// <summary>What its owner misses of a covered body, before they have chosen its place. Less than the edge of a comment or a button.</summary>
    private const float Body = 0.1f;

    /// <summary>The height of a line of text.</summary>
    private const float Line = 23.5f;

    /// <summary>Of the text that will have room in its first place, tried in turn.</summary>
    private static readonly Vector2[] FirstSizes = [new(LongLine, 2 * Line), new(ShortLine, 2 * Line), new(ShortLine, Line)];

    [Authored]
    private readonly TextGraphic _placeholder;

    /// <summary>Whether its owner has dragged it, also when the program ran before.</summary>
    private bool _isPlaced;

    /// <summary>The window's size when they did. In another one, buttons lie elsewhere.</summary>
    private (int Width, int Height) _windowWhenPlaced;

    [Authored]
    public Button CloseButton { get; private set; }

    public bool MessageAvailable => InputField.Text != "";

    public LiveWhiteBoardMessage Message => new(WantedPosition, InputField.Text);

    /// <summary>The close button stands this far out of the board's corner.</summary>
    protected override float Margin => 10;

    protected override float HandleWidth => WidthOfHandle;

    private static (int Width, int Height) WindowSize => (App.Screen.Width, App.Screen.Height);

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
        RememberPlaced();
        InputField.SetWithoutNotice(message.Mes);
        WantedPosition = message.Pos;
        Resize();
        PutBack();
    }

    /// <summary>Makes the board as large as its text needs it.</summary>
    public void Resize()
    {
        // Photos and movies show what viewers see, who don't see an empty board.
        InputField.Owner.SetLayerRecursively(MessageAvailable ? LayerValue.ContentUILayer : LayerValue.UILayer);
        FitTo(MessageAvailable ? InputField.Text : _placeholder.Text);
    }

    protected override void OnStart()
    {
        base.OnStart();
        Owner.On(PointerAction.Drag).Subscribe(_ => Owner.Rect.Position = WantedPosition = KeepInView(Owner.Rect.Position)).AddTo(this);
        Owner.On(PointerAction.EndDrag).Subscribe(_ => Drop()).AddTo(this);
    }

    /// <summary>Until they have chosen its place, it leaves hair, hats and buttons free; buttons also after the window's size has changed.</summary>
    protected override List<Rect> FindKept()
    {
        List<Rect> kept = [.. base.FindKept(), .. SeenThings.FindGiftTexts(), .. FindBannerPlace()];
        if (!_isPlaced)
            kept.AddRange(FacesOnScreen.Find(withHats: true));
        if (!_isPlaced || _windowWhenPlaced != WindowSize)
            kept.AddRange(FindButtons());
        return kept;
    }

    /// <summary>
    /// Where banners of gifts and the board would cover each other. It stays free also while there is none, or the board would jump for each. In a wide
    /// window without a game, the board would have to cover people instead.
    /// </summary>
    private IEnumerable<Rect> FindBannerPlace() =>
        IsOverGame || (IsWindowNarrow && !_isPlaced)
            ? App.Scene.GetAll<GiftHighlightUiToolKitLayerView>().Select(static banners => banners.UsualLaneOnScreen)
            : [];

    private void RememberPlaced()
    {
        _isPlaced = true;
        _windowWhenPlaced = WindowSize;
    }

    /// <summary>Where it slips to when it is let go is where its owner wants it.</summary>
    private void Drop()
    {
        RememberPlaced();
        Place(FindKept());
        WantedPosition = Owner.Rect.Position;
    }

    /// <summary>Near its place in the template, where no people are behind two lines, or at least one. The menu that opens the board has to close first.</summary>
    private async Task FindFirstPlaceAsync()
    {
        await App.Frame.Until(() => !IsHidden, Lifetime);
        List<Rect> bodies = [.. FacesOnScreen.FindBodies(onStageToo: true)];
        List<SeenThing> things =
        [
            .. bodies.Select(static body => new SeenThing(body, Body)),
            .. FindBannerPlace().Select(static banner => new SeenThing(banner, SeenThings.Usual)),
        ];
        var start = Owner.Rect.Position;
        foreach (var size in FirstSizes)
        {
            SetTextSize(size with { X = LimitLine(size.X) });
            Owner.Rect.Position = start;
            MakeRoom(things);
            if (!bodies.Exists(Covers))
                break;
        }
        WantedPosition = Owner.Rect.Position;
        Resize();
    }
}
