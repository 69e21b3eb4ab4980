namespace Tesmira.Features;

/// <summary>An address, typed or found by the form's post code.</summary>
public sealed class FormAddressSectionPresenter : FormFreeTextSectionPresenter
{
    [Inject]
    private readonly FormSubmissionAddressProvider _addressProvider;

    private bool _hasTyped;

    /// <summary>Whether the user is typing. An address found late must not replace that text, but may fill a field that was only tapped.</summary>
    private bool IsTyping => (_hasTyped && InputField.Text != "") || (InputField.Editing && App.Input.Composition != "");

    protected override Task BindAsync(FormSection section, CancellationToken cancellationToken)
    {
        InputField.Changed.Subscribe(_ => _hasTyped = true).AddTo(this);
        InputField.Ended.Subscribe(_ => _hasTyped = false).AddTo(this);
        _addressProvider
            .Address.Where(address => !string.IsNullOrEmpty(address) && !IsTyping)
            .Subscribe(address => Status.SetText(address!))
            .AddTo(this);
        return base.BindAsync(section, cancellationToken);
    }
}
