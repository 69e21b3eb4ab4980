/*
 * Builds a form's sections from the details that the list has left in FormSubmissionService, and
 * gathers their answers into one submission. OnStart wires the buttons and starts SetupAsync,
 * which makes the section presenters and hands each its earlier answer and its backup. From then
 * on validation, the check for unsent answers, backup and sending read the sections' statuses
 * through _sections. A submit runs CheckAnswers, then SendAsync, and closes the window on success.
 * OnDestroy decides by IsInCloset whether the form is kept for the user's return or dropped.
 */
namespace Tesmira.Features;

/// <summary>The window in which the user answers the current form and submits it.</summary>
public sealed class FormSubmissionPresenter : AbstractPresenter
{
    /// <summary>
    /// Keeps the form's order, so the first unready entry is also the first in the form. A section
    /// for which the factory makes no presenter is left out, and is neither checked nor sent.
    /// </summary>
    private readonly List<FormSectionBasePresenter> _sections = [];

    [Authored("Canvas")]
    private readonly FormSubmissionView _view;

    [Inject]
    private readonly FormSubmissionViewHelper _viewHelper;

    [Inject]
    private readonly FormSectionFactory _formSectionFactory;

    [Inject]
    private readonly FormSubmissionRepository _formSubmissionRepository;

    [Inject]
    private readonly FormSubmissionService _formSubmissionService;

    [Inject]
    private readonly NetworkImageRepository _networkImageRepository;

    [Inject]
    private readonly ErrorHandler _errorHandler;

    [Inject]
    private readonly LoadingCover _loadingCover;

    private FormDetails? _details;
    /// <summary>
    /// Set once the server has accepted the answers. HasUnsentAnswers is false from then on, so the
    /// back key asks nothing and OnDestroy makes no backup.
    /// </summary>
    private bool _isSent;

    /// <summary>Makes a double tap submit or ask only once.</summary>
    private readonly AsyncLock _leaving = new();

    /// <summary>
    /// Evaluated anew at each use, so it includes the sections that SetupAsync has added in the
    /// meantime.
    /// </summary>
    private IEnumerable<FormSectionStatusBase> Statuses => _sections.Select(section => section.GetSectionStatus());

    protected override void OnStart()
    {
        _details = _formSubmissionService.CurrentFormDetails;
        // Without a current form the window returns to the list before it subscribes to anything.
        // _details stays null, which makes OnDestroy leave the service alone too.
        if (_details is not { } details)
        {
            Close();
            return;
        }
        _view.OnClickClose.Subscribe(_ => _leaving.TryRunAsync(BackAsync, Lifetime).Forget()).AddTo(this);
        _view.OnClickSubmit.Subscribe(_ => _leaving.TryRunAsync(cancel => SubmitAsync(details.Id, cancel), Lifetime).Forget()).AddTo(this);
        App.UnsavedWork.ReportEdits(HasUnsentAnswers, () => _formSubmissionService.PutAside(BackUp())).AddTo(this);
        SetupAsync(details).Forget();
    }

    /// <summary>Updates the alerts about missing answers while the user adds them.</summary>
    protected override void OnUpdate()
    {
        // Runs only while the alert is up. Once the sections are all ready, CheckAnswers hides the
        // alert, which ends these checks until a submit finds something missing again.
        if (_view.IsAlertShown)
            CheckAnswers();
    }

    protected override void OnDestroy()
    {
        // If the service holds another form by now, that one must be neither cleared nor given
        // this window's backup.
        if (_details is null || _details != _formSubmissionService.CurrentFormDetails)
            return;
        // Outside the closet the current form is dropped. On a visit to the closet it stays, and
        // unsent answers are backed up for the next SetupAsync to hand out.
        if (!_formSubmissionService.IsInCloset.Value)
            _formSubmissionService.CurrentFormDetails = null;
        else if (HasUnsentAnswers())
            _formSubmissionService.BackupSections = BackUp();
    }

    private List<FormSectionBackup> BackUp() => [.. Statuses.Select(static status => status.Backup())];

    private bool HasUnsentAnswers() => !_isSent && Statuses.Any(static status => status.IsDirty());

