namespace Tesmira.Features;

/// <summary>The layers of the live's window that change with its game, and the cover that is shown while the players' photos are uploaded.</summary>
public sealed partial class LiveWindowLiveGameView : Component
{
    [Authored]
    private readonly SceneObject _liveGameUiLayer;

    /// <summary>The badges, which are hidden during a game to make room for the comments.</summary>
    [Authored]
    private readonly SceneObject _infoPanels;

    [Authored]
    private readonly LiveMessageToggle _liveMessageToggle;

    [Authored]
    private readonly CanvasGroup _comments;

    [Inject]
    private readonly ChatService _chatService;

    [Inject]
    private readonly LiveGameImageUploadCoverView.Factory _coverFactory;

    [Inject]
    private readonly UIManager _uiManager;

    private readonly Subject<Unit> _onUploadCanceled = new();
    private LiveGameImageUploadCoverView? _cover;

    [Authored]
    public LiveGameListDialogView LiveGameListDialogView { get; private set; }

    [Authored]
    public SelfTimer SelfTimer { get; private set; }

    public Observable<Unit> OnLiveGameImageUploadCanceled => _onUploadCanceled;

    /// <summary>The comments stay shown or hidden as before, and the layer's own toggle is set accordingly.</summary>
    public void SetShowingLiveGameUiLayer(bool isActive)
    {
        _liveGameUiLayer.Active = isActive;
        _infoPanels.Active = !isActive;
        if (isActive)
            ChangeCommentShowingStatus(_comments.TakesTouches);
    }

    public void ChangeCommentShowingStatus(bool isShowing) =>
        _liveMessageToggle.SetState(isShowing ? LiveMessageToggle.State.Show : LiveMessageToggle.State.Hide);

    /// <summary>It lies over all the live's controls, and goes when it has faded out.</summary>
    public void ShowLiveGameImageUploadCover(Texture? icon)
    {
        if (_cover == null)
        {
            var cover = _coverFactory.Create();
            _cover = cover;
            cover.Owner.SetParent(_uiManager.LowCanvas, Keep.Local);
            cover.OnClickCancel.Subscribe(_onUploadCanceled.OnNext).AddTo(cover);
            cover.OnCompleteHide.Subscribe(_ => cover.Owner.Destroy()).AddTo(cover);
        }
        _cover.Show(icon);
    }

    public void ChangeProgressForLiveGameImageUploadCover(float progress)
    {
        if (_cover != null)
            _cover.ChangeProgress(progress);
    }

    public void HideImageUploadCover()
    {
        if (_cover != null)
            _cover.Hide();
    }

    protected override void OnStart()
    {
        var toggle = _liveMessageToggle;
        toggle
            .OnChangeState.Skip(1)
            .Select(static state => state == LiveMessageToggle.State.Show)
            .Subscribe(isShown =>
            {
                _comments.Alpha = isShown ? 1 : 0;
                _comments.TakesTouches = isShown;
            })
            .AddTo(this);
        _chatService
            .OnAddData.Where(_ => toggle.CurrentState == LiveMessageToggle.State.Hide)
            .Subscribe(_ => toggle.SetState(LiveMessageToggle.State.NewMessageWithHide))
            .AddTo(this);
    }

    protected override void OnDestroy()
    {
        if (_cover != null)
            _cover.Owner.Destroy();
    }
}
