namespace Tesmira.Core;

/// <summary>Shows a message that only needs to be read; details can follow below it in a scroll view.</summary>
public class NoticeDialog : BaseDialog
{
    [Authored]
    private readonly TextGraphic _text;

    [Authored]
    private readonly Button _okButton;

    [Authored]
    private readonly SceneObject? _scrollView;

    [Authored]
    private readonly TextGraphic? _scrollText;

    /// <summary>Whether the user has closed it with the back key. Whatever it announces should then not follow.</summary>
    public bool IsLeft { get; private set; }

    /// <summary>While another dialog of the class is open, this one is not shown and the callback does not run.</summary>
    public void ShowDialog(string message, string? scrollText = "", Action? endCallback = null, bool forbidClose = false)
    {
        if (!ShouldShow())
            return;
        _text.Text = message;
        _okButton.Owner.GetBelow<TextGraphic>(inactiveToo: true)!.Text = Localizer.GetString(Label.CommonOk);
        if (_scrollView != null)
            _scrollView.Active = !string.IsNullOrEmpty(scrollText);
        if (_scrollText != null)
            _scrollText.Text = scrollText ?? "";
        SetupButtonEvent(_okButton, endCallback, forbidClose);
        if (!forbidClose)
            SetupBackKey(
                _okButton,
                () =>
                {
                    IsLeft = true;
                    endCallback?.Invoke();
                }
            );
        Show();
    }

    public Task ShowDialogAsync(string message, string? scrollText, bool forbidClose, CancellationToken cancellationToken) =>
        AskAsync<Unit>(answer => ShowDialog(message, scrollText, () => answer(Unit.Default), forbidClose), cancellationToken);

    public sealed class Factory : Factory<NoticeDialog>;
}

/// <summary>A notice with a second, smaller text.</summary>
public sealed class NoticeSubTextDialog : NoticeDialog
{
    [Authored]
    private readonly TextGraphic _subText;

    public void ChangeSubText(string text)
    {
        _subText.Owner.Active = true;
        _subText.Text = text;
    }

    public new sealed class Factory : Factory<NoticeSubTextDialog>;
}

/// <summary>A notice with an image.</summary>
public sealed class ImageNoticeDialog : NoticeDialog
{
    [Authored]
    private readonly TextureImage _image;

    public void ChangeImage(Texture texture) => _image.Texture = texture;

    public new sealed class Factory : Factory<ImageNoticeDialog>;
}

/// <summary>A notice with an image and a second, smaller text.</summary>
public sealed class ImageNoticeSubTextDialog : NoticeDialog
{
    [Authored]
    private readonly TextureImage _image;

    [Authored]
    private readonly LayoutItem _picture;

    [Authored]
    private readonly TextGraphic _subText;

    public void ChangeSubText(string text)
    {
        _subText.Owner.Active = true;
        _subText.Text = text;
    }

    /// <param name="aspectRatio">The height of the image for a width of 1.</param>
    public void ChangeImage(Texture texture, float aspectRatio)
    {
        _image.Texture = texture;
        var padding = Owner.Require<LinearLayout>().Padding;
        _picture.PreferredHeight = (Owner.Rect.SizeDelta.X - padding.X - padding.Z) * aspectRatio;
    }

    public new sealed class Factory : Factory<ImageNoticeSubTextDialog>;
}

/// <summary>A notice with a checkbox, such as "Don't show this again".</summary>
public sealed class NoticeWithCheckboxDialog : NoticeDialog
{
    [Authored]
    private readonly Toggle _checkbox;

    /// <summary>The callback receives whether the checkbox was ticked.</summary>
    public void ShowDialog(string message, string checkboxText, string? scrollText, Action<bool>? endCallback, bool forbidClose = false)
    {
        _checkbox.Owner.GetBelow<TextGraphic>()!.Text = checkboxText;
        _checkbox.IsOn = false;
        ShowDialog(message, scrollText, () => endCallback?.Invoke(_checkbox.IsOn), forbidClose);
    }

    /// <summary>Returns whether the checkbox was ticked.</summary>
    public Task<bool> ShowDialogAsync(
        string message,
        string checkboxText,
        string? scrollText,
        bool forbidClose,
        CancellationToken cancellationToken
    ) => AskAsync<bool>(answer => ShowDialog(message, checkboxText, scrollText, answer, forbidClose), cancellationToken);

    public new sealed class Factory : Factory<NoticeWithCheckboxDialog>;
}
