namespace Tesmira.Features;

/// <summary>A board that grows with its text. The owner writes on it and drags it by its handle; viewers only read.</summary>
public sealed class LiveWhiteBoardView : Component
{
    private const float MaxTextWidth = 250;
    private const float HandleWidth = 45;

    /// <summary>How far the close button stands out of the board's corner.</summary>
    private const float CloseButtonOverhang = 16;
    private static readonly Vector2 Padding = new(20, 16);

    /// <summary>The lower left corner of the window, where the chat would lie over the board.</summary>
    private static readonly Vector2 ChatArea = new(307, 252);

    [Authored]
    private readonly TextGraphic _placeholder;

    [Authored]
    private readonly SceneObject _handle;

    private bool _isReceiver;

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
        Owner.Rect.Position = message.Pos;
        RefreshTextViewSize();
    }

    public void SetMessageReceiver(LiveWhiteBoardMessage message)
    {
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
        var size = new Vector2(width, InputField.Label.LayoutOf(text, width).Size.Y) + Padding;
        InputField.Owner.Rect.SizeDelta = size;
        Owner.Rect.SizeDelta = size with { X = size.X + (_isReceiver ? 0 : HandleWidth) };
        KeepInView();
    }

    protected override void OnStart()
    {
        Owner.Parent!.Rect.Changed.Subscribe(_ => KeepInView()).AddTo(this);
        Owner.On(PointerAction.Drag).Subscribe(_ => KeepInView()).AddTo(this);
    }

    /// <summary>
    /// Keeps the board with its handle and close button inside the window and clear of the chat, wherever the owner drags it and however much they write. The position may
    /// also come from a wider window.
    /// </summary>
    private void KeepInView()
    {
        var overhang = new Vector2(_isReceiver ? 0 : CloseButtonOverhang);
        var window = Owner.Parent!.Rect.Area.Size / 2;
        var half = Owner.Rect.SizeDelta / 2;
        var room = Vector2.Max(window - half - overhang, Vector2.Zero);
        var position = Vector2.Clamp(Owner.Rect.Position, -room, room);
        if (position.X - half.X < ChatArea.X - window.X)
            position.Y = Math.Min(room.Y, Math.Max(position.Y, ChatArea.Y - window.Y + half.Y));
        Owner.Rect.Position = position;
    }
}
