namespace Tesmira.Core;

/// <summary>Which button of a question is highlighted, as the suggested answer.</summary>
public enum ButtonHighlight
{
    /// <summary>Neither answer is better than the other, so the Enter key gives none.</summary>
    None,

    /// <summary>The cancel button, for when OK would destroy something.</summary>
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

    private bool _isCancelHighlighted;

    /// <summary>Set it if cancelling would lose something: the back key then clicks OK.</summary>
    public bool IsOkHarmless { private get; set; }

    /// <summary>Sets the labels of the buttons. Without a text the cancel button says "Cancel".</summary>
    public void SetupButton(string okText, string? cancelText = "", ButtonHighlight highlight = ButtonHighlight.Right)
    {
        LabelOf(_okButton).Text = okText;
        LabelOf(_cancelButton).Text = string.IsNullOrEmpty(cancelText) ? Localizer.GetString(Label.CommonCancel) : cancelText;
        _isCancelHighlighted = highlight == ButtonHighlight.Left;
        if (highlight == ButtonHighlight.Right)
            return;
        if (highlight == ButtonHighlight.None)
            _okButton.Owner.Require<Feel>().NeedsTap = true;
        // The highlighted button has the longer label, so it gets the wider size.
        if (highlight == ButtonHighlight.Left)
            (_okButton.Owner.Rect.SizeDelta, _cancelButton.Owner.Rect.SizeDelta) = (
                _cancelButton.Owner.Rect.SizeDelta,
                _okButton.Owner.Rect.SizeDelta
            );
        // In the template the OK button is the highlighted one.
        foreach (var (ok, cancel) in GraphicsOf(_okButton).Zip(GraphicsOf(_cancelButton)))
        {
            var highlightColor = ok.Color;
            ok.Color = cancel.Color;
            if (highlight == ButtonHighlight.Left)
                cancel.Color = highlightColor;
        }
    }

    /// <summary>While another dialog of the class is open, this one is dropped and neither callback runs.</summary>
    public void ShowDialog(string message, Action? okCallback, Action? cancelCallback = null, bool forbidClose = false)
    {
        if (!ShouldShow())
            return;
        _text.Text = message;
        SetupButtonEvent(_okButton, okCallback, forbidClose);
        SetupButtonEvent(_cancelButton, cancelCallback, forbidClose);
        SetupBackKey(IsOkHarmless ? _okButton : _cancelButton);
        if (Block != null && _isCancelHighlighted)
            Block.DefaultButton = _cancelButton;
        Show();
    }

    /// <summary>True for OK, false for cancel.</summary>
    public Task<bool> ShowDialogAsync(string message, bool forbidClose, CancellationToken cancellationToken) =>
        AskAsync<bool>(answer => ShowDialog(message, () => answer(true), () => answer(false), forbidClose), cancellationToken);

    private static Found<Graphic> GraphicsOf(Button button) => button.Owner.GetAllBelow<Graphic>(inactiveToo: true);

    protected static TextGraphic LabelOf(Component control) => control.Owner.GetBelow<TextGraphic>(inactiveToo: true)!;

    public sealed class Factory : Factory<ConfirmDialog>;
}

/// <summary>A question that says what follows from the answer.</summary>
public sealed class SubTextDialog : ConfirmDialog
{
    [Authored]
    private readonly TextGraphic _subText;

    public void ShowDialog(string message, string subText, Action? okCallback, Action? cancelCallback = null, bool forbidClose = false)
    {
        _subText.Text = subText;
        ShowDialog(message, okCallback, cancelCallback, forbidClose);
    }

    public Task<bool> ShowDialogAsync(string message, string subText, bool forbidClose, CancellationToken cancellationToken)
    {
        _subText.Text = subText;
        return ShowDialogAsync(message, forbidClose, cancellationToken);
    }

    public new sealed class Factory : Factory<SubTextDialog>;
}

/// <summary>A question with a checkbox, such as "Don't show this again".</summary>
public sealed class ConfirmWithCheckboxDialog : ConfirmDialog
{
    [Authored]
    private readonly TextGraphic _subText;

    [Authored]
    private readonly Toggle _choice;

    [Authored]
    private readonly Toggle _checkbox;

    /// <summary>Whether it was ticked when the dialog was answered.</summary>
    public bool CheckboxValue { get; private set; }

    /// <summary>The answer to <see cref="AddChoice"/>; null if that wasn't asked.</summary>
    public bool? Choice { get; private set; }

    /// <summary>Asks for a second answer on the same card, with a checkbox that is ticked at first.</summary>
    public void AddChoice(string text)
    {
        _choice.Owner.Active = true;
        _choice.IsOn = true;
        LabelOf(_choice).Text = text;
    }

    public async Task<bool> ShowDialogAsync(
        string message,
        string subText,
        string checkboxText,
        bool forbidClose,
        CancellationToken cancellationToken
    )
    {
        _subText.Text = subText;
        LabelOf(_checkbox).Text = checkboxText;
        _checkbox.IsOn = false;
        var answer = await ShowDialogAsync(message, forbidClose, cancellationToken);
        CheckboxValue = _checkbox.IsOn;
        Choice = _choice.Owner.Active ? _choice.IsOn : null;
        return answer;
    }

    public new sealed class Factory : Factory<ConfirmWithCheckboxDialog>;
}
