namespace Tesmira.Features;

/// <summary>The services that the sections of one form window share.</summary>
public sealed class FormSubmissionInstaller : Installer
{
    public override void InstallBindings()
    {
        Container.Bind<FormSectionFactory>().Transient();
        Container.Bind<FormSubmissionAddressProvider>().Single();
    }
}

/// <summary>Passes the address that was found for a post code to the form's address sections.</summary>
public sealed class FormSubmissionAddressProvider
{
    private readonly ReactiveProperty<string?> _address = new();

    /// <summary>Null while it is being looked up.</summary>
    public ReadOnlyReactiveProperty<string?> Address => _address;

    public void SetAddress(string? address) => _address.Value = address;
}
