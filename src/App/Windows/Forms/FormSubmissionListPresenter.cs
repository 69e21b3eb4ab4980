/*
 * Lists the user's forms and leads into one of them. On start it either goes straight to the form
 * window, when the service has a form to resume, or loads the list and makes a row for each form.
 * A tap on an expired form only brings a notice, while an open one has its details fetched and
 * stored in the shared FormSubmissionService before the window changes. That order matters, since
 * the form window reads CurrentFormDetails on start and returns here if it is null.
 */
namespace Tesmira.Features;

/// <summary>The window with the open and the expired forms, on a page each.</summary>
public sealed class FormSubmissionListPresenter : AbstractPresenter
{
    [Authored("Canvas")]
    private readonly FormSubmissionListView _view;

    [Authored]
    private readonly OpeningPage _opening;

    [Inject]
    private readonly SettingsPageNavigator _settingsNavigator;

    [Inject]
    private readonly DialogFactory _dialogFactory;

    [Inject]
    private readonly FormSubmissionListItemPresenter.Factory _itemFactory;

    [Inject]
    private readonly FormSubmissionRepository _repository;

    [Inject]
    private readonly FormSubmissionService _formSubmissionService;

    [Inject]
    private readonly ErrorHandler _errorHandler;

    [Inject]
    private readonly LoadingCover _loadingCover;

    /// <summary>
    /// Shared by the rows, so that a tap on a second form does not open it while the first is still
    /// being opened.
    /// </summary>
    private readonly AsyncLock _choosing = new();

    protected override void OnStart()
    {
        // Only the first close counts, so a double tap does not navigate back twice.
        _view.OnClickClose.Take(1).Subscribe(_ => Back()).AddTo(this);
        // A call has interrupted the user.
        if (_formSubmissionService.TryResume())
            Router.Transition(WindowType.FormSubmission);
        else
            FillAsync(Lifetime).Forget();
    }

    private async Task FillAsync(CancellationToken cancel)
    {
        foreach (var form in await _opening.LoadAsync(_repository.FetchFormSubmissionListAsync, _errorHandler, cancel))
        {
            var item = _itemFactory.Create();
            item.Init(form);
            item.OnClick.Subscribe(tapped => _choosing.TryRunAsync(end => OpenAsync(tapped, end), cancel).Forget()).AddTo(this);
            _view.AddItemView(!form.IsExpired, item.Owner);
        }
    }

    private Task OpenAsync(FormSubmission form, CancellationToken cancel) =>
        form.IsExpired
            ? _dialogFactory.NotifyAsync(Localizer.GetString(Label.FormSubmissionListNoticeExpired), cancel)
            : OpenFormAsync(form.Id, cancel);

    private async Task OpenFormAsync(int formId, CancellationToken cancel)
    {
        var response = await _loadingCover.ShowWhileAsync(_repository.FetchFormDetailsAsync(formId, cancel));
        // After a refused response the user stays on the list and can tap again.
        if (!_errorHandler.Accepts(response))
            return;
        _formSubmissionService.CurrentFormDetails = response.Result;
        Router.Transition(WindowType.FormSubmission);
    }

    private void Back()
    {
        _formSubmissionService.CurrentFormDetails = null;
        _settingsNavigator.Back(FormSubmissionLaunchOption.MatchType);
    }
}
