namespace Tesmira.Features;

/// <summary>
/// The whiteboard in a viewer's window. It is where its owner has put it if that place is free here, too. Otherwise it docks, and stays docked until its
/// owner moves it. Viewers see what they point at behind it, and people in its place while a panel leaves no room for both.
/// </summary>
public sealed class ReceivedWhiteBoardView : WhiteBoardView
{
    private const float PointedAtAlpha = 0.15f;
    private const float FadeTime = 0.2f;

    /// <summary>The part of a body below its face, from the feet up.</summary>
    private const float ChestStart = 0.5f;
    private const float ChestHeight = 0.25f;

    /// <summary>A panel that hasn't moved for this long is open.</summary>
    private static readonly TimeSpan SettleTime = TimeSpan.FromSeconds(0.3);

    private Vector2 _wantedPosition;
    private bool _isHiddenForPanel;

    protected override float Margin => 4;

    protected override string ShownText => InputField.Text;

    /// <summary>0 without a panel that covers the lower part of the window.</summary>
    private static float TopOfPanel => StageArea.SidePanelLeft < App.Screen.Width ? 0 : StageArea.PanelTop;

    public void SetMessageReceiver(LiveWhiteBoardMessage message)
    {
        // Its owner may have begun a line and written nothing there.
        var text = message.Mes.TrimEnd();
        var isNew = !Owner.Active;
        Owner.Active = text != "";
        var textBefore = InputField.Text;
        InputField.SetWithoutNotice(text);
        // Its owner has a handle at the left of the text.
        var position = message.Pos + new Vector2(LiveWhiteBoardView.WidthOfHandle / 2, 0);
        // With another text, the board has only grown.
        if (isNew || (position != _wantedPosition && InputField.Text == textBefore))
            IsDocked = false;
        _wantedPosition = position;
        Arrange();
        if (IsInTheWay())
            Dock();
    }

    public void HideMessage() => Owner.Active = false;

    protected override void OnStart()
    {
        base.OnStart();
        // In front of the host's controls in the same layer.
        InputField.Owner.Require<Canvas>().Order = 1;
        var group = Owner.Require<CanvasGroup>();
        App.Frame.Watch(FindAlpha).Subscribe(alpha => group.FadeTo(alpha, FadeTime)).AddTo(this);
        App.Frame.Watch(() => (IsDocked, TopOfPanel))
            .Debounce(SettleTime)
            .Subscribe(now => _isHiddenForPanel = now is { IsDocked: true, TopOfPanel: > 0 } && !HasRoomForFaces())
            .AddTo(this);
    }

    protected override Vector2 FindPlace() => _wantedPosition;

    protected override bool IsInTheWay() => base.IsInTheWay() || (!IsDocked && FindPeople().Concat(FindControls()).Any(Covers));

    /// <summary>Faces with their hats, and chests.</summary>
    private static IEnumerable<Rect> FindPeople() =>
        [
            .. FacesOnScreen.Find(withHats: true),
            .. from body in FacesOnScreen.FindBodies(onStageToo: true)
            select body with
            {
                Y = body.Y + ChestStart * body.Height,
                Height = ChestHeight * body.Height,
            },
        ];

    private float FindAlpha()
    {
        if (_isHiddenForPanel)
            return 0;
        return Owner.Rect.OnScreen().Contains(App.Input.HoverPosition) ? PointedAtAlpha : 1;
    }

    /// <summary>Whether all faces fit between the panel and the board, wherever the camera shows them now.</summary>
    private bool HasRoomForFaces()
    {
        Rect[] faces = [.. FacesOnScreen.FindInScene(withHats: true)];
        return faces.Length == 0 || faces.Max(static face => face.Max.Y) - faces.Min(static face => face.Y) < Owner.Rect.OnScreen().Y - TopOfPanel;
    }

    private IEnumerable<Rect> FindControls() =>
        [
            .. FindButtons(),
            .. App.Scene.GetAll<Joystick>().Select(static stick => stick.Owner.Rect.OnScreen()),
            .. App.Scene.GetAll<ChatUiToolKitLayerView>().Select(static chat => chat.PlaceOnScreen).OfType<Rect>(),
        ];
}
