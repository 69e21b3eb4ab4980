namespace Tesmira.Features;

/// <summary>The window in which the user answers the current form and submits it.</summary>
public sealed class FormSubmissionPresenter : AbstractPresenter
{
    /// <summary>The window is covered until the server has answered.</summary>
    private const float SecondsForAnswer = 30;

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
    private bool _isBusy;
    private CancellationTokenSource? _submitting;

    private IEnumerable<FormSectionStatusBase> Statuses => _sections.Select(section => section.GetSectionStatus());

    protected override void OnStart()
    {
        _formSubmissionService.IsInCloset.Value = false;
        _details = _formSubmissionService.CurrentFormDetails;
        if (_details is not { } details)
        {
            Close();
            return;
        }
        _view.OnClickClose.Subscribe(_ => Back()).AddTo(this);
        _view.OnClickSubmit.Subscribe(_ => Run(() => SubmitAsync(details.Id))).AddTo(this);
        // The back key leads out of a form that does not open.
        UnderCoverAsync(() => SetupAsync(details)).Forget();
    }

    protected override void OnDestroy()
    {
        if (_details is null || _details != _formSubmissionService.CurrentFormDetails)
            return;
        if (_formSubmissionService.IsInCloset.Value)
            _formSubmissionService.BackupSections = [.. Statuses.Select(status => status.Backup())];
        else
            _formSubmissionService.CurrentFormDetails = null;
    }

    /// <summary>One thing at a time, so that a double tap submits or asks once.</summary>
    private void Run(Func<Task> work)
    {
        if (!_isBusy)
            RunAsync().Forget();

        async Task RunAsync()
        {
            _isBusy = true;
            try
            {
                await work();
            }
            finally
            {
                _isBusy = false;
            }
        }
    }

    private async Task UnderCoverAsync(Func<Task> work)
    {
        using var waiting = _loadingCover.Hold();
        await work();
    }

    private async Task SetupAsync(FormDetails details)
    {
        _view.SetAlphaCanvasGroup(0);
        _view.Show(details, _viewHelper.FormatEndAt(details.EndAt));
        _networkImageRepository.LoadInBackground(details.SubmittedAvatarImageUrl, _view.ShowSubmittedAvatar, _errorHandler, Lifetime);
        List<Task> setups = [];
        foreach (var section in details.SectionList)
        {
            if (_formSectionFactory.Create(section, _view.SectionRoot) is not { } presenter)
                continue;
            _sections.Add(presenter);
            var submitted = details.SubmittedSectionList.FirstOrDefault(answer => answer.Id == section.Id);
            var backup = _formSubmissionService.BackupSections?.Find(kept => kept.SectionId == section.Id);
            setups.Add(presenter.SetupAsync(section, submitted, backup, Lifetime));
        }
        _formSubmissionService.ClearBackup();
        await Task.WhenAll(setups);
        _view.SetAlphaCanvasGroup(1);
    }

    private async Task SubmitAsync(int formId)
    {
        if (!CheckAnswers())
            return;
        using var submitting = CancellationTokenSource.CreateLinkedTokenSource(Lifetime);
        _submitting = submitting;
        try
        {
            await UnderCoverAsync(() => SubmitAsyncInternal(formId, submitting.Token));
        }
        finally
        {
            _submitting = null;
        }
    }

    private bool CheckAnswers()
    {
        var isSubmittable = Statuses.All(status => status.IsSubmittable());
        _sections.ForEach(section => section.UpdateAlertMessage());
        _view.ShowAlertMessage(!isSubmittable);
        return isSubmittable;
    }

    private async Task SubmitAsyncInternal(int formId, CancellationToken cancellationToken)
    {
        var answers = await Task.WhenAll(Statuses.Select(status => status.ExtractContentAsSubmissionSectionAsync(cancellationToken)));
        // A section without an answer has told of its failed upload itself.
        if (answers.Contains(null))
            return;
        var response = await Patience.AskAsync(
            async cancel => (await _formSubmissionRepository.SubmitAsync(formId, answers!, cancel)).Select(static () => Unit.Default),
            SecondsForAnswer,
            cancellationToken
        );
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

    /// <summary>The back key first takes back a submit, whose uploads may hang; the answers stay.</summary>
    private void Back()
    {
        if (_submitting is null)
            Run(BackAsync);
        else
            _submitting.Cancel();
    }

    private async Task BackAsync()
    {
        if (!Statuses.Any(status => status.IsDirty()) || await _viewHelper.MakeDialogConfirmationToReturnAsync(Lifetime))
            Close();
    }

    private void Close() => Router.Transition(WindowType.FormSubmissionList);
}
