namespace Tesmira.Features;

/// <summary>An address, typed or found by the form's post code.</summary>
public sealed class FormAddressSectionPresenter : FormFreeTextSectionPresenter
{
    [Inject]
    private readonly FormSubmissionAddressProvider _addressProvider;

    /// <summary>An answer that comes late does not replace what is being written.</summary>
    private bool IsTyping => InputField.Editing && InputField.Text != "";

    protected override Task BindAsync(FormSection section, CancellationToken cancellationToken)
    {
        _addressProvider
            .Address.Where(address => !string.IsNullOrEmpty(address) && !IsTyping)
            .Subscribe(address => Status.SetText(address!))
            .AddTo(this);
        return base.BindAsync(section, cancellationToken);
    }
}
