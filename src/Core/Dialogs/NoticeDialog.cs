namespace Tesmira.Core;

/// <summary>Tells something that only needs to be read; details may stand below in a part that scrolls.</summary>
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

    public Task ShowDialogAsync(string message, string scrollText, bool forbidClose, CancellationToken cancellationToken) =>
        AskAsync<Unit>(message, scrollText, static () => Unit.Default, forbidClose, cancellationToken);

    private protected Task<T> AskAsync<T>(string message, string scrollText, Func<T> result, bool forbidClose, CancellationToken cancellationToken)
    {
        _text.Text = message;
        _okButton.Owner.GetBelow<TextGraphic>(inactiveToo: true)!.Text = Localizer.GetString(Label.CommonOk);
        if (_scrollView != null)
            _scrollView.Active = scrollText != "";
        if (_scrollText != null)
            _scrollText.Text = scrollText;
        return AskAsync<T>(answer => SetupButtonEvent(_okButton, () => answer(result()), forbidClose), cancellationToken);
    }

    public sealed class Factory : Factory<NoticeDialog>;
}

/// <summary>A notice with a second, smaller text.</summary>
public sealed class NoticeSubTextDialog : NoticeDialog
{
    [Authored]
    private readonly TextGraphic _subText;

    public void ChangeSubText(string text) => _subText.Text = text;

    public new sealed class Factory : Factory<NoticeSubTextDialog>;
}

/// <summary>A notice with a picture.</summary>
public sealed class ImageNoticeDialog : NoticeDialog
{
    [Authored]
    private readonly TextureImage _image;

    public void ChangeImage(Texture texture) => _image.Texture = texture;

    public new sealed class Factory : Factory<ImageNoticeDialog>;
}

/// <summary>A notice with a picture and a second, smaller text.</summary>
public sealed class ImageNoticeSubTextDialog : NoticeDialog
{
    [Authored]
    private readonly TextureImage _image;

    [Authored]
    private readonly LayoutItem _picture;

    [Authored]
    private readonly TextGraphic _subText;

    public void ChangeSubText(string text) => _subText.Text = text;

    /// <param name="aspectRatio">The height of the picture for a width of 1.</param>
    public void ChangeImage(Texture texture, float aspectRatio)
    {
        _image.Texture = texture;
        var padding = Owner.Require<LinearLayout>().Padding;
        _picture.PreferredHeight = (Owner.Rect.SizeDelta.X - padding.X - padding.Z) * aspectRatio;
    }

    public new sealed class Factory : Factory<ImageNoticeSubTextDialog>;
}

/// <summary>A notice that can be told not to come again, or the like.</summary>
public sealed class NoticeWithCheckboxDialog : NoticeDialog
{
    [Authored]
    private readonly Toggle _checkbox;

    [Authored]
    private readonly TextGraphic _checkboxText;

    /// <summary>Whether it was ticked.</summary>
    public Task<bool> ShowDialogAsync(string message, string checkboxText, string scrollText, bool forbidClose, CancellationToken cancellationToken)
    {
        (_checkboxText.Text, _checkbox.IsOn) = (checkboxText, false);
        return AskAsync(message, scrollText, () => _checkbox.IsOn, forbidClose, cancellationToken);
    }

    public new sealed class Factory : Factory<NoticeWithCheckboxDialog>;
}
