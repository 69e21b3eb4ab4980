/*
 * Ties a text field to its status in both directions, so that the status has the answer whether it
 * was typed or set by code.
 */
namespace Tesmira.Features;

/// <summary>A section whose answer is typed.</summary>
public class FormFreeTextSectionPresenter : FormSectionBasePresenter
{
    [Authored]
    private readonly PlainText _placeholder;

    [Authored]
    protected InputField InputField { get; private set; }

    protected virtual FormTextSectionStatus Status { get; } = new();

    public override FormSectionStatusBase GetSectionStatus() => Status;

    protected override Task BindAsync(FormSection section, CancellationToken cancellationToken)
    {
        _placeholder.Text = section.Placeholder;
        InputField.Owner.Name = $"Field{section.Id}";
        // Typed text that comes back from the status equals the field's own and is filtered out,
        // so the two do not set each other in a circle.
        Status.Text.Where(text => text != InputField.Text).Subscribe(InputField.SetWithoutNotice).AddTo(this);
        InputField.Changed.Subscribe(Status.SetText).AddTo(this);
        return Task.CompletedTask;
    }
}
