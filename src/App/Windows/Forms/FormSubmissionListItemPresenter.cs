/*
 * Shows one form as a clickable row: the list window calls Init right after the factory has made
 * the row, and OnClick then hands back the form that Init stored.
 */
namespace Tesmira.Features;

/// <summary>One form in the list: its title, whether it was sent, and when it closes.</summary>
[Needs(typeof(Button))]
[Needs(typeof(CanvasGroup))]
public sealed class FormSubmissionListItemPresenter : Component
{
    private const float OverlayAlpha = 0.38f;

    [Authored]
    private readonly PlainText _titleText;

    [Authored]
    private readonly PlainText _submitLabelText;

    [Authored]
    private readonly PlainText _endAtText;

    [Inject]
    private readonly FormSubmissionViewHelper _viewHelper;

    private FormSubmission? _form;

    /// <summary>
    /// Init has to come before the first tap, as the form is read at the tap and taken to be set.
    /// </summary>
    public Observable<FormSubmission> OnClick => Owner.Require<Button>().Clicked.Select(_ => _form!);

    public void Init(FormSubmission form)
    {
        _form = form;
        Owner.Name = $"Form{form.Id}";
        // An expired form is dimmed to 0.38 but still takes taps, which the list answers with a
        // notice.
        Owner.Require<CanvasGroup>().Alpha = form.IsExpired ? OverlayAlpha : 1;
        _titleText.Text = form.Title;
        _submitLabelText.Text = Localizer.GetString(
            form.IsSubmitted ? Label.FormSubmissionListItemSubmitted : Label.FormSubmissionListItemNotSubmitted
        );
        _submitLabelText.Color = form.IsSubmitted ? ColorUtil.PellowLightBlue : ColorUtil.FenwyRed;
        _endAtText.Text = _viewHelper.FormatEndAt(form.EndAt);
    }

    public sealed class Factory : Factory<FormSubmissionListItemPresenter>;
}
