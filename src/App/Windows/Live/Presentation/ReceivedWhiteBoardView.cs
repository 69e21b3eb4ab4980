namespace Tesmira.Features;

/// <summary>
/// The whiteboard in a viewer's window. Viewers can't move it, and their window may lack the free space in which it stands for its owner. So it also leaves
/// hair, hats, comments, the title and the buttons free, and lets them see what they point at behind it. It keeps its place while gifts and comments come
/// and go. If a game needs its place later, it is gone until the end, or until its owner writes something else.
/// </summary>
public sealed class ReceivedWhiteBoardView : WhiteBoardView
{
    private const float PointedAtAlpha = 0.15f;
    private const float FadeTime = 0.2f;

    private bool _isInTheWay;

    protected override float Margin => 4;

    public void SetMessageReceiver(LiveWhiteBoardMessage message)
    {
        var isNew = !Owner.Active;
        // Its owner may have begun a line and written nothing there.
        var text = message.Mes.TrimEnd();
        Owner.Active = text != "";
        var textBefore = InputField.Text;
        InputField.SetWithoutNotice(text);
        if (InputField.Text != textBefore)
        {
            FitTo(InputField.Text);
            isNew |= _isInTheWay || FindAround().Exists(Covers);
        }
        // Its owner has a handle at the left of the text.
        var position = message.Pos + new Vector2(LiveWhiteBoardView.WidthOfHandle / 2, 0);
        if (!isNew && position == WantedPosition)
            return;
        WantedPosition = position;
        PutBack();
        // What is around it may not have come to rest yet.
        if (isNew)
            base.Place(FindAround());
    }

    public void HideMessage() => Owner.Active = false;

    protected override void OnStart()
    {
        base.OnStart();
        // In front of the host's controls in the same layer.
        InputField.Owner.Require<Canvas>().Order = 1;
        var group = Owner.Require<CanvasGroup>();
        App.Frame.Watch(() =>
                _isInTheWay ? 0
                : Owner.Rect.OnScreen().Contains(App.Input.HoverPosition) ? PointedAtAlpha
                : 1
            )
            .Subscribe(alpha => group.FadeTo(alpha, FadeTime))
            .AddTo(this);
    }

    protected override void PutBack()
    {
        base.PutBack();
        _isInTheWay = false;
    }

    protected override void Place(List<Rect> kept)
    {
        // Each page of a game has its cards elsewhere: the board would jump about.
        if (IsOverGame && IsSettled && HasPlace)
            _isInTheWay = true;
        else
            base.Place(FindAround());
    }

    protected override List<Rect> FindKept() => IsSettled ? base.FindKept() : FindAround();

    /// <summary>What it leaves free when it looks for its place.</summary>
    private List<Rect> FindAround() =>
        [
            .. base.FindKept(),
            .. SeenThings.FindGiftTexts(),
            .. FacesOnScreen.Find(withHats: true),
            .. App.Scene.GetAll<ChatUiToolKitLayerView>().Select(static chat => chat.PlaceOnScreen).OfType<Rect>(),
            .. FindButtons(),
        ];
}
