namespace Tesmira.Features;

/// <summary>The menu for what the live is about. The topics are fetched each time it shows.</summary>
public sealed class LiveSettingsMenuLiveTopicPresenter : LiveSettingsMenu<LiveSettingsLiveTopic>, ILivePrepareSettingsMenu
{
    [Authored]
    private readonly LiveSettingsChoices _choices;

    [Authored]
    private readonly OpeningPage _opening;

    [Authored]
    private readonly Button _categoryRequestButton;

    [Inject]
    private readonly MediaRepository _mediaRepository;

    [Inject]
    private readonly ErrorHandler _errorHandler;

    [Inject]
    private readonly LiveService _liveService;

    [Inject]
    private readonly AppDataHolder _appDataHolder;

    [Inject]
    private readonly INativeInterfaceOutput _nativeInterfaceOutput;

    private readonly Subject<Unit> _named = new();
    private CancellationTokenSource? _fetching;

    public override LiveSettingsCategory Category => LiveSettingsCategory.LiveTopic;
    public override string TitleId => Label.CommonBroadcastTopicTitle;
    public bool IsEnabled => Model.IsEnabled;
    public string TopicName => IsEnabled ? Model.SelectedLiveTopicName : Localizer.GetString(Label.StreamingSettingsLabelNotSet);

    /// <summary>Emits when the chosen topic's name has been fetched in the current language.</summary>
    public Observable<Unit> OnNamed => _named;

    /// <summary>Shows the topic that the live has now, which need not be the stored one.</summary>
    public void ShowLive()
    {
        if (!_liveService.IsOnAir || _liveService.LiveTopicId.Value == Model.SelectedLiveTopicId)
            return;
        Select(new LiveTopic(_liveService.LiveTopicId.Value, ""));
        NameTopicAsync().Forget();
    }

    public override void Init()
    {
        base.Init();
        // The stored name may be in another language.
        NameTopicAsync().Forget();
        ShowLive();
        On(
            _categoryRequestButton,
            () =>
                _nativeInterfaceOutput.SendEvent(
                    NativeEventOutput.MakeWebViewOpenEvent(WebPageUrl.GetLiveTopicRequestUrl(_appDataHolder.State.Region))
                )
        );
    }

    public override void Show()
    {
        _choices.Clear();
        base.Show();
        SetupLiveTopicsAsync(CancellationTokenSourceHelper.Recreate(ref _fetching)).Forget();
    }

    protected override void OnDisable() => CancellationTokenSourceHelper.SafeRelease(ref _fetching);

    /// <summary>Looks up the topic's name in the server's list: the settings and the live reliably hold only its id.</summary>
    private async Task NameTopicAsync()
    {
        var id = Model.SelectedLiveTopicId;
        if (
            !IsEnabled
            || await NetworkUtil.RetryAFewTimesAsync(_mediaRepository.GetLiveTopicListAsync, _errorHandler, Lifetime)
                is not { Ok: true, Result: var listed }
        )
            return;
        if (Model.SelectedLiveTopicId != id || Array.Find(listed, topic => topic.Id == id) is not { } topic)
            return;
        Select(topic);
        _named.OnNext(default);
    }

    private async Task SetupLiveTopicsAsync(CancellationToken cancellationToken)
    {
        var listed = await _opening.LoadAsync(_mediaRepository.GetLiveTopicListAsync, _errorHandler, cancellationToken);
        cancellationToken.ThrowIfCancellationRequested();
        LiveTopic[] topics = [LiveTopic.CreateEmpty(), .. listed];
        _choices.Show(
            topics.Select(static topic => ($"Topic{topic.Id}", topic.IsEmpty ? Localizer.GetString(Label.CommonSelectNone) : topic.Name, topic.Id)),
            Model.SelectedLiveTopicId,
            id =>
            {
                Select(topics.First(topic => topic.Id == id));
                NoteChange();
            }
        );
    }

    private void Select(LiveTopic topic) => (Model.SelectedLiveTopicId, Model.SelectedLiveTopicName) = topic;
}
