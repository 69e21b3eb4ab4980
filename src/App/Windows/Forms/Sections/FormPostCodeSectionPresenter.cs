namespace Tesmira.Features;

/// <summary>Looks up the address of a typed post code. Visiting the field without typing keeps the current address. A failure is not shown.</summary>
public sealed class FormPostCodeSectionPresenter : FormFreeTextSectionPresenter
{
    [Inject]
    private readonly FormSubmissionRepository _repository;

    [Inject]
    private readonly FormSubmissionAddressProvider _addressProvider;

    private int _lookUps;

    /// <summary>What is about to be found may replace the address that the user would send.</summary>
    public override bool IsUnseen => _lookUps > 0;

    protected override FormTextSectionStatus Status { get; } = new FormPostCodeSectionStatus();

    protected override Task BindAsync(FormSection section, CancellationToken cancellationToken)
    {
        InputField
            .Changed.Select(_ => InputField.Ended.Take(1))
            .Switch()
            .Where(PostCodeUtil.IsValidPostCode)
            .SubscribeAwait(FetchAddressAsync, AwaitOperation.Switch)
            .AddTo(this);
        return base.BindAsync(section, cancellationToken);
    }

    private async ValueTask FetchAddressAsync(string postCode, CancellationToken cancel)
    {
        _addressProvider.SetAddress(null);
        _lookUps++;
        try
        {
            if (await _repository.FetchAddressAsync(postCode, cancel) is { Ok: true, Result: { IsValid: true } address })
                _addressProvider.SetAddress(address.MergedAddress);
        }
        finally
        {
            _lookUps--;
        }
    }
}
