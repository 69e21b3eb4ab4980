namespace Tesmira.Features;

/// <summary>The open form, and its unsent answers while the user is in the closet. Both are cleared when the view closes.</summary>
public sealed class FormSubmissionService : IDisposable
{
    private readonly IDisposable _subscriptions;

    /// <summary>A form that the user has left for a call, also while the view is closed, and its unsent answers.</summary>
    private (FormDetails Details, List<FormSectionBackup> Sections)? _putAside;

    public FormSubmissionService(AppLifecycleService appLifecycleService) =>
        _subscriptions = Disposable.Combine(
            App.UnsavedWork.ReportEdits(() => BackupSections is not null, () => PutAside(BackupSections!)),
            App.UnsavedWork.ReportKeptEdits(() => _putAside is not null),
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

    /// <summary>Keeps the open form until <see cref="TryResume"/>.</summary>
    public void PutAside(IEnumerable<FormSectionBackup> answers) => _putAside = (CurrentFormDetails!, [.. answers]);

    /// <summary>Call it when the answers have been sent: the user may have left for a call meanwhile.</summary>
    public void ForgetPutAside() => _putAside = null;

    /// <summary>Makes the form that was put aside the current one again. False if there is none.</summary>
    public bool TryResume()
    {
        if (_putAside is not var (details, sections))
            return false;
        _putAside = null;
        CurrentFormDetails = details;
        BackupSections = sections;
        return true;
    }

    public void Dispose() => _subscriptions.Dispose();
}
