/*
 * Displays what FormSubmissionPresenter passes in and reports the taps on close and submit. The
 * presenter has the sections created under SectionRoot and keeps the scroll view at alpha 0 until
 * they are set up. When answers are missing, it shows the alert and calls ScrollTo with the first
 * section concerned.
 */
namespace Tesmira.Features;

/// <summary>A form's heading, its sections and the button that sends it.</summary>
public sealed class FormSubmissionView : Component
{
    [Authored]
    private readonly TopBar _header;

    [Authored]
    private readonly CanvasGroup _scrollView;

    [Authored]
    private readonly PlainText _formTitle;

    [Authored]
    private readonly PlainText _formCaption;

    [Authored]
    private readonly PlainText _endAt;

    [Authored]
    private readonly SceneObject _submittedAvatar;

    [Authored]
    private readonly TextureImage _submittedAvatarImage;

    [Authored]
    private readonly SceneObject _alertText;

    [Authored]
    private readonly Button _submitButton;

    [Authored]
    public SceneObject SectionRoot { get; private set; }

    /// <summary>The close button and the back key.</summary>
    public Observable<Unit> OnClickClose => _header.Back;

    public Observable<Unit> OnClickSubmit => _submitButton.Clicked;

    public void Show(FormDetails form, string endAt)
    {
        _formTitle.Text = form.Title;
        _formCaption.Text = form.Caption;
        _endAt.Text = endAt;
        _submitButton.Owner.GetBelow<PlainText>()!.Text = Localizer.GetString(
            form.IsSubmitted ? Label.FormSubmissionButtonResubmit : Label.FormSubmissionButtonSubmit
        );
    }

    public void ShowSubmittedAvatar(ImageTexture image)
    {
        _submittedAvatar.Active = true;
        _submittedAvatarImage.ShowOwned(image);
    }

    public void SetAlphaCanvasGroup(float alpha) => _scrollView.Alpha = alpha;

    /// <summary>
    /// The alert object's own visibility is the state: the presenter reads it each frame to decide
    /// whether to check the answers again.
    /// </summary>
    public bool IsAlertShown => _alertText.Active;

    public void ShowAlertMessage(bool show) => _alertText.Active = show;

    /// <summary>Scrolls to where the section begins.</summary>
    public void ScrollTo(SceneObject section)
    {
        // The form has just become longer, by what it says about each missing answer.
        App.Ui.LayoutNow();
        var list = _scrollView.Owner.Require<ScrollView>();
        var content = list.Content.Rect;
        var hidden = content.Area.Height - list.Owner.Rect.Area.Height;
        // The content fits into the list, so there is nothing to scroll and no positive height to
        // divide by below.
        if (hidden <= 0)
            return;
        // The section's top goes through screen coordinates into those of the content, so that the
        // two tops can be subtracted.
        var above = content.Area.Max.Y - content.FromScreen(section.Rect.ToScreen(section.Rect.Area.Max)).Y;
        // The fraction is 1 at the top and 0 at the bottom. With 1000 hidden and a section 250
        // below the top, Y becomes 0.75; a section 1200 below would pass the end and is clamped to
        // 0.
        var target = list.Fraction with { Y = 1 - Math.Clamp(above / hidden, 0, 1) };
        // A scroll that is still running would pull at the same fraction.
        list.KillTweens();
        Tween.To(() => list.Fraction, fraction => list.Fraction = fraction, target, 0.3f).With(Ease.OutQuad).BoundTo(list);
    }
}
