namespace Tesmira.Features;

/// <summary>A form with unsent answers.</summary>
public sealed record OpenForm(FormDetails Details, List<FormSectionBackup> Sections);

/// <summary>The open form, and its unsent answers while the user is in the closet. Both are cleared when the view closes.</summary>
public sealed class FormSubmissionService : IDisposable
{
    private readonly IDisposable _subscriptions;

    public FormSubmissionService(AppLifecycleService appLifecycleService) =>
        _subscriptions = Disposable.Combine(
            App.UnsavedWork.ReportEdits(() => BackupSections is not null, () => IsInCloset.Value ? PutAside(BackupSections ?? []) : null),
            appLifecycleService.OnClosing.Subscribe(_ =>
            {
                IsInCloset.Value = false;
                CurrentFormDetails = null;
            })
        );

    public ReactiveProperty<bool> IsInCloset { get; } = new();

    /// <summary>Setting another form clears the backup, which only fits its own form.</summary>
    public FormDetails? CurrentFormDetails
    {
        get;
        set
        {
            if (value != field)
                ClearBackup();
            field = value;
        }
    }

    /// <summary>Null if there are none, or while the form itself shows them.</summary>
    public List<FormSectionBackup>? BackupSections { get; set; }

    /// <summary>The section that opened the host's picker last; only that one takes the picture.</summary>
    public FormSection? PickingSection { get; set; }

    public void ClearBackup()
    {
        BackupSections?.Clear();
        BackupSections = null;
    }

    /// <summary>What <see cref="TryResume"/> needs.</summary>
    public OpenForm PutAside(IEnumerable<FormSectionBackup> answers) => new(CurrentFormDetails!, [.. answers]);

    /// <summary>Makes the form that a call has interrupted the current one again. False if there is none.</summary>
    public bool TryResume()
    {
        if (App.UnsavedWork.TakeUp<OpenForm>() is not var (details, sections))
            return false;
        CurrentFormDetails = details;
        BackupSections = sections;
        return true;
    }

    public void Dispose() => _subscriptions.Dispose();
}
