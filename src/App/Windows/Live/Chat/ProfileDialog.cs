/*
 * Fills in a profile and shows it, with an optional way to block the person. The OK button, the
 * back key and a tap outside share one way to close. The block button first asks for confirmation,
 * and the caller's action runs after a yes.
 */
namespace Tesmira.Features;

/// <summary>A user's picture, name and self-introduction. A tap outside closes it.</summary>
public sealed class ProfileDialog : BaseDialog
{
    [Authored]
    private readonly TextGraphic _nickname;

    [Authored]
    private readonly TextGraphic _selfIntroduction;

    [Authored]
    private readonly WebPicture _profileImage;

    [Authored]
    private readonly Button _reportButton;

    [Authored]
    private readonly Button _okButton;

    [Inject]
    private readonly DialogFactory _dialogFactory;

    /// <param name="onReportTap">Called when the user has confirmed that they want to block this person. Null hides the button.</param>
    public void ShowDialog(StreamerUser user, Action? onReportTap)
    {
        if (!ShouldShow())
            return;

        _nickname.Text = user.Nickname;
        _selfIntroduction.Text = user.Description;
        _reportButton.Owner.Active = onReportTap is not null;
        // An empty self-introduction hides the whole scroll view, not just its text.
        Owner.Find("ScrollView")!.Active = user.Description != "";
        // A tap outside is sent on as a click on the OK button, so closing takes the same path as
        // OK.
        Owner.Parent!.Require<ScreenTouchBlock>().OnTap = () => App.Ui.Send(_okButton.Owner, new PointerEvent(PointerAction.Click, default));
        _reportButton.Clicked.Subscribe(_ => ConfirmBlockAsync(onReportTap).Forget()).AddTo(this);
        SetupButtonEvent(_okButton, null);
        SetupBackKey(_okButton);
        _profileImage.Show(user.IconUrl);
        Show();
    }

    private async Task ConfirmBlockAsync(Action? block)
    {
        // The question takes the name from the label, so it names the person as the dialog shows
        // them.
        var question = Localizer.GetFormattedString(Label.ProfileConfirmBlock, _nickname.Text);
        if (await _dialogFactory.ConfirmAsync(question, Label.ProfileBlock, Label.CommonCancel, Lifetime, ButtonHighlight.Right))
            block?.Invoke();
    }

    public sealed class Factory : Factory<ProfileDialog>;
}
