namespace Tesmira.Desktop;

/// <summary>
/// Where a call rings: below the buttons at the top of the window, in the middle or, in a wide one, at the left edge, where hardly anybody stands. While a
/// face, a question or a sheet is there, it rings where it covers least. It may lie over other buttons and texts. While it rings, it only moves if what has
/// opened, or another size of the window, brings a face or a question under it, and never away from a hand.
/// </summary>
internal sealed class CallPlace : Component
{
    /// <summary>From the upper edge to below the row of buttons that most windows have there. Who presses "Save" as it begins to ring must not answer.</summary>
    private const float UpperRowHeight = 66;

    /// <summary>From the upper left corner of a wide window to the call's. Above is the way back, or the title of the live that the user watches.</summary>
    private static readonly Vector2 PlaceInWideWindow = new(16, -72);

    /// <summary>The weight of faces and questions. However many buttons another place covers, they don't outweigh one.</summary>
    private const float Kept = 100;

    /// <summary>To buttons and texts. A wider gap to a text above would put it onto the button below.</summary>
    private const float Gap = 3;

    /// <summary>To faces and questions.</summary>
    private const float WideGap = 8;

    /// <summary>After that, a camera has followed a change of the window's size, and faces are where they stay.</summary>
    private const float SecondsToFrame = 3;

    /// <summary>What has opened is at rest if it was there at two looks.</summary>
    private static readonly TimeSpan LookInterval = TimeSpan.FromSeconds(0.4);

    /// <summary>The size of the window in which it has its place.</summary>
    private Vector2 _placedFor;

    /// <summary>When the window last had another size while it rang.</summary>
    private double _resizedAt = double.NegativeInfinity;

    /// <summary>What was open when it last got its place.</summary>
    private (WindowType? Window, BackKeyTarget? Opened) _placedOver;

    /// <summary>What was open at the last look.</summary>
    private (WindowType? Window, BackKeyTarget? Opened) _seen;

    private Vector2 WindowSize => Owner.Parent!.Rect.Area.Size;
    private bool IsWindowWide => ChatPlace.HasRoomBesideScene(Owner.Parent!.Rect.Area);

    private PointerAim Aim => field ??= new PointerAim(Owner);

    /// <summary>Call it when the call begins to ring.</summary>
    public void Choose()
    {
        _placedFor = WindowSize;
        _placedOver = FindOpen();
        var usual = IsWindowWide
            ? PlaceInWideWindow - (WindowSize.X - Owner.Rect.Area.Width) / 2 * Vector2.UnitX
            : new Vector2(StageArea.FindMiddleFor(Owner), -UpperRowHeight);
        Owner.Rect.Position = usual;
        if (CoverOf(FindKept()) > 0)
            SeenThings.MakeRoom(Owner, usual, FindAll(), Gap);
    }

    protected override void OnStart() => Observable.Interval(LookInterval).Where(_ => Owner.ActiveInScene).Subscribe(_ => GiveWay()).AddTo(this);

    protected override void OnUpdate()
    {
        if (WindowSize == _placedFor)
            return;
        _resizedAt = App.Time.Now;
        Move();
    }

    private void GiveWay()
    {
        var open = FindOpen();
        var isAtRest = open == _seen;
        _seen = open;
        var isAimedAt = Aim.Look();
        // Whoever clicks may go on to the call, and must find it where they saw it.
        var isNew = open != _placedOver || App.Time.Now - _resizedAt < SecondsToFrame;
        if (!isNew || !isAtRest || isAimedAt || Interruption.IsPressing)
            return;
        // Over buttons and texts it stays, or it would jump with each prize of a draw. An avatar that still loads may come there later.
        if (CoverOf(FindKept()) > 0)
            Move();
    }

    private void Move()
    {
        var before = Owner.Rect.Position;
        Choose();
        if (Owner.Rect.Position != before)
            App.Ui.GuardFirstMoment(awaitsPause: false, over: Owner);
    }

    /// <summary>Rounded, so that it doesn't leave its usual place for the edge of a face, nor choose between two that cover alike.</summary>
    private float CoverOf(IReadOnlyCollection<SeenThing> things) => MathF.Round(LeastCover.CoverOf(Owner.Rect.OnScreen(), things), 1);

    /// <summary>A wide window has room beside a head, too.</summary>
    private List<SeenThing> FindKept() => SeenThings.FindFacesAndQuestions(Owner, withHair: IsWindowWide);

    /// <summary>In a narrow window, hair counts no more than a body.</summary>
    private SeenThing[] FindAll() =>
        [
            .. FindKept().Select(thing => new SeenThing(Widen(thing.Area), Kept)),
            .. SeenThings.FindAround(Owner).Where(static thing => thing.Weight < SeenThings.Face),
        ];

    private Rect Widen(in Rect area)
    {
        var more = (WideGap - Gap) * Owner.Rect.OnScreen().Width / Owner.Rect.Area.Width;
        return new Rect(area.X - more, area.Y - more, area.Width + 2 * more, area.Height + 2 * more);
    }

    private static (WindowType? Window, BackKeyTarget? Opened) FindOpen() => (App.Scene.Get<Router>()?.Top, BackKeyHelper.LatestOpened);
}
