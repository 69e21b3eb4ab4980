namespace Tesmira.Features;

/// <summary>
/// The whiteboard in a viewer's window. It is where its owner has put it, or right beside the buttons and comments that are there. Over somebody's head, it docks
/// until the place has been free for a while, or its owner moves it. Viewers see what they point at behind it, and people in its place while a panel leaves no
/// room for both.
/// </summary>
public sealed class ReceivedWhiteBoardView : WhiteBoardView
{
    private const float PointedAtAlpha = 0.15f;
    private const float FadeTime = 0.2f;

    /// <summary>After so many looks at a free place, nobody there will sway or walk back at once.</summary>
    private const int LooksToReturn = 8;

    /// <summary>Between people and a board that comes to its place, as a part of its height. Otherwise their next breath would send it away.</summary>
    private const float Air = 0.3f;

    private Vector2 _wantedPosition;

    /// <summary>How far it has slipped off buttons and comments.</summary>
    private Vector2 _aside;

    private bool _isHiddenForPanel;
    private int _freeLooks;

    protected override float Margin => 4;

    protected override string ShownText => InputField.Text;

    /// <summary>0 without a panel that covers the lower part of the window.</summary>
    private static float TopOfPanel => StageArea.SidePanelLeft < App.Screen.Width ? 0 : StageArea.Panel.Max.Y;

    public void SetMessageReceiver(LiveWhiteBoardMessage message)
    {
        // Its owner may have begun a line and written nothing there.
        var text = message.Mes.TrimEnd();
        // Its owner has a handle at the left of the text.
        var position = message.Pos + new Vector2(LiveWhiteBoardView.WidthOfHandle / 2, 0);
        var isNew = !Owner.Active;
        var isSameText = InputField.Text == text;
        // It is sent again every few seconds, for viewers who join late.
        if (!isNew && isSameText && position == _wantedPosition)
            return;
        Owner.Active = text != "";
        InputField.SetWithoutNotice(text);
        _wantedPosition = position;
        // With another text, the board has only grown.
        if (isNew || isSameText)
            IsDocked = false;
        FindRoom();
        if (!isSameText)
            ShowAtOnce();
    }

    public void HideMessage() => Owner.Active = false;

    protected override void OnStart()
    {
        base.OnStart();
        // In front of the host's controls in the same layer.
        InputField.Owner.Require<Canvas>().Order = 1;
        var group = Owner.Require<CanvasGroup>();
        App.Frame.Watch(FindAlpha).Subscribe(alpha => group.FadeTo(alpha, FadeTime)).AddTo(this);
    }

    protected override void Look()
    {
        base.Look();
        // Hidden once, it stays so until the panel closes: it must not flicker while somebody nods.
        _isHiddenForPanel = TopOfPanel > 0 && (_isHiddenForPanel || !HasRoomForFaces());
        _freeLooks = IsDocked && IsShown && IsPlaceFree() ? _freeLooks + 1 : 0;
        if (_freeLooks < LooksToReturn)
            return;
        IsDocked = false;
        FindRoom();
    }

    protected override void PlaceAgain()
    {
        base.PlaceAgain();
        FindRoom();
    }

    protected override Vector2 FindPlace() => _wantedPosition + _aside;

    protected override bool IsInTheWay() => base.IsInTheWay() || (!IsDocked && FindHeads().Concat(FindControls()).Any(Covers));

    /// <summary>From the chin to the tip of the hat, where they are while no docked board lowers the picture.</summary>
    private static IEnumerable<Rect> FindHeads()
    {
        var lowering = App.Scene.MainCamera is { } camera ? camera.Lowering * App.Screen.Height / 2 : 0;
        return from face in FacesOnScreen
                .FindInCells(withHats: true)
                .Select(static face => face.Area)
                .Concat(FacesOnScreen.FindInScene(withHats: true).Select(face => face with { Y = face.Y + lowering }))
            let belowChin = face.Width / 4
            select face with
            {
                Y = face.Y + belowChin,
                Height = face.Height - belowChin,
            };
    }

    /// <summary>Arranges the board. Off buttons and comments, it slips to the nearest place. Where it would be over a head, it docks.</summary>
    private void FindRoom()
    {
        _aside = default;
        Arrange();
        // While a draw hides it, people stand elsewhere than they will afterwards.
        if (!IsShown && !_isHiddenForPanel)
            return;
        SlipAside();
        if (IsInTheWay())
            Dock();
    }

    private void SlipAside()
    {
        Rect[] heads = [.. FindHeads()];
        Rect[] things = [.. FindControls(), .. FindComments()];
        if (IsDocked || heads.Any(Covers) || !things.Any(Covers))
            return;
        var before = Owner.Rect.Position;
        SeenThings.MakeRoom(
            Owner,
            before,
            [
                .. heads.Select(static head => new SeenThing(head, SeenThings.Face)),
                .. things.Select(static one => new SeenThing(one, SeenThings.Usual)),
            ],
            Margin
        );
        _aside = Owner.Rect.Position - before;
    }

    /// <summary>Whether a docked board could be where its owner has put it. Its lines may be longer there, so it is put there to see.</summary>
    private bool IsPlaceFree()
    {
        IsDocked = false;
        _aside = default;
        Arrange();
        SlipAside();
        var isFree = HasAir();
        IsDocked = true;
        Arrange();
        return isFree;
    }

    /// <summary>Whether nothing is behind the board, and nobody close beside it.</summary>
    private bool HasAir()
    {
        var board = Owner.Rect.OnScreen();
        var air = Air * board.Height;
        var room = new Rect(board.X - air, board.Y - air, board.Width + 2 * air, board.Height + 2 * air);
        return !FindHeads().Any(head => head.Overlaps(room)) && !FindControls().Any(Covers);
    }

    private float FindAlpha()
    {
        if (_isHiddenForPanel)
            return 0;
        return Owner.Rect.OnScreen().Contains(App.Input.HoverPosition) ? PointedAtAlpha : 1;
    }

    /// <summary>Whether all faces fit between the panel and a docked board, wherever the camera shows them now, or another board lies on neither.</summary>
    private bool HasRoomForFaces()
    {
        if (!IsDocked)
            return Owner.Rect.OnScreen().Y > TopOfPanel && !FacesOnScreen.FindBare().Any(Covers);
        Rect[] faces = [.. FacesOnScreen.FindInScene(withHats: true)];
        return faces.Length == 0 || faces.Max(static face => face.Max.Y) - faces.Min(static face => face.Y) < Owner.Rect.OnScreen().Y - TopOfPanel;
    }

    private IEnumerable<Rect> FindControls() =>
        [.. FindButtons(), StageArea.Panel, .. App.Scene.GetAll<Joystick>().Select(static stick => stick.Owner.Rect.OnScreen())];
}
