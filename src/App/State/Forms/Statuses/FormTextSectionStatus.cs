/*
 * Keeps typed text as an observable value, starting from what was submitted before. Null is turned
 * into an empty string on the way in, so comparisons and the sent answer work on plain text.
 */
namespace Tesmira.Features;

/// <summary>The typed answer to a section: free text or an address.</summary>
public class FormTextSectionStatus : FormSectionStatusBase
{
    private readonly ReactiveProperty<string> _text = new("");

    public ReadOnlyReactiveProperty<string> Text => _text;

    public void SetText(string text) => _text.Value = text;

    public override void SetSubmittedSection(SubmittedSection? submitted)
    {
        base.SetSubmittedSection(submitted);
        SetText(submitted?.Text ?? "");
    }

    /// <summary>
    /// Compared exactly: a single added space makes the answer dirty, although IsSubmittable does
    /// not count blanks as an answer to a required section.
    /// </summary>
    public override bool IsDirty() => _text.Value != (SubmittedSection?.Text ?? "");

    public override bool IsSubmittable() => !FormSection.Required || !string.IsNullOrWhiteSpace(_text.Value);

    public override FormSectionBackup Backup() => base.Backup() with { Text = _text.Value };

    public override Task<SubmissionSection?> ExtractContentAsSubmissionSectionAsync(CancellationToken cancellationToken) =>
        Task.FromResult<SubmissionSection?>(new(FormSection.Id, FormSection.Type, Text: _text.Value));

    protected override void RestoreAnswer(FormSectionBackup backup) => SetText(backup.Text ?? "");
}

/// <summary>A post code must be valid, whether its section is required or not.</summary>
public sealed class FormPostCodeSectionStatus : FormTextSectionStatus
{
    /// <summary>
    /// Replaces the base check entirely: "123-4567" and "1234567" pass, while an empty text blocks
    /// the form.
    /// </summary>
    public override bool IsSubmittable() => PostCodeUtil.IsValidPostCode(Text.CurrentValue);
}
