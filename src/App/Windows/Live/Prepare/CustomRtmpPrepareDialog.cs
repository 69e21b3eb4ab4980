namespace Tesmira.Features;

/// <summary>Shows what the user must enter into their streaming software, before a PC live starts.</summary>
public sealed class CustomRtmpPrepareDialog : BaseDialog
{
    [Authored]
    private readonly TextGraphic _text;

    [Authored]
    private readonly TextGraphic _subText;

    [Authored]
    private readonly Button _shareButton;

    [Authored]
    private readonly Button _okButton;

    [Authored]
    private readonly Button _cancelButton;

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
