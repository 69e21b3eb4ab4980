namespace Tesmira.Features;

/// <summary>What the user has entered into one section, and what was submitted before.</summary>
public abstract class FormSectionStatusBase
{
    public FormSection FormSection { get; private set; } = null!;

    protected SubmittedSection? SubmittedSection { get; private set; }

    public void SetFormSection(FormSection section) => FormSection = section;

    public virtual void SetSubmittedSection(SubmittedSection? submitted) => SubmittedSection = submitted;

    public abstract bool IsDirty();

    public abstract bool IsSubmittable();

    public virtual FormSectionBackup Backup() => new(FormSection.Id, FormSection.Type);

    /// <summary>A backup of another section changes nothing.</summary>
    public void Restore(FormSectionBackup? backup)
    {
        if (backup != null && backup.SectionId == FormSection.Id && backup.Type == FormSection.Type)
            RestoreAnswer(backup);
    }

    /// <summary>Completes with what is sent for the section; with null when its upload failed.</summary>
    public abstract Task<SubmissionSection?> ExtractContentAsSubmissionSectionAsync(CancellationToken cancellationToken);

    protected virtual void RestoreAnswer(FormSectionBackup backup) { }
}
