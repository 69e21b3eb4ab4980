namespace Tesmira.Features;

/// <summary>Shows what the user must enter into their streaming software, before a PC live starts and while it runs.</summary>
public sealed class CustomRtmpPrepareDialog : BaseDialog
{
    [Authored]
    private readonly TextGraphic _text;

    [Authored]
    private readonly TextGraphic _subText;

    [Authored]
    private readonly Button _shareButton;

    [Authored]
    private readonly Button _copyServerButton;

    [Authored]
    private readonly Button _copyKeyButton;

    [Authored]
    private readonly Button _okButton;

    [Authored]
    private readonly Button _cancelButton;

    /// <summary>Each goes into a field of its own in the streaming software.</summary>
    public void SetupCopies(Action copyServer, Action copyKey)
    {
        _copyServerButton.Clicked.Subscribe(_ => copyServer()).AddTo(this);
        _copyKeyButton.Clicked.Subscribe(_ => copyKey()).AddTo(this);
    }

    /// <summary>Once the live runs, there is nothing to decide.</summary>
    public void HideCancel()
    {
        _cancelButton.Owner.Active = false;
        var ok = _okButton.Owner.Rect;
        ok.AnchorMin = Vector2.Zero;
        ok.Pivot = new Vector2(0.5f, 0);
        ok.Position = Vector2.Zero;
        ok.SizeDelta = ok.SizeDelta with { X = _shareButton.Owner.Rect.SizeDelta.X };
        SetupBackKey(_okButton);
    }

    public void SetupButton(string okText, string cancelText)
    {
        _okButton.Owner.GetBelow<TextGraphic>(inactiveToo: true)!.Text = okText;
        _cancelButton.Owner.GetBelow<TextGraphic>(inactiveToo: true)!.Text = cancelText;
    }

    /// <summary>The share button doesn't close the dialog.</summary>
    public void ShowDialog(string message, string subMessage, Action okCallback, Action shareCallback, Action cancelCallback)
    {
        if (!ShouldShow())
            return;

        _text.Text = message;
        _subText.Text = subMessage;
        _subText.Owner.Active = subMessage != "";
        _shareButton.Clicked.Subscribe(_ => shareCallback()).AddTo(this);
        SetupButtonEvent(_okButton, okCallback);
        SetupButtonEvent(_cancelButton, cancelCallback);
        SetupBackKey(_cancelButton);
        Show();
    }

    public sealed class Factory : Factory<CustomRtmpPrepareDialog>;
}