    /// <summary>Loads the form behind a cover. If it does not open, the back key still leads out.</summary>
    private async Task SetupAsync(FormDetails details)
    {
        // The cover is released on every way out, also when a section's setup throws. The form
        // then stays at alpha 0, because only the last line makes it visible.
        using var waiting = _loadingCover.Hold();
        _view.SetAlphaCanvasGroup(0);
        _view.Show(details, _viewHelper.FormatEndAt(details.EndAt));
        _networkImageRepository.LoadInBackground(details.SubmittedAvatarImageUrl, _view.ShowSubmittedAvatar, _errorHandler, Lifetime);
        List<Task> setups = [];
        foreach (var section in details.SectionList)
        {
            if (_formSectionFactory.Create(section, _view.SectionRoot) is not { } presenter)
                continue;
            _sections.Add(presenter);
            // The earlier answer and the backup are both matched by section id, and either is null
            // if there is none.
            var submitted = details.SubmittedSectionList.FirstOrDefault(answer => answer.Id == section.Id);
            var backup = _formSubmissionService.BackupSections?.Find(kept => kept.SectionId == section.Id);
            // Started here and awaited together below, so that one slow section does not hold up
            // the start of the next.
            setups.Add(presenter.SetupAsync(section, submitted, backup, Lifetime));
        }
        // Must come after the loop, which looks up the backup for each section.
        _formSubmissionService.ClearBackup();
        await Task.WhenAll(setups);
        _view.SetAlphaCanvasGroup(1);
    }

    /// <summary>The back key cancels a submit whose uploads hang; the answers stay.</summary>
    private async Task SubmitAsync(int formId, CancellationToken cancellationToken)
    {
        if (!CheckAnswers())
        {
            // CheckAnswers has just failed by the same IsReady, so there is a section for First to
            // find.
            var missing = _sections.First(static section => !IsReady(section)).Owner;
            _view.ScrollTo(missing);
            // A section without a text field is only scrolled to.
            var field = missing.GetBelow<InputField>();
            if (field != null)
                field.AutoFocus();
            return;
        }
        // There is no response if an upload has failed, which its section has shown itself.
        if (await _loadingCover.ShowWhileAsync(cancel => SendAsync(formId, cancel), cancellationToken) is not { } response)
            return;
        // Success closes the window with a toast. A server error is passed on as it is, any other
        // gets the form's own message, and after both the window stays open with its answers.
        if (response.Ok)
        {
            _viewHelper.ShowToast(Localizer.GetString(Label.FormSubmissionSubmissionCompleted));
            Close();
        }
        else if (response.Error.IsServerError)
            _errorHandler.ThrowError(response.Error);
        else
            _errorHandler.ThrowError(
                response.Error with
                {
                    Message = Localizer.GetString(Label.FormSubmissionNoticeSubmitFailed),
                    ShowType = ShowType.Message,
                }
            );
    }

    /// <summary>
    /// An address that the look-up has filled in counts as unready until it has been in reach for
    /// 1.5 seconds, so a submit can stop there although no answer is missing.
    /// </summary>
    private static bool IsReady(FormSectionBasePresenter section) => section.GetSectionStatus().IsSubmittable() && !section.IsUnseen;

    private bool CheckAnswers()
    {
        // TrueForAll stops at the first unready section, so the alerts are updated in a pass of
        // their own that reaches the later ones as well.
        var isSubmittable = _sections.TrueForAll(IsReady);
        _sections.ForEach(section => section.UpdateAlertMessage());
        _view.ShowAlertMessage(!isSubmittable);
        return isSubmittable;
    }

    /// <summary>Null if a section has no answer, because its upload has failed.</summary>
    private async Task<APIResponse?> SendAsync(int formId, CancellationToken cancellationToken)
    {
        using var saving = App.UnsavedWork.HoldSaving();
        // The sections prepare their answers side by side, and WhenAll returns them in the order
        // of the sections. A single null gives up the whole submission before the server is
        // called.
        var answers = await Task.WhenAll(Statuses.Select(status => status.ExtractContentAsSubmissionSectionAsync(cancellationToken)));
        if (answers.Contains(null))
            return null;
        var response = await _formSubmissionRepository.SubmitAsync(formId, answers!, cancellationToken);
        if (response.Ok)
        {
            _isSent = true;
            // The user may have left for a call meanwhile.
            App.UnsavedWork.TakeUp<OpenForm>();
        }
        return response;
    }

    private async Task BackAsync(CancellationToken cancellationToken)
    {
        // The dialog comes up only if there are unsent answers; otherwise the window closes at
        // once.
        if (!HasUnsentAnswers() || await _viewHelper.MakeDialogConfirmationToReturnAsync(cancellationToken))
            Close();
    }

    private void Close() => Router.Transition(WindowType.FormSubmissionList);
}
