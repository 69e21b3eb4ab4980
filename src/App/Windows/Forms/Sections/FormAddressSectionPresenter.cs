namespace Tesmira.Features;

/// <summary>An address, typed or found by the form's post code.</summary>
public sealed class FormAddressSectionPresenter : FormFreeTextSectionPresenter
{
    [Inject]
    private readonly FormSubmissionAddressProvider _addressProvider;

    protected override Task BindAsync(FormSection section, CancellationToken cancellationToken)
    {
        _addressProvider.Address.Where(address => !string.IsNullOrEmpty(address)).Subscribe(address => Status.SetText(address!)).AddTo(this);
        return base.BindAsync(section, cancellationToken);
    }
}
