namespace Tesmira.Features;

/// <summary>
/// The whiteboard in a viewer's window. Viewers can't move it, and their window may lack the free space in which it stands for its owner. So it also leaves
/// hair, hats, comments, the title and the buttons free, and lets them see what they point at behind it.
/// </summary>
public sealed class ReceivedWhiteBoardView : WhiteBoardView
{
    private const float PointedAtAlpha = 0.15f;
    private const float FadeTime = 0.2f;

    protected override float Margin => 4;

    public void SetMessageReceiver(LiveWhiteBoardMessage message)
    {
        var isNew = !Owner.Active;
        // Its owner may have begun a line and written nothing there.
        var text = message.Mes.TrimEnd();
        Owner.Active = text != "";
        InputField.SetWithoutNotice(text);
        FitTo(InputField.Text);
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
            .. FindButtons(),
        ];
}
