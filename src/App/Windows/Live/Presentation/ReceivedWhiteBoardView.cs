namespace Tesmira.Features;

/// <summary>
/// The whiteboard in a viewer's window. Viewers can't move it, and their window may lack the free space in which it stands for its owner. So it also leaves
/// hair, hats, comments, the stick, the title and the buttons free, and lets them see what they point at behind it.
/// </summary>
public sealed class ReceivedWhiteBoardView : WhiteBoardView
{
    private const float PointedAtAlpha = 0.15f;
    private const float FadeTime = 0.2f;

    protected override float Margin => 4;

    public void SetMessageReceiver(LiveWhiteBoardMessage message)
    {
        var isNew = !Owner.Active;
        Owner.Active = message.Mes != "";
        InputField.SetWithoutNotice(message.Mes);
        FitTo(message.Mes);
        // Its owner has a handle at the left of the text.
        var position = message.Pos + new Vector2(LiveWhiteBoardView.WidthOfHandle / 2, 0);
        if (!isNew && position == WantedPosition)
            return;
        WantedPosition = position;
        PutBack();
        if (isNew)
            Place(FindKept());
    }

    public void HideMessage() => Owner.Active = false;

    protected override void OnStart()
    {
        base.OnStart();
        // In front of the host's controls in the same layer.
        InputField.Owner.Require<Canvas>().Order = 1;
        var group = Owner.Require<CanvasGroup>();
        App.Frame.Watch(() => Owner.Rect.OnScreen().Contains(App.Input.HoverPosition))
            .Subscribe(isPointedAt => group.FadeTo(isPointedAt ? PointedAtAlpha : 1, FadeTime))
            .AddTo(this);
    }

    protected override List<Rect> FindKept() =>
        [
            .. base.FindKept(),
            .. FacesOnScreen.Find(withHats: true),
            .. App.Scene.GetAll<ChatUiToolKitLayerView>().Select(static chat => chat.CommentsOnScreen).OfType<Rect>(),
            .. App.Scene.GetAll<Joystick>().Select(static stick => stick.Owner.Rect.OnScreen()),
            .. FindButtons(),
        ];

    /// <summary>Those of the host, which lie behind the board. The live's title is one of them.</summary>
    private static IEnumerable<Rect> FindButtons() =>
        from button in App.Scene.GetAll<Button>()
        where button.Owner.UiLayerOf() == UiLayer.Controls && button.Owner.GetAbove<ScrollView>() == null
        select button.Owner.Rect.OnScreen();
}
