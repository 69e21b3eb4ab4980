namespace Tesmira.Core;

/// <summary>Which button of a question leads on.</summary>
public enum ButtonHighlight
{
    /// <summary>As the template has it.</summary>
    None,

    /// <summary>The way back, when the other answer destroys something.</summary>
    Left,
    Right,
}

/// <summary>A question with two answers.</summary>
public class ConfirmDialog : BaseDialog
{
    [Authored]
    private readonly TextGraphic _text;

    [Authored]
    private readonly Button _okButton;

    [Authored]
    private readonly Button _cancelButton;

    /// <summary>Names the buttons; without a text the way back is called "cancel".</summary>
    public void SetupButton(string okText, string cancelText = "", ButtonHighlight highlight = ButtonHighlight.Right)
    {
        LabelOf(_okButton).Text = okText;
        LabelOf(_cancelButton).Text = cancelText == "" ? Localizer.GetString(Label.CommonCancel) : cancelText;
        if (highlight == ButtonHighlight.Left)
            ExchangeColors(_cancelButton, _okButton);
    }

    /// <summary>True for OK, false for the way back.</summary>
    public Task<bool> ShowDialogAsync(string message, bool forbidClose, CancellationToken cancellationToken)
    {
        _text.Text = message;
        return AskAsync<bool>(
            answer =>
            {
                SetupButtonEvent(_okButton, () => answer(true), forbidClose);
                SetupButtonEvent(_cancelButton, () => answer(false), forbidClose);
            },
            cancellationToken
        );
    }

    private static void ExchangeColors(Button first, Button second)
    {
        foreach (var (one, other) in first.Owner.GetAllBelow<Graphic>(inactiveToo: true).Zip(second.Owner.GetAllBelow<Graphic>(inactiveToo: true)))
            (one.Color, other.Color) = (other.Color, one.Color);
    }

    private static TextGraphic LabelOf(Button button) => button.Owner.GetBelow<TextGraphic>(inactiveToo: true)!;

    public sealed class Factory : Factory<ConfirmDialog>;
}

/// <summary>A question that says what follows from the answer.</summary>
public sealed class SubTextDialog : ConfirmDialog
{
    [Authored]
    private readonly TextGraphic _subText;

    public Task<bool> ShowDialogAsync(string message, string subText, bool forbidClose, CancellationToken cancellationToken)
    {
        _subText.Text = subText;
        return ShowDialogAsync(message, forbidClose, cancellationToken);
    }

    public new sealed class Factory : Factory<SubTextDialog>;
}

/// <summary>A question that can also be told not to come again, or the like.</summary>
public sealed class ConfirmWithCheckboxDialog : ConfirmDialog
{
    [Authored]
    private readonly TextGraphic _subText;

    [Authored]
    private readonly Toggle _checkbox;

    [Authored]
    private readonly TextGraphic _checkboxText;

    /// <summary>Whether it was ticked when the dialog was answered.</summary>
    public bool CheckboxValue { get; private set; }

    public async Task<bool> ShowDialogAsync(
        string message,
        string subText,
        string checkboxText,
        bool forbidClose,
        CancellationToken cancellationToken
    )
    {
        (_subText.Text, _checkboxText.Text, _checkbox.IsOn) = (subText, checkboxText, false);
        var answer = await ShowDialogAsync(message, forbidClose, cancellationToken);
        CheckboxValue = _checkbox.IsOn;
        return answer;
    }

    public new sealed class Factory : Factory<ConfirmWithCheckboxDialog>;
}
