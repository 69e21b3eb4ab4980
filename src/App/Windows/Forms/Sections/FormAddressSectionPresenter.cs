namespace Tesmira.Features;

/// <summary>An address, typed or found by the form's post code.</summary>
public sealed class FormAddressSectionPresenter : FormFreeTextSectionPresenter
{
    /// <summary>Enough to notice it, also for whoever clicks twice.</summary>
    private const float SecondsToNotice = 1.5f;

    [Inject]
    private readonly FormSubmissionAddressProvider _addressProvider;

    private bool _hasTyped;

    /// <summary>How much longer a found address has to be in view.</summary>
    private float _secondsToSee;

    public override bool IsUnseen => _secondsToSee > 0;

    /// <summary>Whether the user has typed since the look-up began. What is found late must not replace that, but may fill a field that was only tapped.</summary>
    private bool HasOwnText => (_hasTyped && InputField.Text != "") || (InputField.Editing && App.Input.Composition != "");

    protected override Task BindAsync(FormSection section, CancellationToken cancellationToken)
    {
        InputField.Changed.Subscribe(_ => _hasTyped = true).AddTo(this);
        _addressProvider.Address.Subscribe(OnAddress).AddTo(this);
        return base.BindAsync(section, cancellationToken);
    }

    protected override void OnUpdate()
    {
        if (IsUnseen && InputField.Owner.IsInReach())
            _secondsToSee -= App.Time.UnscaledDelta;
    }

    private void OnAddress(string? address)
    {
        if (address is null)
            _hasTyped = false;
        else if (address != "" && address != InputField.Text && !HasOwnText)
        {
            Status.SetText(address);
            _secondsToSee = SecondsToNotice;
        }
    }
}
