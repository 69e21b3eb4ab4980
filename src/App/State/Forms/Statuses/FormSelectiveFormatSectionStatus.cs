/*
 * Keeps the chosen id as an observable value and compares it with the submitted one.
 * SetFormSection has to come first, because the checks and the backup read the section.
 */
namespace Tesmira.Features;

/// <summary>The answer to a section in which the user selects one of several choices.</summary>
public sealed class FormSelectiveFormatSectionStatus : FormSectionStatusBase
{
    private readonly ReactiveProperty<int> _choiceId = new();

    public ReadOnlyReactiveProperty<int> ChoiceId => _choiceId;

    private bool IsSelected => _choiceId.Value > FormSection.Choice.UnselectedId;

    public void SetChoiceId(int id) => _choiceId.Value = id;

    public override void SetSubmittedSection(SubmittedSection? submitted)
    {
        base.SetSubmittedSection(submitted);
        // Without an earlier answer the choice is reset, so nothing from a previous section
        // remains.
        SetChoiceId(submitted?.SelectedId ?? FormSection.Choice.UnselectedId);
    }

    /// <summary>
    /// With 3 submitted, choosing 5 is dirty and going back to 3 is not.
    /// </summary>
    public override bool IsDirty() => SubmittedSection is null ? IsSelected : _choiceId.Value != SubmittedSection.SelectedId;

    public override bool IsSubmittable() => !FormSection.Required || IsSelected;

    public override FormSectionBackup Backup() => base.Backup() with { SelectedId = _choiceId.Value };

    /// <summary>
    /// An optional section left open is still sent, with id 0.
    /// </summary>
    public override Task<SubmissionSection?> ExtractContentAsSubmissionSectionAsync(CancellationToken cancellationToken) =>
        Task.FromResult<SubmissionSection?>(new(FormSection.Id, FormSection.Type, SelectedId: _choiceId.Value));

    protected override void RestoreAnswer(FormSectionBackup backup) => SetChoiceId(backup.SelectedId);
}
