namespace Tesmira.Features;

/// <summary>What all sections of a form have: title, caption, illustration, and an alert for an answer that is missing.</summary>
public abstract class FormSectionBasePresenter : Component
{
    [Authored]
    private readonly PlainText _sectionTitle;

    [Authored]
    private readonly PlainText _caption;

    [Authored]
    private readonly TextureImage _illustration;

    [Authored]
    private readonly SceneObject? _alertMessage;

    [Authored]
    private readonly SceneObject? _alertOutline;

    [Inject]
    protected NetworkImageRepository Images { get; private set; }

    [Inject]
    protected ErrorHandler ErrorHandler { get; private set; }

    /// <summary>Whether the form has just filled itself in, or is about to, so that the user may not have seen yet what they would send.</summary>
    public virtual bool IsUnseen => false;

    public abstract FormSectionStatusBase GetSectionStatus();

    /// <summary>Shows the section with the answer that was kept during a visit to the closet, else with the one submitted before.</summary>
    public Task SetupAsync(FormSection section, SubmittedSection? submitted, FormSectionBackup? backup, CancellationToken cancellationToken)
    {
        var status = GetSectionStatus();
        status.SetFormSection(section);
        status.SetSubmittedSection(submitted);
        status.Restore(backup);
        _sectionTitle.Text = section.Required ? section.Title + "<color=red>*</color>" : section.Title;
        _caption.Text = section.Caption;
        _caption.Owner.Active = section.Caption != "";
        SetActiveErrorMessage(false);
        Images.LoadInBackground(section.ImageUrl, ShowIllustration, ErrorHandler, cancellationToken);
        return BindAsync(section, cancellationToken);
    }

    public void UpdateAlertMessage() => SetActiveErrorMessage(!GetSectionStatus().IsSubmittable());

    /// <summary>Binds the controls and the status to each other; the form opens when this completes.</summary>
    protected abstract Task BindAsync(FormSection section, CancellationToken cancellationToken);

    private void ShowIllustration(ImageTexture texture)
    {
        _illustration.Owner.Parent!.Active = true;
        _illustration.ShowOwned(texture);
    }

    private void SetActiveErrorMessage(bool active)
    {
        if (_alertMessage != null)
            _alertMessage.Active = active;
        if (_alertOutline != null)
            _alertOutline.Active = active;
    }
}
